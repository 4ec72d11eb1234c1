#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// The foreign keys between tables: from lessons to coaches, and from coaches to towns. Tables and links are
// known by their indexes.
class KeyGraph {
public:
    using Place = std::size_t;

    struct Key {
        Place from, to, link;
    };

    // The last keys of the shortest chains from one table to another. Empty: no chain leads there.
    struct Reached {
        std::size_t distance = 0;
        std::vector<Key> last{};
    };
    using Chains = std::vector<Reached>;  // to each table

    KeyGraph(const Universe& universe, const std::vector<TableLink>& links);

    void LeaveOut(Place link);

    const std::vector<Key>& KeysOf(Place table) const { return keys[table]; }

    Chains ChainsFrom(Place start) const;
    static std::set<Place> LinksOf(const Chains& chains, Key last);  // of the first chain with this last key

private:
    std::vector<std::vector<Key>> keys;  // of each table
};

// Tables that refer to the same two tables by chains of the same length, but not to each other: sales and
// refunds, which refer to customers and products. Aliases are left out, since they have the rows of their
// tables.
struct EqualStarts {
    std::vector<KeyGraph::Place> starts;
    KeyGraph::Place joined[2];  // the nearest
    std::size_t distance;
};

std::vector<EqualStarts> findEqualStarts(const Universe& universe,
                                         const std::vector<KeyGraph::Chains>& chains);  // from each table

}  // namespace reporting
