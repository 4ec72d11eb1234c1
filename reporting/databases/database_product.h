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
    bool joinsStatements = false;  // without ";"
    bool hasEscapes = false;       // such as \n, in texts
    // What LIKE looks at, where "?" stands for the expression. Empty: at that itself.
    std::string_view textForPatterns{};
    // HAVING finds no column of a computed value, nor one of two with the same name, but those of totals.
    bool groupsByValuesAlone = false;
    // YEAR, QUARTER and MONTH of a date that "?" stands for. Empty: it knows the functions of ODBC.
    std::array<std::string_view, 3> periods{};
    bool areMissingLargest = false;  // in the order of ORDER BY

    // Queries the version. Empty: the driver reports it correctly.
    std::string_view versionQuestion{};

    // Queries the current schema. Empty: there is none, or the query is unknown.
    std::string_view schemaQuestion{};

    // What it tells of its tables and columns. Where play and Play are two tables, it answers the first by 0;
    // empty: as its driver says.
    std::string_view caseQuestion{};
    bool hasColumnTypes = true;    // otherwise each value has its own, whatever its column declares
    bool readsBlocksAgain = true;  // of several rows at a time, its driver can read each one once more
    std::string_view ownTables{};  // how their names begin, which nobody else may use
    // A question for the names of a table's indexes that leave out some of its rows; null: it has none.
    std::string (*indexesOfSomeRows)(const std::string& table, const std::string& owner) = nullptr;
};

// Finds a database by a part of its name, in any letter case. The names of drivers have this part too.
const DatabaseProduct& productNamed(std::string_view name);
// The same by the database's own name and its quotes for names.
const DatabaseProduct& productNamed(std::string_view name, std::string_view mark);
// The database of a universe, as far as the connection string tells it.
const DatabaseProduct& productOf(const UniverseDefinition& universe);

}  // namespace reporting
