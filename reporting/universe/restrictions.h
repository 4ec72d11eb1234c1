#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Joins with a single table, such as sex.kind='SEX', which restrict its rows in all queries.
namespace reporting {

std::vector<const Join*> restrictionsOf(const Universe& universe, ElementId table);
std::vector<std::string> restrictionsInSql(const Universe& universe, ElementId table);  // to join by AND

// The columns that are compared with a constant: kind. They count as known parts of a key.
std::vector<std::string> constantColumns(const Universe& universe, ElementId table);

}  // namespace reporting
