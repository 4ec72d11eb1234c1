#include "reporting/databases/statement.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string>

#include "reporting/databases/block_reader.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/time_limit.h"

namespace reporting {

namespace {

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

}  // namespace

Statement::Statement(Session& openSession)
    : session(openSession), handle(SQL_HANDLE_STMT, openSession.connection) {
    session.running.Set(handle);
}

ResultSet Statement::Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                          std::vector<ResultColumn> columns) {
    if (limits.rows) {
        odbcFunctions().SetStmtAttr(handle, SQL_ATTR_MAX_ROWS, reinterpret_cast<SQLPOINTER>(limits.rows), 0);
    }
    WithinSeconds(limits.secondsToAnswer, "answer", [&] {
        SQLRETURN result = start(handle);
        if (result != SQL_NO_DATA) handle.Check(result);
    });
    CompleteColumns(columns);
    WithinSeconds(limits.secondsToFetch, "give its rows", [&] {
        BlockReader reader(session.connection, handle, columns);
        std::size_t most = limits.rows ? limits.rows : std::numeric_limits<std::size_t>::max();
        while (columns.front().Count() < most) {
            session.GoOnIfWanted();
            if (!reader.ReadBlock(most - columns.front().Count(), limits.characters)) break;
        }
    });
    return {std::move(columns)};
}

void Statement::Prepare(const std::string& sql) {
    session.protection.RequireHarmless(sql);
    handle.Check(
        odbcFunctions().Prepare(handle, platform::odbcText(sql), static_cast<SQLINTEGER>(sql.size())));
    SQLSMALLINT count = 0;  // some drivers send the text to their server only when they are asked for it
    handle.Check(odbcFunctions().NumResultCols(handle, &count));
    if (count == 0) throw DatabaseError("The SQL text is no query: it gives no rows.");
}

// Whatever fails once the time is over does so because the database was stopped.
void Statement::WithinSeconds(int seconds, const char* task, const std::function<void()>& work) {
    TimeLimit limit(seconds, [this] { session.Cancel(); });
    try {
        work();
    } catch (const DatabaseError&) {
        if (!limit.IsOver()) throw;
        throw DatabaseError("The database didn't " + std::string(task) + " within " +
                            std::to_string(seconds) + " s.");
    }
}

void Statement::CompleteColumns(std::vector<ResultColumn>& columns) {
    SQLSMALLINT count = 0;
    handle.Check(odbcFunctions().NumResultCols(handle, &count));
    if (count <= 0) throw DatabaseError("The driver of the database is faulty: it gives no columns.");
    columns.resize(std::min<std::size_t>(columns.size(), count), ResultColumn("", ValueType::text));
    while (columns.size() < static_cast<std::size_t>(count)) {
        std::array<SQLCHAR, 512> name{};
        SQLSMALLINT length, type, digits, mayBeMissing;
        SQLULEN size;
        auto number = static_cast<SQLUSMALLINT>(columns.size() + 1);
        handle.Check(odbcFunctions().DescribeCol(handle, number, name.data(), name.size(), &length, &type,
                                                 &size, &digits, &mayBeMissing));
        bool isOfBits = CellForm(handle, number).IsOfBits();
        columns.emplace_back(reinterpret_cast<const char*>(name.data()),
                             isOfBits ? ValueType::number : typeOf(type));
    }
}

}  // namespace reporting
