#pragma once

#include <cstddef>
#include <unordered_map>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// The keys that lead from the rows of each table to one row of others: from lessons to coaches, and from
// coaches to towns. Where nothing tells how many rows belong together, a join counts as a key of both tables.
class KeyGraph {
public:
    using Place = std::size_t;  // of a table or a link

    struct Key {
        Place from, to, link;
    };
    // A table that keys lead to, and the last ones of all chains that are as short as the shortest.
    struct Reached {
        Place table;
        std::size_t distance;
        std::vector<Key> last;
    };

    explicit KeyGraph(std::vector<TableLink> usedLinks);

    const std::vector<TableLink>& Links() const { return links; }
    std::size_t TableCount() const { return tables.size(); }
    ElementId TableAt(Place place) const { return tables[place]; }
    Place PlaceOf(ElementId table) const { return placeOf.at(table); }
    const std::vector<Key>& KeysOf(Place table) const { return keys[table]; }

    void LeaveOut(Place link);

    std::vector<Reached> AllFrom(Place start) const;  // without the start, the nearest first
    bool LeadsTo(Place from, Place to) const;

private:
    std::vector<TableLink> links;
    std::vector<ElementId> tables;
    std::unordered_map<ElementId, Place> placeOf;
    std::vector<std::vector<Key>> keys;  // of each table
};

// The first of the shortest chains that end with this key, from the start of the search.
std::vector<KeyGraph::Key> chainWith(const std::vector<KeyGraph::Reached>& reached, KeyGraph::Key last);
std::vector<KeyGraph::Key> chainTo(const std::vector<KeyGraph::Reached>& reached, KeyGraph::Place table);

}  // namespace reporting
