/*
 * Describes the known databases as constants and chooses one by a part of the driver's name or,
 * failing that, by the quotes for names. Callers get references to these constants, so they stay
 * valid and can be compared by address. The functions for partial indexes and for literals turn
 * names and texts into SQL that suits the chosen database.
 */
#include "reporting/databases/database_product.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/odbc_cell_form.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

std::string partialIndexesOfSqlite(const std::string& table, const std::string&) {
    return "SELECT name FROM pragma_index_list(" + quoteText(table) + ") WHERE partial=1";
}

std::string partialIndexesOfPostgres(const std::string& table, const std::string& owner) {
    // An index is partial if it has a predicate, so indpred isn't null. The product is looked up
    // by name because its constant is defined further down and itself points to this function.
    return "SELECT i.relname FROM pg_catalog.pg_index JOIN pg_catalog.pg_class i ON i.oid=indexrelid"
           " JOIN pg_catalog.pg_class t ON t.oid=indrelid"
           " JOIN pg_catalog.pg_namespace n ON n.oid=t.relnamespace"
           " WHERE indpred IS NOT NULL AND t.relname=" +
           textLiteral(table, productNamed("postgres")) +
           " AND n.nspname=" + textLiteral(owner, productNamed("postgres"));
}

constexpr DatabaseProduct unknownProduct;

constexpr DatabaseProduct sqlite{
    .id = DatabaseProduct::Id::sqlite,
    .place = DataPlace::file,
    .periods = {"CAST(strftime('%Y', ?) AS INTEGER)", "(CAST(strftime('%m', ?) AS INTEGER) + 2) / 3",
                "CAST(strftime('%m', ?) AS INTEGER)"},
    .caseQuery = "SELECT 'play'='Play' COLLATE NOCASE",  // SQLite's driver reports it wrongly
    .hasColumnTypes = false,
    .systemTablePrefix = "sqlite_",
    .partialIndexesQuery = partialIndexesOfSqlite,
};

constexpr DatabaseProduct postgres{
    .id = DatabaseProduct::Id::postgres,
    .place = DataPlace::server,
    .port = "5432",
    .likeOperand = "CAST(? AS TEXT)",  // removes the trailing blanks of a CHAR column
    .areNullsLargest = true,
    .schemaQuery = "SELECT current_schema()",
    .partialIndexesQuery = partialIndexesOfPostgres,
};

constexpr DatabaseProduct mariaDb{
    .id = DatabaseProduct::Id::mariaDb,
    .place = DataPlace::server,
    .port = "3306",
    .hasBackslashEscapes = true,
    .havingNeedsTotals = true,
    .caseQuery = "SELECT @@lower_case_table_names",
    .readsBlocksAgain = false,
};

constexpr DatabaseProduct sqlServer{
    .place = DataPlace::server, .joinsStatements = true, .schemaQuery = "SELECT schema_name()"};

// Databases that quote names by backticks are related to MariaDB, and share its SQL.
constexpr DatabaseProduct likeMariaDb = [] {
    // The copy keeps the backslash escapes, but with the id "other", textLiteral doubles
    // backslashes instead of writing a literal with a character set.
    DatabaseProduct relative = mariaDb;
    relative.id = DatabaseProduct::Id::other;
    relative.caseQuery = {};
    return relative;
}();

struct KnownName {
    std::string_view part;
    const DatabaseProduct& product;
};
// The first match wins, so the order matters: "MySQL Server" also contains "sql server", but
// "mysql" is found before it.
constexpr KnownName knownNames[] = {
    {"sqlite", sqlite},        {"postgres", postgres},         {"maria", mariaDb},    {"mysql", mariaDb},
    {"sql server", sqlServer}, {"adaptive server", sqlServer}, {"freetds", sqlServer}};

}  // namespace

const DatabaseProduct& productNamed(std::string_view name) {
    std::string lowerName(name);
    std::ranges::transform(lowerName, lowerName.begin(), platform::toLower);
    for (const auto& [part, product] : knownNames) {
        if (lowerName.find(part) != lowerName.npos) return product;
    }
    return unknownProduct;
}

const DatabaseProduct& productNamed(std::string_view name, std::string_view quote) {
    const DatabaseProduct& named = productNamed(name);
    // Comparing addresses works because productNamed returns the constant itself. A name that is
    // known outweighs the quotes.
    return &named == &unknownProduct && quote == "`" ? likeMariaDb : named;
}

const DatabaseProduct& productOf(const UniverseDefinition& universe) try {
    return productNamed(driverOf(ConnectionText(universe.connectionText)), universe.sqlNames.quote);
} catch (const DatabaseError&) {  // without ODBC, the driver of a data source is unknown
    // The empty name matches no entry, so only the quotes decide.
    return productNamed("", universe.sqlNames.quote);
}

std::string textLiteral(std::string_view text, const DatabaseProduct& product) {
    // The length is given because the literal would otherwise end at its zero byte, and only
    // backslashes would be found.
    const bool isOdd = text.find_first_of(std::string_view("\\\0", 2)) != text.npos;
    const bool isOfPostgres = product.id == DatabaseProduct::Id::postgres;
    if (!isOdd || (!isOfPostgres && !product.hasBackslashEscapes)) return quoteText(text);
    // Databases related to MariaDB don't all know character sets.
    if (product.id == DatabaseProduct::Id::mariaDb)
        return "_utf8mb4 X'" + platform::digitsOfBytes(text) + '\'';
    // The text a\b becomes E'a\\b' for Postgres and 'a\\b' for relatives of MariaDB. Databases
    // without such escapes have already got the plain 'a\b' above.
    std::string doubled;
    for (char c : text) doubled.append(c == '\\' ? 2 : 1, c);
    return (isOfPostgres ? "E" : "") + quoteText(doubled);
}

}  // namespace reporting
