#include "reporting/universe/key_graph.h"

#include <algorithm>

namespace reporting {

KeyGraph::KeyGraph(std::vector<TableLink> usedLinks) : links(std::move(usedLinks)) {
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            if (placeOf.emplace(table, tables.size()).second) tables.push_back(table);
        }
    }
    keys.resize(tables.size());
    for (Place link = 0; link < links.size(); ++link) {
        for (ElementId table : links[link].tables) {
            Place from = placeOf.at(links[link].Beside(table));
            if (!links[link].isKnown || links[link].LeadsToOne(table))
                keys[from].push_back({from, placeOf.at(table), link});
        }
    }
}

void KeyGraph::LeaveOut(Place link) {
    for (ElementId table : links[link].tables)
        std::erase_if(keys[placeOf.at(table)], [&](const Key& key) { return key.link == link; });
}

std::vector<KeyGraph::Reached> KeyGraph::AllFrom(Place start) const {
    std::vector<Reached> reached{{start, 0, {}}};
    std::unordered_map<Place, std::size_t> known{{start, 0}};
    for (std::size_t next = 0; next < reached.size(); ++next) {
        std::size_t distance = reached[next].distance + 1;
        for (const Key& key : keys[reached[next].table]) {
            auto [found, isNew] = known.emplace(key.to, reached.size());
            if (isNew) reached.push_back({key.to, distance, {}});
            if (reached[found->second].distance == distance) reached[found->second].last.push_back(key);
        }
    }
    reached.erase(reached.begin());
    return reached;
}

bool KeyGraph::LeadsTo(Place from, Place to) const {
    std::vector<Reached> reached = AllFrom(from);
    return std::ranges::find(reached, to, &Reached::table) != reached.end();
}

std::vector<KeyGraph::Key> chainWith(const std::vector<KeyGraph::Reached>& reached, KeyGraph::Key last) {
    std::vector<KeyGraph::Key> chain{last};
    for (;;) {
        auto before = std::ranges::find(reached, chain.back().from, &KeyGraph::Reached::table);
        if (before == reached.end()) break;
        chain.push_back(before->last.front());
    }
    std::ranges::reverse(chain);
    return chain;
}

std::vector<KeyGraph::Key> chainTo(const std::vector<KeyGraph::Reached>& reached, KeyGraph::Place table) {
    return chainWith(reached, std::ranges::find(reached, table, &KeyGraph::Reached::table)->last.front());
}

}  // namespace reporting
