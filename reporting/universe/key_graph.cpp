/*
 * Turns key joins into directed steps between tables, finds the shortest chains of these steps,
 * and picks out tables that reach the same two others equally fast. Chains are a snapshot: those
 * found before a key join is left out still contain it. The search for equal starts needs the
 * chains from each table, in the order of the indexes.
 */
#include "reporting/universe/key_graph.h"

#include <algorithm>
#include <iterator>

namespace reporting {

KeyGraph::KeyGraph(const Universe& universe, const std::vector<KeyJoin>& keyJoins)
    : keys(universe.Tables().Count()) {
    for (Index keyJoin = 0; keyJoin < keyJoins.size(); ++keyJoin) {
        for (ElementId table : keyJoins[keyJoin].tables) {
            const Index from = universe.Tables().IndexOf(keyJoins[keyJoin].Beside(table));
            // A join of unknown direction becomes a key both ways, so it still connects its
            // tables. A known one leads only to an end with at most one row.
            if (!keyJoins[keyJoin].isKnown || keyJoins[keyJoin].LeadsToOne(table))
                keys[from].push_back({from, universe.Tables().IndexOf(table), keyJoin});
        }
    }
}

void KeyGraph::LeaveOut(Index keyJoin) {
    for (std::vector<Key>& some : keys)
        std::erase_if(some, [&](const Key& key) { return key.keyJoin == keyJoin; });
}

// Goes breadth first, so later chains to a table count only if they are as short as the first. If
// lessons lead to coaches and rooms, and both to towns, towns get distance 2 and two last keys.
// The start keeps an empty entry.
KeyGraph::Chains KeyGraph::ChainsFrom(Index start) const {
    Chains chains(keys.size());
    std::vector<Index> reached{start};
    for (std::size_t next = 0; next < reached.size(); ++next) {
        const std::size_t distance = chains[reached[next]].distance + 1;
        for (const Key& key : keys[reached[next]]) {
            Reached& end = chains[key.to];
            if (key.to == start || (!end.last.empty() && end.distance < distance)) continue;
            if (end.last.empty()) reached.push_back(key.to);
            end.distance = distance;
            end.last.push_back(key);
        }
    }
    return chains;
}

// Walks back until the empty entry of the start, so the chains must be those that the key was
// taken from.
std::set<KeyGraph::Index> KeyGraph::KeyJoinsOf(const Chains& chains, Key last) {
    std::set<Index> keyJoins{last.keyJoin};
    for (; !chains[last.from].last.empty(); keyJoins.insert(last.keyJoin))
        last = chains[last.from].last.front();
    return keyJoins;
}

std::vector<EqualStarts> findEqualStarts(const Universe& universe,
                                         const std::vector<KeyGraph::Chains>& chains) {
    using Index = KeyGraph::Index;
    auto leadsTo = [&](Index from, Index to) { return !chains[from][to].last.empty(); };
    std::vector<EqualStarts> found;
    for (Index one = 0; one < chains.size(); ++one) {
        std::vector<Index> below;
        for (Index start = 0; start < chains.size(); ++start) {
            if (leadsTo(start, one) && !leadsTo(one, start) && !universe.Tables()[start]->IsAlias())
                below.push_back(start);
        }
        for (Index other = one + 1; other < chains.size() && below.size() > 1; ++other) {
            if (leadsTo(one, other) || leadsTo(other, one)) continue;
            std::vector<Index> nearest;
            std::size_t least = SIZE_MAX;
            for (Index start : below) {
                const std::size_t distance = chains[start][one].distance + chains[start][other].distance;
                // Tables that aren't reached have distance 0 and would seem nearest without the
                // first test.
                if (!leadsTo(start, other) || distance > least) continue;
                if (distance < least) nearest.clear();
                least = distance;
                nearest.push_back(start);
            }
            std::vector<Index> apart;
            std::ranges::copy_if(nearest, std::back_inserter(apart), [&](Index start) {
                return std::ranges::any_of(nearest, [&](Index rival) {
                    return rival != start && !leadsTo(start, rival) && !leadsTo(rival, start);
                });
            });
            if (apart.empty()) continue;
            // The same starts can join several pairs of tables; the nearest pair stays, and the
            // first of equal ones.
            auto same = std::ranges::find(found, apart, &EqualStarts::starts);
            if (same == found.end())
                found.push_back({std::move(apart), {one, other}, least});
            else if (least < same->distance)
                *same = {std::move(apart), {one, other}, least};
        }
    }
    return found;
}

}  // namespace reporting
