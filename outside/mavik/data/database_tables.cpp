/*
 * Reads the tables of a database once, on construction, and then finds them by names as written in
 * SQL, whatever their letter case. The index byName points into tables, so tables must not change
 * afterwards.
 */
#include "outside/mavik/data/database_tables.h"

#include "outside/mavik/universe/sql_text.h"
#include "platform/unicode_case.h"

namespace mavik {

DatabaseTables::DatabaseTables(Connection& connection) : tables(Catalogue(connection).TablesWithColumns()) {
    for (const Entry& entry : tables) byName.emplace(platform::toLowerUnicode(entry.first.name), &entry);
}

const DatabaseTables::Entry* DatabaseTables::Find(std::string_view writtenName) const {
    std::vector<std::string> parts = splitTableName(writtenName);
    if (parts.empty()) return nullptr;
    // Of the parts db, dbo and Orders, the owner is dbo; db is ignored.
    std::string owner = parts.size() > 1 ? platform::toLowerUnicode(parts[parts.size() - 2]) : "";
    const Entry* similar = nullptr;
    auto [from, to] = byName.equal_range(platform::toLowerUnicode(parts.back()));
    for (; from != to; ++from) {
        const CatalogueTable& table = from->second->first;
        if (!owner.empty() && owner != platform::toLowerUnicode(table.owner)) continue;
        // The exact spelling wins at once. Otherwise the last table that differs just in letter
        // case is returned.
        if (table.name == parts.back()) return from->second;
        similar = from->second;
    }
    return similar;
}

}  // namespace mavik
