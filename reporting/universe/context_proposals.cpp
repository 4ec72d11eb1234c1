/*
 * Derives contexts from foreign keys. The chains of keys from each table show which key joins lie
 * above it. Equal starts get a context, and so does a table whose needs no single start covers.
 * Each start then yields the joins above it, unless the universe has a context with the same
 * joins. Tables are handled by index, so `chains` and `above` must keep the order of the
 * universe's tables.
 */
#include "reporting/universe/context_proposals.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <set>

#include "reporting/universe/key_graph.h"
#include "reporting/universe/names.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

using Index = KeyGraph::Index;
using KeyJoins = std::set<Index>;

// For each table, the key joins that its foreign keys lead over, directly or by other tables.
std::vector<KeyJoins> keyJoinsAbove(const std::vector<KeyJoin>& keyJoins,
                                    const std::vector<KeyGraph::Chains>& chains, const Universe& universe) {
    std::vector<KeyJoins> above(chains.size());
    for (Index table = 0; table < chains.size(); ++table) {
        // An empty `last` means that no chain leads to that table. The table itself counts as
        // reached, or the joins of its own foreign keys would be left out.
        auto isReached = [&](ElementId id) {
            const Index index = universe.Tables().IndexOf(id);
            return index == table || !chains[table][index].last.empty();
        };
        for (Index keyJoin = 0; keyJoin < keyJoins.size(); ++keyJoin) {
            if (isReached(keyJoins[keyJoin].tables[0]) && isReached(keyJoins[keyJoin].tables[1]))
                above[table].insert(keyJoin);
        }
    }
    return above;
}

// The tables that need a context, starting with the one that has the most joins.
std::vector<Index> startsOfContexts(const Universe& universe, const std::vector<KeyGraph::Chains>& chains,
                                    const std::vector<KeyJoins>& above) {
    std::set<Index> starts;
    for (const EqualStarts& equal : findEqualStarts(universe, chains))
        starts.insert(equal.starts.begin(), equal.starts.end());
    // The joins above the first starts are the ones that call for a context. The set isn't
    // extended when a table is added below, so joins that only such a table has put no demand on
    // others.
    KeyJoins bound;
    for (Index start : starts) bound.insert(above[start].begin(), above[start].end());
    std::vector<Index> tables(chains.size());
    for (Index table = 0; table < tables.size(); ++table) tables[table] = table;
    // Tables with the most joins go first, so that a smaller one can find its needs covered by
    // them and gets no context of its own. The stable sort leaves ties in the order of the
    // universe.
    std::ranges::stable_sort(tables, std::greater(), [&](Index table) { return above[table].size(); });
    for (Index table : tables) {
        KeyJoins needed;
        // With starts that have {0, 1} and {1, 2}, a table with {0, 2, 5} needs {0, 2}. Neither
        // start has both, so it becomes a start too. A table that needs just {1} doesn't.
        std::ranges::set_intersection(above[table], bound, std::inserter(needed, needed.end()));
        auto hasAll = [&](Index start) { return std::ranges::includes(above[start], needed); };
        if (std::ranges::none_of(starts, hasAll)) starts.insert(table);
    }
    std::vector<Index> sorted;
    std::ranges::copy_if(tables, std::back_inserter(sorted),
                         [&](Index table) { return starts.contains(table); });
    return sorted;
}

}  // namespace

std::vector<ContextValues> proposeContexts(const Universe& universe) {
    return proposeContexts(universe, findOpenLoops(universe));
}

std::vector<ContextValues> proposeContexts(const Universe& universe, const std::vector<OpenLoop>& loops) {
    auto hasAlias = [](const OpenLoop& loop) { return !loop.aliases.empty(); };
    if (loops.empty() || std::ranges::any_of(loops, hasAlias)) return {};
    const std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
    const KeyGraph graph(universe, keyJoins);
    std::vector<KeyGraph::Chains> chains;
    for (Index table = 0; table < universe.Tables().Count(); ++table)
        chains.push_back(graph.ChainsFrom(table));
    const std::vector<KeyJoins> above = keyJoinsAbove(keyJoins, chains, universe);
    std::vector<ContextValues> contexts;
    for (Index start : startsOfContexts(universe, chains, above)) {
        std::set<const Join*> used;
        for (Index keyJoin : above[start]) {
            // A join between two tables that the start refers to itself may mean something else, such as the
            // favourite dish of a guest beside the dish of a meal. It counts only if its key is named after
            // the table.
            const bool isBeside = std::ranges::all_of(keyJoins[keyJoin].tables, [&](ElementId table) {
                return chains[start][universe.Tables().IndexOf(table)].distance == 1;
            });
            if (!isBeside || isNamedAfterTable(universe, keyJoins[keyJoin]))
                used.insert(keyJoins[keyJoin].joins.begin(), keyJoins[keyJoin].joins.end());
        }
        std::vector<ElementId> joins;
        // `used` is sorted by address, so the ids are collected in the order of the universe
        // instead. That matters for the test below, which compares lists and not sets.
        for (const Join* join : universe.Joins()) {
            if (used.contains(join)) joins.push_back(join->Id());
        }
        auto hasJoins = [&](const Context* known) { return (*known)->joins == joins; };
        if (std::ranges::any_of(universe.Contexts(), hasJoins)) continue;
        // Names proposed earlier in this call aren't in the universe yet, so both places are
        // searched.
        auto isTaken = [&](const std::string& name) {
            return universe.Contexts().FindIgnoringCase(name) ||
                   std::ranges::find(contexts, name, &ContextValues::name) != contexts.end();
        };
        contexts.push_back(
            {.name = freeNameLike(firstCharacters(universe.Tables()[start]->name, longestName), isTaken),
             .joins = std::move(joins)});
    }
    return contexts;
}

}  // namespace reporting
