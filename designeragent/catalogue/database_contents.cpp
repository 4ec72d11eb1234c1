#include "designeragent/catalogue/database_contents.h"

#include <map>
#include <set>

#include "outside/mavik/universe/sql_text.h"

using namespace mavik;

namespace {

// One table of each owner that no other owner has.
std::map<std::string, std::string> tablesOfOneOwner(const std::vector<CatalogueTable>& tables) {
    std::map<std::string, std::set<std::string>> owners;  // by the names of tables
    for (const CatalogueTable& table : tables) owners[table.name].insert(table.owner);
    std::map<std::string, std::string> found;
    for (const auto& [name, ofTable] : owners) {
        if (ofTable.size() == 1) found.emplace(*ofTable.begin(), name);
    }
    return found;
}

// No function of ODBC tells the owner that a connection uses. But the database understands the name of his
// tables without him.
std::string ownerInUse(Connection& connection, const std::vector<CatalogueTable>& tables) {
    constexpr int mostQuestions = 20;
    int questions = 0;
    for (const auto& [owner, table] : tablesOfOneOwner(tables)) {
        if (owner.empty() || ++questions > mostQuestions) break;
        try {
            connection.Prepare("SELECT 1 FROM " + quoteIdentifier(table));
            return owner;
        } catch (const DatabaseError&) {
            continue;
        }
    }
    return "";
}

}  // namespace

DatabaseContents::DatabaseContents(Connection& connection)
    : tables(Catalogue(connection).Tables()),
      qualifier(connection.Information(SQL_DATABASE_NAME)),
      owner(ownerInUse(connection, tables)) {}

std::string DatabaseContents::NameOf(const CatalogueTable& table) const {
    std::vector<std::string> parts{table.name};
    bool hasQualifier = !table.qualifier.empty() && table.qualifier != qualifier;
    if (!table.owner.empty() && (hasQualifier || table.owner != owner))
        parts.insert(parts.begin(), table.owner);
    if (hasQualifier) parts.insert(parts.begin(), table.qualifier);
    return joinTableName(parts);
}
