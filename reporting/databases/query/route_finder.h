#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/query/route.h"
#include "reporting/universe/query_joins.h"

namespace reporting {

constexpr const char* contextVariable = "Context";  // the variable by which scripts choose contexts

// Finds the joins of a query by QueryJoins, and explains to the user why there are none or several ways.
class RouteFinder {
public:
    // Gives the value of a variable: here a list of contexts. Nothing: the variable doesn't exist.
    using Variables = std::function<std::optional<std::string>(const std::string& variable)>;

    // `namedObjects` tells which object needs each table, for errors.
    RouteFinder(const Universe& usedUniverse, const Variables& variables,
                const std::map<ElementId, std::string>& namedObjects);

    // Throws a QueryError when no joins connect the tables, or when several ways are left.
    Route Find(const AskedTables& asked) const;

    // The same if there is a single way, whose joins never lead from one row to several; else nothing.
    std::optional<Route> FindUnambiguous(const AskedTables& asked) const;

private:
    const Universe& universe;
    const std::map<ElementId, std::string>& objects;
    const QueryJoins joins;
};

}  // namespace reporting
