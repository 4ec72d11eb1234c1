#include "designeragent/catalogue/database_contents.h"

#include "outside/mavik/universe/sql_text.h"

using namespace mavik;

DatabaseContents::DatabaseContents(Connection& connection)
    : tables(Catalogue(connection).Tables()),
      qualifier(connection.Information(SQL_DATABASE_NAME)),
      owner(Catalogue(connection).OwnerInUse(tables)) {}

std::string DatabaseContents::NameOf(const CatalogueTable& table) const {
    std::vector<std::string> parts{table.name};
    bool hasQualifier = !table.qualifier.empty() && table.qualifier != qualifier;
    if (!table.owner.empty() && (hasQualifier || table.owner != owner))
        parts.insert(parts.begin(), table.owner);
    if (hasQualifier) parts.insert(parts.begin(), table.qualifier);
    return joinTableName(parts);
}
