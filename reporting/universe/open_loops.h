#pragma once

#include <vector>

#include "reporting/universe/loop_alias.h"

namespace reporting {

// Joins that lead round in a circle, so that two ways connect their tables; in the universe's order.
using JoinLoop = std::vector<ElementId>;

// A question is about the rows of one table, and takes the nearest keys from there (see join_trees.h), so
// most loops do no harm. Those count that leave it two ways:
//   - Two keys of the same rows lead to one table, as sales have a day on which they are sold, and another on
//     which they are shipped. One key keeps the table (see main_keys.h), and the other gets an alias. So does
//     the first one, beside its join, where a nearer key hides it from other rows.
//   - Tables refer to each other, as employees have a department, and departments a manager. The manager gets
//     an alias.
//   - Two chains of keys are as near: the town of a lesson may be that of its coach or its player. Both get
//     an alias beside the table.
//   - Keys mean different things by one list of codes: the seat of a boarding, and the status of its flight.
//     Questions take the nearest, and could never ask for the other. Both get an alias beside the table.
//   - Rows of several tables join the same two: sales and refunds join customers and products. Each needs a
//     context.
struct OpenLoop {
    JoinLoop joins;
    std::vector<LoopAlias> aliases{};  // none: contexts end it
};

// All that no alias or context has ended yet. This is what each window counts, and it asks the same as
// questions do: where nothing is found, none is refused for two ways that an alias or a context could part.
std::vector<OpenLoop> findOpenLoops(const Universe& universe);

// The tables of a loop, from the first one of its first join: a>>b>>c>>a.
std::string pathOfLoop(const Universe& universe, const JoinLoop& loop);

}  // namespace reporting
