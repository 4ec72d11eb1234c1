#pragma once

#include <vector>

#include "reporting/universe/loop_alias.h"

namespace reporting {

// Joins that lead round in a circle, so that two ways connect their tables; in the universe's order.
using JoinLoop = std::vector<ElementId>;

// A question takes the nearest keys from the rows that it is about (see question_joins.h), so most loops do
// no harm. Those count that leave it two ways:
//   - Two keys of the same rows lead to one table, as sales have a day on which they are sold, and another on
//     which they are shipped. The key that is called as the table keeps it, or else the first one, and the
//     others get an alias each.
//   - Two chains of keys are as short: the town of a lesson may be that of its coach or its player. Both get
//     an alias beside the table. Aliases have the keys of their table, so their counties come next.
//   - Tables refer to each other, as employees have a department, and departments a manager. Each gets an
//     alias likewise.
//   - Rows of several tables join the same two: sales and refunds join customers and products. Each needs a
//     context.
struct OpenLoop {
    JoinLoop joins;
    std::vector<LoopAlias> aliases{};  // none: contexts end it
};

// All that no alias or context has ended yet.
std::vector<OpenLoop> findOpenLoops(const Universe& universe);

// The tables of a loop, from the first one of its first join: a>>b>>c>>a.
std::string pathOfLoop(const Universe& universe, const JoinLoop& loop);

}  // namespace reporting
