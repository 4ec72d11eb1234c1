#include "reporting/universe/key_graph.h"

#include <algorithm>
#include <iterator>

namespace reporting {

KeyGraph::KeyGraph(const Universe& universe, const std::vector<TableLink>& links)
    : keys(universe.Tables().Count()) {
    for (Place link = 0; link < links.size(); ++link) {
        for (ElementId table : links[link].tables) {
            const Place from = universe.Tables().PlaceOf(links[link].Beside(table));
            if (!links[link].isKnown || links[link].LeadsToOne(table))
                keys[from].push_back({from, universe.Tables().PlaceOf(table), link});
        }
    }
}

void KeyGraph::LeaveOut(Place link) {
    for (std::vector<Key>& some : keys) std::erase_if(some, [&](const Key& key) { return key.link == link; });
}

KeyGraph::Chains KeyGraph::ChainsFrom(Place start) const {
    Chains chains(keys.size());
    std::vector<Place> reached{start};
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

std::set<KeyGraph::Place> KeyGraph::LinksOf(const Chains& chains, Key last) {
    std::set<Place> links{last.link};
    for (; !chains[last.from].last.empty(); links.insert(last.link)) last = chains[last.from].last.front();
    return links;
}

std::vector<EqualStarts> findEqualStarts(const Universe& universe,
                                         const std::vector<KeyGraph::Chains>& chains) {
    using Place = KeyGraph::Place;
    auto leadsTo = [&](Place from, Place to) { return !chains[from][to].last.empty(); };
    std::vector<EqualStarts> found;
    for (Place one = 0; one < chains.size(); ++one) {
        std::vector<Place> below;
        for (Place start = 0; start < chains.size(); ++start) {
            if (leadsTo(start, one) && !leadsTo(one, start) && !universe.Tables()[start]->IsAlias())
                below.push_back(start);
        }
        for (Place other = one + 1; other < chains.size() && below.size() > 1; ++other) {
            if (leadsTo(one, other) || leadsTo(other, one)) continue;
            std::vector<Place> nearest;
            std::size_t least = SIZE_MAX;
            for (Place start : below) {
                const std::size_t distance = chains[start][one].distance + chains[start][other].distance;
                if (!leadsTo(start, other) || distance > least) continue;
                if (distance < least) nearest.clear();
                least = distance;
                nearest.push_back(start);
            }
            std::vector<Place> apart;
            std::ranges::copy_if(nearest, std::back_inserter(apart), [&](Place start) {
                return std::ranges::any_of(nearest, [&](Place rival) {
                    return rival != start && !leadsTo(start, rival) && !leadsTo(rival, start);
                });
            });
            if (apart.empty()) continue;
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
