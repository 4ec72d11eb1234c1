#include "reporting/universe/context_proposals.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <set>

#include "reporting/universe/equal_starts.h"
#include "reporting/universe/names.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

using Place = KeyGraph::Place;
using Links = std::vector<Place>;  // in order

bool hasAll(const Links& links, const Links& wanted) {
    return std::ranges::includes(links, wanted);
}

Links together(const Links& one, const Links& other) {
    Links all;
    std::ranges::set_union(one, other, std::back_inserter(all));
    return all;
}

// Finds the links that each context needs.
class ContextSearch {
public:
    explicit ContextSearch(const Universe& universe) : graph(linksOf(universe)), above(graph.TableCount()) {
        for (Place table = 0; table < above.size(); ++table) above[table] = AllAbove(table);
        for (const EqualStarts& equal : findEqualStarts(universe, graph)) {
            std::map<Place, Links> ways;
            for (Place start : equal.starts) ways.emplace(start, WayBetween(start, equal.joined));
            for (Place start : equal.starts) rivals[start].insert(ways.begin(), ways.end());
        }
        FindTablesBelow();
        for (const auto& [start, others] : rivals) contexts[start] = WithTablesBelow(above[start]);
        AddTablesOfSeveral();
        LeaveOutOtherRoles(universe);
        LeaveOutServed(universe);
    }

    std::vector<std::pair<ElementId, std::set<const Join*>>> All() const {
        std::vector<std::pair<ElementId, std::set<const Join*>>> found;
        for (const auto& [start, used] : contexts) {
            auto& [table, joins] = found.emplace_back(graph.TableAt(start), std::set<const Join*>());
            for (Place link : used)
                joins.insert(graph.Links()[link].joins.begin(), graph.Links()[link].joins.end());
        }
        return found;
    }

private:
    Links AllAbove(Place start) const {
        Links links;
        auto addKeys = [&](Place table) {
            for (const KeyGraph::Key& key : graph.KeysOf(table)) links.push_back(key.link);
        };
        addKeys(start);
        const KeyChains chains = graph.ChainsFrom(start);
        for (const KeyChains::End& end : chains.Ends()) addKeys(end.table);
        std::ranges::sort(links);
        auto rest = std::ranges::unique(links);
        links.erase(rest.begin(), rest.end());
        return links;
    }

    Links WayBetween(Place start, const Place (&joined)[2]) const {
        const KeyChains chains = graph.ChainsFrom(start);
        std::set<Place> links;
        for (Place table : joined) {
            for (const KeyGraph::Key& key : chains.To(table)) links.insert(key.link);
        }
        return {links.begin(), links.end()};
    }

    // The options of an order line belong to it, if they lead to no other start that doesn't lead there too.
    void FindTablesBelow() {
        for (Place table = 0; table < above.size(); ++table) {
            if (rivals.contains(table)) continue;
            std::optional<Place> nearest;
            bool isShared = false;
            for (const auto& [start, others] : rivals) {
                if (!hasAll(above[table], above[start])) continue;
                if (!nearest || hasAll(above[start], above[*nearest]))
                    nearest = start;
                else
                    isShared = isShared || !hasAll(above[*nearest], above[start]);
            }
            if (nearest && !isShared) below[*nearest] = together(below[*nearest], above[table]);
        }
    }

    // Deliveries of order lines have the options of these too.
    Links WithTablesBelow(Links links) const {
        const Links own = links;
        for (const auto& [start, more] : below) {
            if (hasAll(own, above[start])) links = together(links, more);
        }
        return links;
    }

    void AddTablesOfSeveral() {
        std::vector<Place> tables(above.size());
        for (Place table = 0; table < tables.size(); ++table) tables[table] = table;
        std::ranges::stable_sort(tables, std::greater(), [&](Place table) { return above[table].size(); });
        Links bound;
        for (const auto& [start, links] : contexts) bound = together(bound, links);
        for (bool isChanged = !contexts.empty(); isChanged;) {
            isChanged = false;
            for (Place table : tables) {
                Links needed;
                std::ranges::set_intersection(above[table], bound, std::back_inserter(needed));
                auto serves = [&](const auto& context) { return hasAll(context.second, needed); };
                if (std::ranges::any_of(contexts, serves)) continue;
                contexts[table] = WithTablesBelow(above[table]);
                bound = together(bound, contexts[table]);
                isChanged = true;
            }
        }
    }

