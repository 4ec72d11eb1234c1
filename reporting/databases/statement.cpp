/*
 * Runs one query through ODBC. Prepare puts the database's own date functions into the text, lets
 * the session's protection judge it and sends it; Read executes a statement through the caller's
 * function and fetches blocks of rows until the limit or the end. Both Columns and Read use
 * CompleteColumns, which asks the driver only about columns that aren't known yet. On PostgreSQL,
 * Prepare may send a second text with dates cast to texts, and keeps the columns of the first in
 * `described`.
 */
#include "reporting/databases/statement.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <limits>
#include <string>

#include "platform/letter_case.h"
#include "platform/postgres_dates.h"
#include "reporting/databases/block_reader.h"
#include "reporting/databases/database_error.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// A time of day counts as a date, and whatever isn't listed, such as a GUID, as a text.
ValueType typeOf(SQLSMALLINT sqlType) {
    switch (sqlType) {
        case SQL_NUMERIC:
        case SQL_DECIMAL:
        case SQL_INTEGER:
        case SQL_SMALLINT:
        case SQL_FLOAT:
        case SQL_REAL:
        case SQL_DOUBLE:
        case SQL_BIGINT:
        case SQL_TINYINT: return ValueType::number;
        case SQL_TYPE_DATE:
        case SQL_TYPE_TIME:
        case SQL_TYPE_TIMESTAMP: return ValueType::date;
        default: return ValueType::text;
    }
}

// Replaces ODBC's functions for the year, quarter and month of a date, such as {fn YEAR(orders.order_date)},
// where the database doesn't know them.
std::string withOwnDateFunctions(const DatabaseProduct& product, const std::string& sql) {
    // An empty first entry marks a database that gets ODBC's functions as they are.
    if (product.periods.front().empty()) return sql;
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    auto isWord = [&](std::size_t token, std::string_view word) {
        return token < tokens.size() && platform::equalNoCase(tokens[token].In(sql), word);
    };
    std::string changed;
    std::size_t copied = 0;
    // Copies the text since the last replacement, then puts `text` in place of the tokens from
    // first to last. Calls must go from left to right, since `copied` only moves forward.
    auto replace = [&](std::size_t first, std::size_t last, std::string_view text) {
        changed.append(sql, copied, tokens[first].start - copied).append(text);
        copied = tokens[last].start + tokens[last].length;
    };
    // In the order of product.periods, as the index found here picks the entry there.
    constexpr std::array functions = {"YEAR", "QUARTER", "MONTH"};
    std::vector<std::string_view> ends;  // replaces the ")" of each open parenthesis; empty: it stays
    for (std::size_t at = 0; at < tokens.size(); at++) {
        const auto function = std::ranges::find_if(functions, [&](const char* name) {
            return isWord(at, "{") && isWord(at + 1, "fn") && isWord(at + 2, name);
        });
        if (function != functions.end() && isWord(at + 3, "(")) {
            const std::string_view own = product.periods[std::size_t(function - functions.begin())];
            // What stands before the "?" replaces "{fn YEAR(", and what follows it the matching
            // ")}". An entry of f(?, 1) turns {fn YEAR(a.b)} into f(a.b, 1).
            replace(at, at + 3, own.substr(0, own.find('?')));
            ends.push_back(own.substr(own.find('?') + 1));
            // Skips to the "(", which already has its entry in `ends`; visiting it again would add
            // a second one.
            at += 3;
        } else if (isWord(at, "(")) {
            ends.emplace_back();
        } else if (isWord(at, ")") && !ends.empty()) {
            // Parentheses within the argument have empty entries, so in {fn YEAR(max(a.b))} the
            // first ")" stays and the second takes the ending with it.
            if (!ends.back().empty() && isWord(at + 1, "}")) replace(at, at + 1, ends.back());
            ends.pop_back();
        } else if (isWord(at, "date") && at > 0 && isWord(at - 1, "as") &&
                   std::ranges::any_of(ends, [](std::string_view end) { return !end.empty(); })) {
            // Done only inside a replaced function; a CAST elsewhere keeps its DATE.
            replace(at, at, "TEXT");  // SQLite keeps dates as texts, of which CAST(... AS DATE) makes numbers
        }
    }
    return changed + sql.substr(copied);
}

}  // namespace

// The session holds the handle as the running one until the destructor's body clears it, which
// happens before the member `handle` is destroyed.
Statement::Statement(Session& openSession)
    : session(openSession), handle(SQL_HANDLE_STMT, openSession.connection) {
    session.running.Set(handle);
}

