#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/databases/query/route_faults.h"

// What a user reads, as the text of a QueryError, when the joins of a universe don't serve a question.
namespace reporting {

[[noreturn]] void refuseFault(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                              const RouteFault& fault, bool hasTotals);

// No context joins all of the tables. `objects` are those that need them.
[[noreturn]] void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                              const std::map<ElementId, std::string>& objects, bool hasTotals);

// Nothing tells which of the trees is meant.
[[noreturn]] void refuseAmbiguous(const Universe& universe, const QuestionJoins& joins,
                                  const AskedTables& asked, const std::vector<JoinTree>& trees,
                                  bool hasTotals);

}  // namespace reporting
