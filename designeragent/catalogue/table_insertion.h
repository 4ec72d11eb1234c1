#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/universe/universe.h"

// A table of the database on its way into the universe.
struct TableToInsert {
    std::string name{};
    std::vector<mavik::TableColumn> columns{};
    std::string alias{};  // not empty: the universe has the table, and gets it once more under this name
    mavik::CatalogueTable source{};
};

// How far they reach from their place, in grid units.
mavik::GridPoint extentOf(const std::vector<TableToInsert>& tables);

// Adds the tables and selects them. They stand side by side from the place on, four in a row; without a
// place, the drawing finds one for each.
std::vector<mavik::ElementId> insertTables(mavik::Universe& universe,
                                           const std::vector<TableToInsert>& tables,
                                           std::optional<mavik::GridPoint> place);

// The joins that the tables will have. They are looked for on a copy that has the tables already.
std::vector<mavik::JoinValues> joinsOfInserted(const mavik::Universe& universe, mavik::Connection& connection,
                                               const std::vector<TableToInsert>& tables,
                                               bool asksForCardinalities);
