#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/universe/universe.h"

namespace reporting {

// All tables of a database with their columns, read at once, and found by the names that universes have for
// them.
class DatabaseTables {
public:
    using Entry = std::pair<const CatalogueTable, std::vector<TableColumn>>;

    explicit DatabaseTables(Connection& connection);
    DatabaseTables(std::map<CatalogueTable, std::vector<TableColumn>> listed, Connection& connection);
    DatabaseTables(const DatabaseTables&) = delete;
    DatabaseTables& operator=(const DatabaseTables&) = delete;

    // With or without its owner. The exact name is preferred to one in other letter case, and a table of the
    // current schema to others. Null: there is no such table.
    const Entry* Find(std::string_view writtenName) const;
    // The same for a table of a universe; for an alias, its original table. A table in other letter case
    // isn't taken if the universe has another table with exactly this name.
    const Entry* Find(const Universe& universe, const Table& table) const;
    // The table that a foreign key refers to. SQLite names it in the letter case of the key's declaration.
    const Entry* Find(const CatalogueTable& referenced) const;

private:
    std::map<CatalogueTable, std::vector<TableColumn>> tables;
    std::unordered_multimap<std::string, const Entry*> byName;
    std::string currentSchema, currentQualifier;  // only read when several tables have the same name
};

}  // namespace reporting
