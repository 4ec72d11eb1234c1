#pragma once

#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/universe.h"

// Lets the database parse the SQL of objects, conditions and joins, without running it. The functions return
// what is wrong; empty: nothing. They throw a ConnectionLost when the database can't be reached.
namespace reporting {

std::string faultOf(const Universe& universe, Connection& connection, const ObjectValues& object);
std::string faultOf(const Universe& universe, Connection& connection, const ConditionValues& condition);
std::string faultOf(const Universe& universe, Connection& connection, const JoinValues& join);

// Compares the object's type with that of its SQL in the database.
std::string typeFaultOf(const Universe& universe, Connection& connection, const ObjectValues& object);

// A SELECT like those of queries, with DISTINCT or totals, since databases refuse DISTINCT for some types.
// The tables aren't joined.
std::string unjoinedStatement(const Universe& universe, const ItemSql& sql);

}  // namespace reporting
