#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "reporting/universe/universe_definition.h"

namespace reporting {

enum class DataPlace : std::uint8_t { file, server, anywhere };

// What a database and its drivers do in their own way. What isn't set is as the standard has it, and as all
// databases do it that the suite doesn't know.
struct DatabaseProduct {
    enum class Id : std::uint8_t { other, sqlite, postgres, mariaDb };
    Id id = Id::other;  // what keeps it from writing: reporting/databases/protection.cpp

    // How it is reached.
    DataPlace place = DataPlace::anywhere;  // where its data lies
    std::string_view port{};                // the usual one

    // Its SQL.
    bool joinsStatements = false;  // without ";"
    bool hasEscapes = false;       // such as \n, in texts
    bool joinsTextsByBars = true;  // 'a' || 'b'
    // What LIKE looks at, where "?" stands for the expression. Empty: at that itself.
    std::string_view textForPatterns{};
    bool areTruthsNumbers = false;  // and so is the difference of two dates
    // HAVING finds no column of a computed value, nor one of two with the same name, but those of totals.
    bool groupsByValuesAlone = false;
    // YEAR, QUARTER and MONTH of a date that "?" stands for. Empty: it knows the functions of ODBC.
    std::array<std::string_view, 3> periods{};
    bool areMissingLargest = false;  // where rows are sorted

    // A question for its version, where its driver tells another one. Empty: the driver knows it.
    std::string_view versionQuestion{};

    // A question for the current schema. Empty: it has none, or none is known.
    std::string_view schemaQuestion{};

    // What it tells of its tables and columns. Where play and Play are two tables, it answers the first by 0;
    // empty: as its driver says.
    std::string_view caseQuestion{};
    bool hasColumnTypes = true;  // otherwise each value has its own, whatever its column declares
    bool givesBitsAsBytes = false;
    // What can't be compared, by the names that its driver has for types, and the types that it is taken for.
    std::span<const std::array<std::string_view, 2>> comparableTypes{};
    bool readsBlocksAgain = true;  // of several rows at a time, its driver can read each one once more
    std::string_view ownTables{};  // how their names begin, which nobody else may use
    // A question for the names of a table's indexes that leave out some of its rows; null: it has none.
    std::string (*indexesOfSomeRows)(const std::string& table, const std::string& owner) = nullptr;
};

// By a part of its name, in any letter case, which the names of its drivers have too.
const DatabaseProduct& productNamed(std::string_view name);
// By its own name and the mark that it puts around names.
const DatabaseProduct& productNamed(std::string_view name, std::string_view mark);
// The one that a universe is for, as far as that is known without asking it.
const DatabaseProduct& productOf(const UniverseDefinition& universe);

}  // namespace reporting
