#pragma once

#include <optional>
#include <string>

#include "reporting/universe/question_joins.h"

namespace reporting {

// Why the joins that were found don't serve a question, or why there are none: an oversight of the universe
// or of the question.
struct RouteFault {
    std::string text;  // also tells what to change in the universe, if that is known
    // Keys of the rows lead to the role, an alias, in place of the table. Whoever asks for objects of the
    // alias means it.
    ElementId rows = 0, table = 0, role = 0;
};

// `trees` are those of the question. Without totals, all values that belong together are a fair answer
// whatever aliases there are.
std::optional<RouteFault> findRouteFault(const Universe& universe, const QuestionJoins& joins,
                                         const AskedTables& asked, const std::vector<JoinTree>& trees,
                                         bool hasTotals);

}  // namespace reporting
