#include "reporting/universe/key_graph.h"

#include <algorithm>
#include <iterator>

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

KeyChains KeyGraph::ChainsFrom(Place start) const {
    KeyChains chains(tables.size());
    auto follow = [&](Place from, std::size_t distance) {
        for (const Key& key : keys[from]) {
            std::size_t& place = chains.placeOf[key.to];
            if (place == KeyChains::none && key.to != start) {
                place = chains.ends.size();
                chains.ends.push_back({key.to, distance, key});
            } else if (key.to != start && chains.ends[place].distance == distance) {
                chains.otherLast.push_back(key);
            }
        }
    };
    follow(start, 1);
    for (std::size_t next = 0; next < chains.ends.size(); ++next)
        follow(chains.ends[next].table, chains.ends[next].distance + 1);
    return chains;
}

const KeyChains::End* KeyChains::Find(Place table) const {
    return placeOf[table] == none ? nullptr : &ends[placeOf[table]];
}

std::vector<KeyGraph::Key> KeyChains::LastKeysTo(Place table) const {
    std::vector<Key> keys{Find(table)->last};
    std::ranges::copy_if(otherLast, std::back_inserter(keys),
                         [&](const Key& key) { return key.to == table; });
    return keys;
}

std::vector<KeyGraph::Key> KeyChains::With(Key last) const {
    std::vector<Key> chain{last};
    while (const End* before = Find(chain.back().from)) chain.push_back(before->last);
    std::ranges::reverse(chain);
    return chain;
}

}  // namespace reporting
