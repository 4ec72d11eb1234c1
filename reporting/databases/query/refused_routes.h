#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/universe/question_joins.h"

// What a user reads, as the text of a QueryError, when the joins of a universe don't serve a question.
namespace reporting {

constexpr const char* contextVariable = "Context";  // by which scripts choose contexts

// Keys lead from no table to all of these. Before joins are followed from one row to several, which the trees
// do, or none is found, it may be an oversight of the universe or the question that has to be told: a missing
// join, joins that stand in no context together, or an alias that keys lead to in place of its table. Without
// totals, all values that belong together are a fair answer whatever aliases there are.
void requireNoOversight(const Universe& universe, const AskedTables& asked,
                        const std::vector<JoinTree>& trees, bool hasTotals);

// Visits and vets may be joined by the skills of vets alone, as all three have the key of a vet. Then the visits
// to vets without skills would be missing.
void requireNoDetour(const Universe& universe, const AskedTables& asked, const JoinTree& tree);

// No context joins all of the tables. `objects` are those that need them.
[[noreturn]] void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                              const std::map<ElementId, std::string>& objects);

// Nothing tells which of the trees is meant.
[[noreturn]] void refuseAmbiguous(const Universe& universe, const QuestionJoins& joins,
                                  const AskedTables& asked, const std::vector<JoinTree>& trees);

}  // namespace reporting
