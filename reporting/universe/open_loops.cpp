#include "reporting/universe/open_loops.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "reporting/universe/key_graph.h"
#include "reporting/universe/primary_keys.h"
#include "reporting/universe/query_joins.h"
#include "reporting/universe/restrictions.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

using Index = KeyGraph::Index;
using Key = KeyGraph::Key;
using KeyJoins = std::set<Index>;

std::size_t indexOfColumn(const Universe& universe, const JoinEnd& end) {
    const auto& columns = universe.ColumnsOf(*universe.Tables().Find(end.table));
    auto isHere = [&](const TableColumn& column) {
        return !end.columns.empty() && universe.IsSameName(column.name, end.columns[0]);
    };
    return std::size_t(std::ranges::find_if(columns, isHere) - columns.begin());
}

// The search for loops that make queries ambiguous. It looks for parallel keys, equally short chains of keys
// and rings, since queries take the shortest chains. QueryJoins then tells whether a query of their tables
// is ambiguous.
class LoopSearch {
public:
    explicit LoopSearch(const Universe& usedUniverse)
        : universe(usedUniverse),
          questions(universe),
          keyJoins(keyJoinsOf(universe)),
          graph(universe, keyJoins) {
        for (Index keyJoin = 0; keyJoin < keyJoins.size(); ++keyJoin)
            hasAlias.push_back(FindsAliasBeside(keyJoin));
    }

    std::vector<OpenLoop> All() {
        FindParallelKeys();
        std::vector<KeyGraph::Chains> chains;
        for (Index start = 0; start < universe.Tables().Count(); ++start) {
            chains.push_back(graph.ChainsFrom(start));
            for (Index end = 0; end < chains.back().size(); ++end) {
                FindEqualChains(chains.back(), start, end);
                FindRings(chains.back(), start, end);
            }
        }
        FindTablesThatJoinTheSame(chains);
        return std::move(found);
    }

private:
    ElementId TableAt(Index index) const { return universe.Tables()[index].Id(); }
    ElementId Referred(Index keyJoin) const { return referredTable(universe, keyJoins[keyJoin]); }

    // Whether its foreign key also leads to an alias of the table.
    bool FindsAliasBeside(Index keyJoin) const {
        const ElementId table = Referred(keyJoin), rows = keyJoins[keyJoin].Beside(table);
        if (keyJoins[keyJoin].LeadsToAliasBeside(table)) return false;
        return std::ranges::any_of(keyJoins, [&](const KeyJoin& other) {
            if (!other.Touches(rows) || !other.LeadsToAliasBeside(other.Beside(rows))) return false;
            return sourceOfAlias(universe, other.Beside(rows)) == sourceOfAlias(universe, table) &&
                   other.ColumnsOf(rows) == keyJoins[keyJoin].ColumnsOf(rows);
        });
    }

    // Whether a query of these tables is ambiguous, and no context decides.
    bool IsOpen(const std::vector<ElementId>& tables) const {
        const std::vector<JoinTree> trees = questions.Find({tables});
        return trees.size() > 1 && contextsApart(trees).empty();
    }

    // Tables that only describe rows of this one, such as names in several languages: they have at most one
    // row for each of its rows, and no other joins.
    std::vector<LoopAlias::Companion> DescriptionsOf(ElementId table) const {
        std::vector<LoopAlias::Companion> descriptions;
        for (const KeyJoin& keyJoin : keyJoins) {
            const ElementId other = keyJoin.Beside(table);
            if (!keyJoin.LeadsToOne(table) || (*universe.Tables().Find(other))->IsAlias() ||
                std::ranges::count_if(keyJoins, [&](const KeyJoin& one) { return one.Touches(other); }) > 1)
                continue;
            std::vector<std::string> settled = keyJoin.ColumnsOf(other);
            std::ranges::move(constantColumns(universe, other), std::back_inserter(settled));
            if (keyJoin.LeadsToOne(other) || havePrimaryKey(universe, other, settled))
                descriptions.push_back({other, keyJoin.joins.front()->Id()});
        }
        return descriptions;
    }

    LoopAlias AliasFor(Index keyJoin, bool isBeside) const {
        const ElementId table = Referred(keyJoin);
        return {.table = table,
                .join = keyJoins[keyJoin].joins.front()->Id(),
                .isBeside = isBeside,
                .companions = DescriptionsOf(table)};
    }

    void Add(const KeyJoins& loop, std::vector<LoopAlias> aliases) {
        OpenLoop& open = found.emplace_back();
        for (Index keyJoin : loop) open.joins.push_back(keyJoins[keyJoin].joins.front()->Id());
        open.aliases = std::move(aliases);
    }

