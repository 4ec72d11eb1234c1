#pragma once

#include <vector>

#include "reporting/universe/loop_alias.h"

namespace reporting {

// Joins that form a loop, in the universe's order.
using JoinLoop = std::vector<ElementId>;

// A loop that makes queries ambiguous. Most loops don't, since a query takes the nearest foreign keys from
// its start table (see query_joins.h). These do:
//   - Two foreign keys of a table refer to the same table, as sales have a day of sale and a day of shipping.
//     The key that is named after the table, or else the first one, keeps the table. Each other key gets an
//     alias.
//   - Two chains of foreign keys to a table have the same length: the town of a lesson may be that of its
//     coach or of its player. Both get an alias beside the table. Aliases have the keys of their table, so
//     the counties of these towns are the next loop.
//   - Tables refer to each other, as employees have a department, and departments a manager. Each gets
//     an alias.
//   - Several tables refer to the same two: sales and refunds refer to customers and products. Each needs a
//     context.
struct OpenLoop {
    JoinLoop joins;
    std::vector<LoopAlias> aliases{};  // empty: the loop needs contexts
};

// All loops that aliases and contexts haven't ended yet.
std::vector<OpenLoop> findOpenLoops(const Universe& universe);

// The tables of a loop, from the first one of its first join: a>>b>>c>>a.
std::string pathOfLoop(const Universe& universe, const JoinLoop& loop);

}  // namespace reporting
