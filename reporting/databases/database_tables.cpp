/*
 * Indexes the tables of a database by their names in lower case, and finds the one that is meant
 * by a written name, a table of a universe or a foreign key. The constructor reads everything from
 * the connection, and the searches then work on memory alone. Results point into the map, so they
 * are valid only as long as this object.
 */
#include "reporting/databases/database_tables.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

DatabaseTables::DatabaseTables(Connection& connection)
    : DatabaseTables(Catalogue(connection).TablesWithColumns(), connection) {}

DatabaseTables::DatabaseTables(std::map<CatalogueTable, std::vector<TableColumn>> listed,
                               Connection& connection)
    : tables(std::move(listed)) {
    bool hasNamesakes = false;
    for (const Entry& entry : tables) {
        std::string name = platform::toLowerUnicode(entry.first.name);
        hasNamesakes = hasNamesakes || byName.contains(name);
        // The entries of a map don't move, so the pointers stay valid. The index must be built
        // from the member, not from the parameter.
        byName.emplace(std::move(name), &entry);
    }
    // Without namesakes there is nothing to choose between, which saves the requests for the
    // current schema and qualifier.
    if (!hasNamesakes) return;
    currentSchema = Catalogue(connection).CurrentSchema();
    currentQualifier = connection.Information(SQL_DATABASE_NAME);
}

const DatabaseTables::Entry* DatabaseTables::Find(std::string_view writtenName) const {
    std::vector<std::string> parts = splitTableName(writtenName);
    if (parts.empty()) return nullptr;
    // Parts count from the end: in "shop.main.orders", the owner is "main" and the qualifier
    // "shop".
    std::string owner = parts.size() > 1 ? platform::toLowerUnicode(parts[parts.size() - 2]) : "";
    std::string qualifier = parts.size() > 2 ? platform::toLowerUnicode(parts[parts.size() - 3]) : "";
    const Entry* best = nullptr;
    int bestFit = 0;
    auto [from, to] = byName.equal_range(platform::toLowerUnicode(parts.back()));
    for (; from != to; ++from) {
        const CatalogueTable& table = from->second->first;
        // Where tables have no owner, the part before the name is compared with the qualifier.
        const std::string& group = table.owner.empty() ? table.qualifier : table.owner;
        if (!owner.empty() && owner != platform::toLowerUnicode(group)) continue;
        if (!qualifier.empty() && qualifier != platform::toLowerUnicode(table.qualifier)) continue;
        // The exact name outweighs the other two together: 1 + 4 = 5 against 1 + 2 + 1 = 4. The 1
        // lets any candidate beat the initial 0; on a tie, the earlier one stays.
        int fit = 1 + 4 * (table.name == parts.back()) + 2 * (table.owner == currentSchema) +
                  (table.qualifier == currentQualifier);
        if (fit > bestFit) best = from->second;
        bestFit = std::max(fit, bestFit);
    }
    return best;
}

const DatabaseTables::Entry* DatabaseTables::Find(const Universe& universe, const Table& table) const {
    const Table* original = table->IsAlias() ? universe.Tables().Find(table->aliasOf) : &table;
    const Entry* found = original ? Find((*original)->name) : nullptr;
    if (!found || splitTableName((*original)->name).back() == found->first.name) return found;
    const CatalogueTable& alike = found->first;
    // If the universe has both "orders" and "Orders" but the database only "Orders", the first
    // gets null, so that one table isn't taken for two. Asking Find again makes sure that the
    // other name really leads to this entry.
    for (const std::string& name : {joinTableName({alike.name}), joinTableName({alike.owner, alike.name})}) {
        const Table* other = universe.Tables().FindByName(name);
        if (other && !(*other)->IsAlias() && Find(name) == found) return nullptr;
    }
    return found;
}

const DatabaseTables::Entry* DatabaseTables::Find(const CatalogueTable& referenced) const {
    if (auto found = tables.find(referenced); found != tables.end()) return &*found;
    auto [from, to] = byName.equal_range(platform::toLowerUnicode(referenced.name));
    auto found = std::find_if(from, to, [&](const auto& named) {
        const CatalogueTable& table = named.second->first;
        // Only the table's name may differ in letter case; qualifier and owner have to match
        // exactly.
        return table.qualifier == referenced.qualifier && table.owner == referenced.owner;
    });
    return found == to ? nullptr : found->second;
}

}  // namespace reporting
