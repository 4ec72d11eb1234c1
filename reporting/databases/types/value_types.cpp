/*
 * Finds column types by asking SQLite for the kind of each value in a limited number of rows. One
 * query covers all columns: kindsIn builds it, firstRow runs it under a time limit, and
 * typeOfKinds turns the letters found into a type. A column that showed no letter, though the
 * limit may have left out rows, is asked again alone without its missing values.
 */
#include "reporting/databases/types/value_types.h"

#include "reporting/databases/database_error.h"

namespace reporting {

namespace {

constexpr int mostSeconds = 3;
constexpr int mostRows = 1000;

// SQL that gives a letter for the type of each value: n for numbers, d for dates, t for other texts.
std::string kindOf(const std::string& column) {
    // Has no closing quote, as the two uses below end the pattern differently: one at once, the
    // other after a time.
    const std::string day = "'[0-9][0-9][0-9][0-9]-[01][0-9]-[0-3][0-9]";
    return "CASE typeof(" + column +
           ") WHEN 'integer' THEN 'n' WHEN 'real' THEN 'n' WHEN 'text' THEN CASE WHEN " + column + " GLOB " +
           day + "' OR " + column + " GLOB " + day +
           "[ T][0-2][0-9]:[0-5][0-9]*' THEN 'd' ELSE 't' END ELSE '' END";
}

// Mixed letters make a text: "n" is a number and "d" a date, but "nd" or "dt" is a text.
ColumnType typeOfKinds(const std::string& kinds) {
    if (kinds.empty()) return ColumnType::other;
    auto areAll = [&](char kind) { return kinds.find_first_not_of(kind) == kinds.npos; };
    if (areAll('n')) return ColumnType::number;
    return areAll('d') ? ColumnType::date : ColumnType::text;
}

// The first row of the answer. Empty: there is none within the time limit, or the query failed.
std::vector<std::string> firstRow(Connection& connection, const std::string& sql) try {
    const ResultSet rows =
        connection.Read(sql, {.secondsToAnswer = mostSeconds, .secondsToFetch = mostSeconds});
    std::vector<std::string> texts;
    for (const ResultColumn& column : rows.columns) {
        if (rows.RowCount() > 0) texts.push_back(toText(column.At(0)));
    }
    return texts;
} catch (const ConnectionLost&) {
    // Passed on, because an empty answer would look like a column without values.
    throw;
} catch (const DatabaseError&) {
    return {};
}

struct Kinds {
    std::vector<std::string> ofColumns;  // the different letters of each column
    bool isAll = true;                   // all rows were read, or the query failed
};

Kinds kindsIn(Connection& connection, const std::string& rows, const std::vector<std::string>& columns) {
    std::string names, asked = "count(*)";
    for (const std::string& column : columns) {
        names += (names.empty() ? "" : ", ") + column;
        asked += ", group_concat(DISTINCT " + kindOf(column) + ")";
    }
    // The limit stands in the inner query. Behind the outer one it would limit the single row of
    // the aggregates, and the whole table would be read.
    std::string sql = "SELECT " + asked + " FROM (SELECT " + names + " FROM " + rows + " LIMIT " +
                      std::to_string(mostRows) + ")";
    Kinds kinds{std::vector<std::string>(columns.size())};
    const std::vector<std::string> row = firstRow(connection, sql);
    // isAll stays true here, so that typesOfValues doesn't repeat a query that failed or took too
    // long.
    if (row.empty()) return kinds;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        // Place 0 has the count of rows, so the letters of column i are at i + 1.
        kinds.ofColumns[i] = row.at(i + 1);
        // group_concat puts commas between the letters, and a missing value gives an empty text:
        // ",n" becomes "n".
        std::erase(kinds.ofColumns[i], ',');
    }
    // Exactly 1000 rows count as cut off, which costs at most a needless second query.
    kinds.isAll = row[0] != std::to_string(mostRows);
    return kinds;
}

}  // namespace

std::vector<ColumnType> typesOfValues(Connection& connection, const std::string& rows,
                                      const std::vector<std::string>& columns) {
    Kinds kinds = kindsIn(connection, rows, columns);
    std::vector<ColumnType> types;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        std::string& found = kinds.ofColumns[i];
        // The limit now counts rows with a value, so 1000 leading nulls no longer hide the type.
        if (found.empty() && !kinds.isAll)
            found = kindsIn(connection, rows + " WHERE " + columns[i] + " IS NOT NULL", {columns[i]})
                        .ofColumns[0];
        types.push_back(typeOfKinds(found));
    }
    return types;
}

}  // namespace reporting
