#pragma once

#include <map>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Where tables of a universe aren't as the database has them.
struct StructureDifferences {
    std::map<reporting::ElementId, std::vector<reporting::TableColumn>>
        changed;  // with the columns in the database
    std::vector<reporting::ElementId> missing;
};

// An alias stands for its table.
StructureDifferences compareStructure(const reporting::Universe& universe, reporting::Connection& connection,
                                      const std::vector<reporting::ElementId>& tables);

// Gives the joins, objects and conditions that now lack a column.
reporting::Selection takeColumnsOver(reporting::Universe& universe, const StructureDifferences& differences);
