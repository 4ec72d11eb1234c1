#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "reporting/universe/key_joins.h"

namespace reporting {

// The foreign keys between tables: from lessons to coaches, and from coaches to towns. Tables and key joins
// are known by their indexes.
class KeyGraph {
public:
    using Index = std::size_t;

    struct Key {
        Index from, to, keyJoin;
    };

    // The last keys of the shortest chains from one table to another. Empty: no chain leads there.
    struct Reached {
        std::size_t distance = 0;
        std::vector<Key> last{};
    };
    using Chains = std::vector<Reached>;  // to each table

    KeyGraph(const Universe& universe, const std::vector<KeyJoin>& keyJoins);

    void LeaveOut(Index keyJoin);

    const std::vector<Key>& KeysOf(Index table) const { return keys[table]; }

    Chains ChainsFrom(Index start) const;
    static std::set<Index> KeyJoinsOf(const Chains& chains,
                                      Key last);  // of the first chain with this last key

private:
    std::vector<std::vector<Key>> keys;  // of each table
};

// Tables that refer to the same two tables by chains of the same length, but not to each other: sales and
// refunds, which refer to customers and products. Aliases are left out, since they have the rows of their
// tables.
struct EqualStarts {
    std::vector<KeyGraph::Index> starts;
    KeyGraph::Index joined[2];  // the nearest
    std::size_t distance;
};

std::vector<EqualStarts> findEqualStarts(const Universe& universe,
                                         const std::vector<KeyGraph::Chains>& chains);  // from each table

}  // namespace reporting
