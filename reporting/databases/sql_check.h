#pragma once

#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/universe.h"

// Asks the database whether it understands the SQL of a universe's element, without running it. The answer is
// what is wrong with it; empty: nothing is. Throws a ConnectionLost when there is no database to answer.
namespace reporting {

std::string faultOf(const Universe& universe, Connection& connection, const ObjectValues& object);
std::string faultOf(const Universe& universe, Connection& connection, const ConditionValues& condition);
std::string faultOf(const Universe& universe, Connection& connection, const JoinValues& join);

// Whether the object has another type than its SQL gives in the database.
std::string typeFaultOf(const Universe& universe, Connection& connection, const ObjectValues& object);

enum class UnjoinedValues { eachOnce, all };

// Asks as queries do: each value once, which databases refuse for some types, and totals by groups. But the
// tables aren't joined.
std::string unjoinedStatement(const Universe& universe, const ItemSql& sql,
                              UnjoinedValues values = UnjoinedValues::eachOnce);

}  // namespace reporting
