#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// The keys that lead from the rows of each table to one row of others, and on from there: from lessons to
// coaches, and from coaches to towns. Tables and links count by their places.
class KeyGraph {
public:
    using Place = std::size_t;

    struct Key {
        Place from, to, link;
    };

    // The shortest chains from one table to another end with these keys. None: no key leads there.
    struct Reached {
        std::size_t distance = 0;
        std::vector<Key> last{};
    };
    using Chains = std::vector<Reached>;  // to each table

    KeyGraph(const Universe& universe, const std::vector<TableLink>& links);

    void LeaveOut(Place link);

    const std::vector<Key>& KeysOf(Place table) const { return keys[table]; }

    Chains ChainsFrom(Place start) const;
    static std::set<Place> LinksOf(const Chains& chains, Key last);  // of the first chain that ends so

private:
    std::vector<std::vector<Key>> keys;  // of each table
};

// Tables whose keys lead to the same two others, all as near, though none of them leads to another one: sales
// and refunds to customers and products. Aliases have the same rows as their tables, so they aren't among
// them.
struct EqualStarts {
    std::vector<KeyGraph::Place> starts;
    KeyGraph::Place joined[2];  // the nearest
    std::size_t distance;
};

std::vector<EqualStarts> findEqualStarts(const Universe& universe,
                                         const std::vector<KeyGraph::Chains>& chains);  // from each table

}  // namespace reporting
