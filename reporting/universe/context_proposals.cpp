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

using Place = KeyGraph::Place;
using Links = std::set<Place>;

// For each table, the links that its foreign keys lead over, directly or by other tables.
std::vector<Links> linksAbove(const std::vector<TableLink>& links,
                              const std::vector<KeyGraph::Chains>& chains, const Universe& universe) {
    std::vector<Links> above(chains.size());
    for (Place table = 0; table < chains.size(); ++table) {
        auto isReached = [&](ElementId id) {
            const Place place = universe.Tables().PlaceOf(id);
            return place == table || !chains[table][place].last.empty();
        };
        for (Place link = 0; link < links.size(); ++link) {
            if (isReached(links[link].tables[0]) && isReached(links[link].tables[1]))
                above[table].insert(link);
        }
    }
    return above;
}

// The tables that need a context, starting with the one that has the most joins.
std::vector<Place> startsOfContexts(const Universe& universe, const std::vector<KeyGraph::Chains>& chains,
                                    const std::vector<Links>& above) {
    std::set<Place> starts;
    for (const EqualStarts& equal : findEqualStarts(universe, chains))
        starts.insert(equal.starts.begin(), equal.starts.end());
    Links bound;
    for (Place start : starts) bound.insert(above[start].begin(), above[start].end());
    std::vector<Place> tables(chains.size());
    for (Place table = 0; table < tables.size(); ++table) tables[table] = table;
    std::ranges::stable_sort(tables, std::greater(), [&](Place table) { return above[table].size(); });
    for (Place table : tables) {
        Links needed;
        std::ranges::set_intersection(above[table], bound, std::inserter(needed, needed.end()));
        auto hasAll = [&](Place start) { return std::ranges::includes(above[start], needed); };
        if (std::ranges::none_of(starts, hasAll)) starts.insert(table);
    }
    std::vector<Place> sorted;
    std::ranges::copy_if(tables, std::back_inserter(sorted),
                         [&](Place table) { return starts.contains(table); });
    return sorted;
}

}  // namespace

std::vector<ContextValues> proposeContexts(const Universe& universe) {
    return proposeContexts(universe, findOpenLoops(universe));
}

std::vector<ContextValues> proposeContexts(const Universe& universe, const std::vector<OpenLoop>& loops) {
    auto hasAlias = [](const OpenLoop& loop) { return !loop.aliases.empty(); };
    if (loops.empty() || std::ranges::any_of(loops, hasAlias)) return {};
    const std::vector<TableLink> links = linksOf(universe);
    const KeyGraph graph(universe, links);
    std::vector<KeyGraph::Chains> chains;
    for (Place table = 0; table < universe.Tables().Count(); ++table)
        chains.push_back(graph.ChainsFrom(table));
    const std::vector<Links> above = linksAbove(links, chains, universe);
    std::vector<ContextValues> contexts;
    for (Place start : startsOfContexts(universe, chains, above)) {
        std::set<const Join*> used;
        for (Place link : above[start]) {
            // A join between two tables that the start refers to itself may mean something else, such as the
            // favourite dish of a guest beside the dish of a meal. It counts only if its key is named after
            // the table.
            const bool isBeside = std::ranges::all_of(links[link].tables, [&](ElementId table) {
                return chains[start][universe.Tables().PlaceOf(table)].distance == 1;
            });
            if (!isBeside || isNamedAfterTable(universe, links[link]))
                used.insert(links[link].joins.begin(), links[link].joins.end());
        }
        std::vector<ElementId> joins;
        for (const Join* join : universe.Joins()) {
            if (used.contains(join)) joins.push_back(join->Id());
        }
        auto hasJoins = [&](const Context* known) { return (*known)->joins == joins; };
        if (std::ranges::any_of(universe.Contexts(), hasJoins)) continue;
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
