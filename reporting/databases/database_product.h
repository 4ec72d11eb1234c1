#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "reporting/universe/universe_definition.h"

namespace reporting {

enum class DataPlace : std::uint8_t { file, server, anywhere };

// How a database and its drivers differ from others. The defaults follow the SQL and ODBC standards, and hold
// for all unknown databases.
struct DatabaseProduct {
    enum class Id : std::uint8_t { other, sqlite, postgres, mariaDb };
    Id id = Id::other;  // reporting/databases/protection.cpp keeps each from writing

    // How it is reached.
    DataPlace place = DataPlace::anywhere;
    std::string_view port{};  // the default port

    // Its SQL.
    bool joinsStatements = false;      // it runs several statements without a ";" between them
    bool hasBackslashEscapes = false;  // "\" in literals begins an escape such as \n
    // The left side of LIKE, where "?" stands for the expression. Empty: the expression itself.
    std::string_view likeOperand{};
    // HAVING can't use columns that are computed or share their name with another one, unless they are
    // totals.
    bool havingNeedsTotals = false;
    // SQL for the year, quarter and month of a date, for which "?" stands. Empty: it knows ODBC's functions.
    std::array<std::string_view, 3> periods{};
    bool areNullsLargest = false;  // in the order of ORDER BY

    // Queries the current schema. Empty: there is none, or the query is unknown.
    std::string_view schemaQuery{};

    // Queries whether names ignore letter case: 0 if play and Play are different tables. Empty: the driver
    // reports it.
    std::string_view caseQuery{};
    bool hasColumnTypes = true;    // otherwise each value has a type of its own, whatever the column declares
    bool readsBlocksAgain = true;  // cells of a block with several rows can be read again
    std::string_view systemTablePrefix{};  // prefix of the names of system tables
    // Queries the names of a table's partial indexes, which leave out some rows; null: it has none.
    std::string (*partialIndexesQuery)(const std::string& table, const std::string& owner) = nullptr;
};

// Finds a database by a part of its name, in any letter case. The names of drivers have this part too.
const DatabaseProduct& productNamed(std::string_view name);
// The same by the database's own name and its quotes for names.
const DatabaseProduct& productNamed(std::string_view name, std::string_view quote);
// The database of a universe, as far as the connection string tells it.
const DatabaseProduct& productOf(const UniverseDefinition& universe);

// A text as a literal in SQL. It means the same whether or not the server is set to treat "\\" as an escape.
std::string textLiteral(std::string_view text, const DatabaseProduct& product);

}  // namespace reporting
