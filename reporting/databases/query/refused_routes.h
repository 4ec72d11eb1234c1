#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/universe/question_joins.h"

// What a user reads, as the text of a QueryError, when the joins of a universe don't serve a question.
namespace reporting {

// No context joins all of the tables. `objects` are those that need them.
[[noreturn]] void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                              const std::map<ElementId, std::string>& objects);

// Nothing tells which of the trees is meant.
[[noreturn]] void refuseAmbiguous(const Universe& universe, const AskedTables& asked,
                                  const std::vector<JoinTree>& trees);

// Keys of the rows may lead to an alias in place of an asked table. Then other joins would find rows that
// have nothing to do with them.
void requireNoAliasInPlace(const Universe& universe, const AskedTables& asked);

}  // namespace reporting