    // Finds foreign keys of the same table that lead to the same table. One of them keeps the table. The
    // others are left out of the graph, as if they had their aliases already.
    void FindParallelKeys() {
        std::map<std::pair<ElementId, ElementId>, std::vector<Index>> keysBetween;  // two tables
        for (Index keyJoin = 0; keyJoin < keyJoins.size(); ++keyJoin)
            keysBetween[{keyJoins[keyJoin].Beside(Referred(keyJoin)), Referred(keyJoin)}].push_back(keyJoin);
        for (auto& [tables, keys] : keysBetween) {
            std::ranges::stable_sort(keys, {}, [&](Index keyJoin) {
                return std::pair(!isNamedAfterTable(universe, keyJoins[keyJoin]),
                                 indexOfColumn(universe, endBeside(keyJoins[keyJoin], Referred(keyJoin))));
            });
            for (std::size_t i = 1; i < keys.size(); ++i) {
                graph.LeaveOut(keys[i]);
                if (IsOpen({tables.first, tables.second}))
                    Add({keys[0], keys[i]}, {AliasFor(keys[i], false)});
            }
        }
    }

    // Whether only one chain leads to a table, and none of its keys has an alias.
    bool HasOneMeaning(const KeyGraph::Chains& chains, Index table) const {
        const std::vector<Key>& last = chains[table].last;
        return last.empty() ||
               (last.size() == 1 && !hasAlias[last[0].keyJoin] && HasOneMeaning(chains, last[0].from));
    }

    void FindEqualChains(const KeyGraph::Chains& chains, Index start, Index end) {
        std::vector<Key> last = chains[end].last;
        std::erase_if(last, [&](const Key& key) { return !HasOneMeaning(chains, key.from); });
        for (std::size_t i = 1; i < last.size(); ++i) {
            KeyJoins loop;
            std::ranges::set_symmetric_difference(KeyGraph::KeyJoinsOf(chains, last[0]),
                                                  KeyGraph::KeyJoinsOf(chains, last[i]),
                                                  std::inserter(loop, loop.end()));
            AddIfOpen(loop, {last[0].keyJoin, last[i].keyJoin}, {TableAt(start), TableAt(end)});
        }
    }

    void FindRings(const KeyGraph::Chains& chains, Index start, Index end) {
        for (const Key& back : graph.KeysOf(end)) {
            if (back.to != start || chains[end].last.empty()) continue;
            KeyJoins ring = KeyGraph::KeyJoinsOf(chains, chains[end].last[0]);
            ring.insert(back.keyJoin);
            auto isKey = [&](Index keyJoin) {
                return keyJoins[keyJoin].isOne[0] != keyJoins[keyJoin].isOne[1];
            };
            if (std::ranges::all_of(ring, isKey)) AddIfOpen(ring, ring, {TableAt(start), TableAt(end)});
        }
    }

    // Each key gets an alias, but keeps its join, so that existing queries find the same rows.
    void AddIfOpen(const KeyJoins& loop, const KeyJoins& keys, const std::vector<ElementId>& tables) {
        std::vector<LoopAlias> aliases;
        for (Index keyJoin : keys) {
            if (!hasAlias[keyJoin]) aliases.push_back(AliasFor(keyJoin, true));
        }
        if (!aliases.empty() && known.insert(loop).second && IsOpen(tables)) Add(loop, std::move(aliases));
    }

    void FindTablesThatJoinTheSame(const std::vector<KeyGraph::Chains>& chains) {
        auto keyJoinsFrom = [&](Index start, const EqualStarts& equal) {
            KeyJoins used;
            for (Index end : equal.joined)
                used.merge(KeyGraph::KeyJoinsOf(chains[start], chains[start][end].last[0]));
            return used;
        };
        for (const EqualStarts& equal : findEqualStarts(universe, chains)) {
            if (!IsOpen({TableAt(equal.joined[0]), TableAt(equal.joined[1])})) continue;
            KeyJoins loop;
            std::ranges::set_symmetric_difference(keyJoinsFrom(equal.starts[0], equal),
                                                  keyJoinsFrom(equal.starts[1], equal),
                                                  std::inserter(loop, loop.end()));
            if (known.insert(loop).second) Add(loop, {});
        }
    }

    const Universe& universe;
    const QueryJoins questions;
    const std::vector<KeyJoin> keyJoins;
    std::vector<bool> hasAlias;  // for each key join, whether its foreign key also leads to an alias
    KeyGraph graph;              // without the keys that get an alias
    std::set<KeyJoins> known;
    std::vector<OpenLoop> found;
};

}  // namespace

std::vector<OpenLoop> findOpenLoops(const Universe& universe) {
    return LoopSearch(universe).All();
}

std::string pathOfLoop(const Universe& universe, const JoinLoop& loop) {
    std::vector<const JoinValues*> unused;
    for (ElementId id : loop) {
        if (const Join* join = universe.Joins().Find(id)) unused.push_back(&**join);
    }
    if (unused.empty()) return "";
    ElementId table = unused.front()->ends[0].table;
    std::string path = (*universe.Tables().Find(table))->name;
    auto isHere = [&](const JoinValues* join) {
        return join->ends[0].table == table || join->ends[1].table == table;
    };
    for (auto next = unused.begin(); (next = std::ranges::find_if(unused, isHere)) != unused.end();) {
        table = (*next)->ends[(*next)->ends[0].table == table].table;
        path += ">>" + (*universe.Tables().Find(table))->name;
        unused.erase(next);
    }
    return path;
}

}  // namespace reporting
