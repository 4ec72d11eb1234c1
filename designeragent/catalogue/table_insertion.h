#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/universe/universe.h"

// A table of the database that is inserted into the universe.
struct TableToInsert {
    std::string name{};
    std::vector<reporting::TableColumn> columns{};
    std::string alias{};  // empty: the table itself; else the name of a new alias of it
    reporting::CatalogueTable source{};
};

// Adds the tables and selects them. They are placed in rows of four, beginning at the given place; without
// one, below all others.
std::vector<reporting::ElementId> insertTables(reporting::Universe& universe,
                                               const std::vector<TableToInsert>& tables,
                                               std::optional<reporting::GridPoint> place);

// The joins that the tables will have once they are inserted.
std::vector<reporting::JoinValues> joinsOfInserted(const reporting::Universe& universe,
                                                   reporting::Connection& connection,
                                                   const std::vector<TableToInsert>& tables);