ResultSet Statement::Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                          std::vector<ResultColumn> columns) {
    // 0 rows means no limit, so the driver's own setting stays.
    if (limits.rows) {
        odbcFunctions().SetStmtAttr(handle, SQL_ATTR_MAX_ROWS, reinterpret_cast<SQLPOINTER>(limits.rows), 0);
    }
    WithinSeconds(limits.secondsToAnswer, "answer", [&] {
        SQLRETURN result = start(handle);
        if (result != SQL_NO_DATA) handle.Check(result);
    });
    // Must come before the loop below: it throws when there are no columns, so columns.front()
    // exists there.
    CompleteColumns(columns);
    WithinSeconds(limits.secondsToFetch, "give its rows", [&] {
        BlockReader reader(session, handle, columns);
        std::size_t most = limits.rows ? limits.rows : std::numeric_limits<std::size_t>::max();
        // The rows are counted here as well as limited in the driver. Each block is told how many
        // are still wanted: with a limit of 1000 and 900 rows read, 100.
        while (columns.front().Count() < most) {
            session.ThrowIfCancelled();
            if (!reader.ReadBlock(most - columns.front().Count(), limits.characters)) break;
        }
    });
    return {std::move(columns)};
}

void Statement::Prepare(const std::string& text) {
    // Rewritten first, so that the protection judges the text with its functions replaced.
    const std::string sql = withOwnDateFunctions(*session.product, text);
    session.protection.RequireHarmless(sql);
    Send(sql);
    if (session.product->id != DatabaseProduct::Id::postgres) return;
    const std::string complete = platform::withDatesAsTexts(odbcFunctions(), handle, sql);
    if (complete == sql) return;
    // The columns have to be described before the second text takes the handle, as the driver
    // would then report the cast dates as texts.
    CompleteColumns(described);
    odbcFunctions().FreeStmt(handle, SQL_CLOSE);
    Send(complete);
}

void Statement::Send(const std::string& sql) {
    handle.Check(
        odbcFunctions().Prepare(handle, platform::odbcText(sql), static_cast<SQLINTEGER>(sql.size())));
    SQLSMALLINT count = 0;  // some drivers only send the text to the server when asked for it
    handle.Check(odbcFunctions().NumResultCols(handle, &count));
    // Stops a text such as an UPDATE while it is only prepared.
    if (count == 0) throw DatabaseError("The SQL text is no query: it gives no rows.");
}

std::vector<ResultColumn> Statement::Columns() {
    std::vector<ResultColumn> columns;
    CompleteColumns(columns);
    return columns;
}

// Gives the session a time limit and its message while `work` runs. 0 seconds stands for an hour,
// and the message then tells how to change that; 30 with "answer" gives "The database didn't
// answer within 30 s."
void Statement::WithinSeconds(int seconds, const char* task, const std::function<void()>& work) {
    constexpr std::chrono::seconds usual = std::chrono::hours(1);
    std::string late = "The database didn't " + std::string(task) + " within ";
    late += seconds ? std::to_string(seconds) + " s."
                    : "an hour. Where it needs longer, let a script set MaxDuration of the data provider, in "
                      "seconds, or limit the wait in the parameters of the universe.";
    session.SetTimeout(seconds ? std::chrono::seconds(seconds) : usual, late);
    work();
    session.SetTimeout();  // back to the default
}

// Brings the list to the driver's number of columns. Those given keep their place and type,
// surplus ones are dropped, `described` supplies the next and the driver the rest: of 5 columns
// with 2 given and none described, it is asked about the third to fifth.
void Statement::CompleteColumns(std::vector<ResultColumn>& columns) {
    SQLSMALLINT count = 0;
    handle.Check(odbcFunctions().NumResultCols(handle, &count));
    if (count <= 0) throw DatabaseError("The driver of the database is faulty: it gives no columns.");
    // The minimum lets this only shrink the list, so the blank column is never added.
    columns.resize(std::min<std::size_t>(columns.size(), count), ResultColumn("", ValueType::text));
    while (columns.size() < described.size()) columns.push_back(described[columns.size()]);
    while (columns.size() < static_cast<std::size_t>(count)) {
        std::array<SQLCHAR, 512> name{};
        SQLSMALLINT length, type, digits, mayBeMissing;
        SQLULEN size;
        // ODBC counts columns from 1.
        auto number = static_cast<SQLUSMALLINT>(columns.size() + 1);
        handle.Check(odbcFunctions().DescribeCol(handle, number, name.data(), name.size(), &length, &type,
                                                 &size, &digits, &mayBeMissing));
        // typeOf would make a text of SQL_BIT, so columns of bits are recognized separately and
        // become numbers.
        bool isOfBits = platform::OdbcCellForm(odbcFunctions(), handle, number).IsOfBits();
        columns.emplace_back(reinterpret_cast<const char*>(name.data()),
                             isOfBits ? ValueType::number : typeOf(type));
        columns.back().typeName = platform::odbcTypeName(odbcFunctions(), handle, number);
        // SQLite has a type for each value, and PostgreSQL writes money with its currency.
        columns.back().mayBecomeText = true;
    }
}

}  // namespace reporting
