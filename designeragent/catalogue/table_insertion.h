#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/universe/universe.h"

// A table of the database on its way into the universe.
struct TableToInsert {
    std::string name{};
    std::vector<reporting::TableColumn> columns{};
    std::string alias{};  // not empty: the universe has the table, and gets it once more under this name
    reporting::CatalogueTable source{};
};

// Adds the tables and selects them. They stand side by side from the place on, four in a row; without a
// place, below all others.
std::vector<reporting::ElementId> insertTables(reporting::Universe& universe,
                                               const std::vector<TableToInsert>& tables,
                                               std::optional<reporting::GridPoint> place);

// The joins that the tables will have. They are looked for on a copy that has the tables already.
std::vector<reporting::JoinValues> joinsOfInserted(const reporting::Universe& universe,
                                                   reporting::Connection& connection,
                                                   const std::vector<TableToInsert>& tables);
