#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/query/route.h"
#include "reporting/universe/question_joins.h"

namespace reporting {

constexpr const char* contextVariable = "Context";  // by which scripts choose contexts

// The joins that the questions of a query mean, or why there are none.
class Routes {
public:
    // The values of a variable, whose names of contexts count. Nothing: it has none.
    using Variables = std::function<std::optional<std::string>(const std::string& variable)>;

    // `objects` need the tables, for the user to read when nothing leads there.
    Routes(const Universe& usedUniverse, const Variables& variables,
           const std::map<ElementId, std::string>& namedObjects);

    // Throws a QueryError when there is no way, or nothing tells which is meant.
    Route Between(const AskedTables& asked) const;

    // The same, if keys lead to all of the tables and there is no choice; else nothing.
    std::optional<Route> Only(const AskedTables& asked) const;

private:
    const Universe& universe;
    const std::map<ElementId, std::string>& objects;
    const QuestionJoins joins;
};

}  // namespace reporting
