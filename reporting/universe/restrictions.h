#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Joins that name no other table, such as sex.kind='SEX': all questions find only these rows of it.
namespace reporting {

std::vector<const Join*> restrictionsOf(const Universe& universe, ElementId table);
std::vector<std::string> restrictionsInSql(const Universe& universe, ElementId table);  // to join by AND

// Columns that have one value in all rows that are left: kind. Together with others they may be a key.
std::vector<std::string> settledColumns(const Universe& universe, ElementId table);

}  // namespace reporting
