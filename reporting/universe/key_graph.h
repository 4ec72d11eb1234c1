#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

class KeyChains;

// The keys that lead from the rows of each table to one row of others: from lessons to coaches, and from
// coaches to towns. Where nothing tells how many rows belong together, a join counts as a key of both tables.
class KeyGraph {
public:
    using Place = std::size_t;  // of a table or a link

    struct Key {
        Place from, to, link;
    };

    explicit KeyGraph(std::vector<TableLink> usedLinks);

    const std::vector<TableLink>& Links() const { return links; }
    std::size_t TableCount() const { return tables.size(); }
    ElementId TableAt(Place place) const { return tables[place]; }
    Place PlaceOf(ElementId table) const { return placeOf.at(table); }
    const std::vector<Key>& KeysOf(Place table) const { return keys[table]; }

    void LeaveOut(Place link);

    KeyChains ChainsFrom(Place start) const;

private:
    std::vector<TableLink> links;
    std::vector<ElementId> tables;
    std::unordered_map<ElementId, Place> placeOf;
    std::vector<std::vector<Key>> keys;  // of each table
};

// The shortest chains of keys from one table to all others that keys lead to.
class KeyChains {
public:
    using Place = KeyGraph::Place;
    using Key = KeyGraph::Key;

    struct End {
        Place table;
        std::size_t distance;
        Key last;  // of the first chain
    };

    const std::vector<End>& Ends() const { return ends; }  // the nearest first
    const End* Find(Place table) const;                    // none: no key leads there
    // Of chains that are as short as the first one to the same table.
    const std::vector<Key>& OtherLastKeys() const { return otherLast; }
    std::vector<Key> LastKeysTo(Place table) const;

    std::vector<Key> With(Key last) const;  // the first of the shortest chains that end with this key
    std::vector<Key> To(Place table) const { return With(Find(table)->last); }

private:
    friend class KeyGraph;
    explicit KeyChains(std::size_t tableCount) : placeOf(tableCount, none) {}

    static constexpr std::size_t none = SIZE_MAX;
    std::vector<End> ends;
    std::vector<Key> otherLast;
    std::vector<std::size_t> placeOf;  // among the ends, of each table
};

}  // namespace reporting
