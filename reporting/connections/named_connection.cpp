#include "reporting/connections/named_connection.h"

#include <algorithm>

#include "platform/lists_in_words.h"
#include "reporting/databases/catalogue.h"

namespace reporting {

NamedConnection connectionOf(const UniverseDefinition& universe) {
    return {.kind = ConnectionKind::universe,
            .name = universe.connectionName,
            .text = universe.connectionText,
            .parameters = universe.connectionParameters};
}

std::string testConnection(Connection& connection) {
    constexpr int longestWait = 10;  // seconds
    connection.Open(longestWait);
    std::string database = connection.Information(SQL_DATABASE_NAME);
    if (database == "null") database.clear();               // MariaDB's name for no database
    auto isOfDatabase = [&](const CatalogueTable& table) {  // the catalogue has tables of other databases too
        return database.empty() || table.qualifier.empty() || table.qualifier == database;
    };
    auto tables = std::ranges::count_if(Catalogue(connection).Tables(), isOfDatabase);
    const std::string product = connection.Information(SQL_DBMS_NAME);
    // Some drivers take any file for a database without tables.
    if (tables == 0) return product + " answers, but finds no tables. Is this the right database?";
    return product + ", " + platform::countText(std::size_t(tables), "table", "tables");
}

}  // namespace reporting
