#pragma once

#include <map>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// The differences between the tables of a universe and those of its database.
struct StructureDifferences {
    // Tables with other columns, as the database has them.
    std::map<reporting::ElementId, std::vector<reporting::TableColumn>> changed;
    std::vector<reporting::ElementId> missing;
};

// Compares the tables; for an alias, the aliased table.
StructureDifferences compareStructure(const reporting::Universe& universe, reporting::Connection& connection,
                                      const std::vector<reporting::ElementId>& tables);

// Returns the joins, objects and conditions that lack a column afterwards.
reporting::Selection takeColumnsOver(reporting::Universe& universe, const StructureDifferences& differences);
