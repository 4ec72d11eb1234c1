#pragma once

#include <string>
#include <vector>

#include "outside/mavik/data/result_column.h"
#include "outside/mavik/universe/universe.h"

// What queries need to know of a universe's objects and tables.
namespace mavik {

// Throws a QueryError when the object is gone.
const Object& queriedObject(const Universe& universe, ElementId id);

// Those that its SELECT and WHERE texts name, and those chosen by hand.
std::vector<ElementId> tablesOf(const Universe& universe, const Object& object);
std::vector<ElementId> tablesOf(const Universe& universe, const Condition& condition);

// A measure that computes groups, such as sum(order_line.quantity).
bool isAggregated(const Object& object);

ValueType valueTypeOf(const Object& object);

// The table as FROM names it: "region", or "country supplier_country" for an alias.
std::string fromText(const Universe& universe, const Table& table);

}  // namespace mavik
