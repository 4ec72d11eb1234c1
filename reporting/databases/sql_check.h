#pragma once

#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Asks the database whether it understands the SQL of a universe's element, without running it. The answer is
// what is wrong with it; empty: nothing is. Throws a ConnectionLost when there is no database to answer.
namespace reporting {

std::string faultOf(const Universe& universe, Connection& connection, const ObjectValues& object);
std::string faultOf(const Universe& universe, Connection& connection, const ConditionValues& condition);
std::string faultOf(const Universe& universe, Connection& connection, const JoinValues& join);

// Whether the object has another type than its column. Drivers describe the types of expressions wrongly, so
// only that of a plain column is certain.
std::string typeFaultOf(const Universe& universe, const ObjectValues& object);

}  // namespace reporting