    // Once sales are chosen, customers by product are those who bought it, whatever product they like best.
    void LeaveOutOtherRoles(const Universe& universe) {
        Links needed;
        for (const auto& [start, links] : contexts) {
            Links rest;
            std::ranges::copy_if(links, std::back_inserter(rest),
                                 [&](Place link) { return !IsOtherRole(universe, start, link); });
            needed = together(needed, rest);
        }
        for (auto& [start, links] : contexts)
            std::erase_if(links, [&](Place link) { return !std::ranges::binary_search(needed, link); });
    }

    // Whether the start refers itself to the table that is meant in another role there. The client of a
    // payment and that of its bill are the same.
    bool IsOtherRole(const Universe& universe, Place start, Place link) const {
        const TableLink& key = graph.Links()[link];
        if (key.isOne[0] == key.isOne[1] || key.Touches(graph.TableAt(start)) ||
            !std::ranges::binary_search(above[start], link) || tellsItsTable(universe, key))
            return false;
        return std::ranges::any_of(graph.KeysOf(start), [&](const KeyGraph::Key& own) {
            return graph.TableAt(own.to) == referredTable(universe, key);
        });
    }

    // The largest ones stay, so that each that goes is served by one of those that are left.
    void LeaveOutServed(const Universe& universe) {
        std::vector<Links> kept;
        for (const Context* known : universe.Contexts()) kept.push_back(LinksOf(**known));
        std::vector<Place> starts;
        for (const auto& [start, links] : contexts) starts.push_back(start);
        std::ranges::stable_sort(starts, std::greater(),
                                 [&](Place start) { return contexts.at(start).size(); });
        for (Place start : starts) {
            auto context = contexts.find(start);
            if (std::ranges::any_of(kept, [&](const Links& links) { return Tells(links, *context); }))
                contexts.erase(context);
            else
                kept.push_back(context->second);
        }
    }

    // Whether a context with these links serves as well: it has all, and none of those to be told apart.
    bool Tells(const Links& links, const std::pair<const Place, Links>& context) const {
        if (!hasAll(links, context.second)) return false;
        auto some = rivals.find(context.first);
        return some == rivals.end() || std::ranges::none_of(some->second, [&](const auto& rival) {
                   return rival.first != context.first && hasAll(links, rival.second);
               });
    }

    Links LinksOf(const ContextValues& context) const {
        Links links;
        for (Place link = 0; link < graph.Links().size(); ++link) {
            ElementId join = graph.Links()[link].joins.front()->Id();
            if (std::ranges::find(context.joins, join) != context.joins.end()) links.push_back(link);
        }
        return links;
    }

    KeyGraph graph;
    std::vector<Links> above;                        // all that the keys of each table lead to
    std::map<Place, std::map<Place, Links>> rivals;  // with their way between the tables that both join
    std::map<Place, Links> below;                    // of tables that belong to a start
    std::map<Place, Links> contexts;                 // by their starts
};

}  // namespace

std::vector<ContextValues> proposeContexts(const Universe& universe) {
    return proposeContexts(universe, findOpenLoops(universe));
}

std::vector<ContextValues> proposeContexts(const Universe& universe, const std::vector<OpenLoop>& loops) {
    auto hasAlias = [](const OpenLoop& loop) { return !loop.aliases.empty(); };
    if (loops.empty() || std::ranges::any_of(loops, hasAlias)) return {};
    std::vector<ContextValues> contexts;
    auto isTaken = [&](const std::string& name) {
        return universe.Contexts().FindIgnoringCase(name) ||
               std::ranges::find(contexts, name, &ContextValues::name) != contexts.end();
    };
    for (const auto& [start, used] : ContextSearch(universe).All()) {
        std::vector<ElementId> joins;
        for (const Join* join : universe.Joins()) {
            if (used.contains(join)) joins.push_back(join->Id());
        }
        std::string_view name = firstCharacters((*universe.Tables().Find(start))->name, longestName);
        contexts.push_back({.name = freeNameLike(name, isTaken), .joins = std::move(joins)});
    }
    return contexts;
}

}  // namespace reporting
