#pragma once

#include <map>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Where tables of a universe aren't as the database has them.
struct StructureDifferences {
    std::map<mavik::ElementId, std::vector<mavik::TableColumn>> changed;  // with the columns in the database
    std::vector<mavik::ElementId> missing;
};

// An alias stands for its table.
StructureDifferences compareStructure(const mavik::Universe& universe, mavik::Connection& connection,
                                      const std::vector<mavik::ElementId>& tables);

// Gives the joins that now lack a column.
std::vector<mavik::ElementId> takeColumnsOver(mavik::Universe& universe,
                                              const StructureDifferences& differences);
