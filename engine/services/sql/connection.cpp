#include "services/sql/connection.h"

#include <algorithm>
#include <utility>

#include "core/threads/long_wait.h"
#include "core/threads/thread_block.h"
#include "platform/letter_case.h"
#include "platform/postgres_dates.h"
#include "platform/text.h"
#include "platform/text_parts.h"

SqlConnection::~SqlConnection() {
    if (handle) Close();
}

SQLRETURN SqlConnection::Open(SQLHENV environment, const std::string& text, std::string& completedText) {
    SQLRETURN result = odbc.AllocConnect(environment, &handle);
    if (!platform::odbcSucceeded(result)) return result;
    // There is no window in which a driver could ask for what the text lacks.
    std::string completed(longestSqlText, 0);
    SQLSMALLINT length = 0;
    result = odbc.DriverConnect(handle, nullptr, platform::odbcText(platform::toUtf8(text)), SQL_NTS,
                                platform::odbcText(completed), longestSqlText, &length, SQL_DRIVER_NOPROMPT);
    if (platform::odbcSucceeded(result)) {
        completedText = platform::fromUtf8(completed.c_str());
        // Each statement lasts by itself, but for those behind a BEGIN of the macro.
        odbc.SetConnectAttr(handle, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(SQL_AUTOCOMMIT_ON), 0);
        result = odbc.AllocStmt(handle, &statement);
        if (platform::odbcSucceeded(result)) {
            // Others go back to the first row without it.
            if (platform::isPostgres(odbc, handle))
                odbc.SetStmtAttr(statement, SQL_ATTR_CURSOR_TYPE,
                                 reinterpret_cast<SQLPOINTER>(SQL_CURSOR_STATIC), 0);
            return result;
        }
        NoteErrorsOf(handle, nullptr);
        odbc.Disconnect(handle);
    } else {
        NoteErrorsOf(handle, nullptr);
    }
    odbc.FreeConnect(handle);
    handle = nullptr;
    return result;
}

SQLRETURN SqlConnection::Close() {
    odbc.FreeStmt(statement, SQL_DROP);
    odbc.Disconnect(handle);
    return odbc.FreeConnect(std::exchange(handle, nullptr));
}

int32_t SqlConnection::Ask(std::function<int32_t()> question) {
    if (isLost) return SQL_ERROR;
    isInterrupted = false;
    auto answer = std::make_shared<int32_t>(SQL_ERROR);
    CallLocksPause othersWork;
    isLost = !doUnlessHalted(
        [self = shared_from_this(), question = std::move(question), answer] { *answer = question(); },
        [this] { Interrupt(); });
    return isLost ? SQL_ERROR : *answer;
}

// Some drivers free the rows that another thread is fetching when they are to cancel.
void SqlConnection::Interrupt() {
    isInterrupted = true;
    std::lock_guard guard(cancelling);
    if (isExecuting) odbc.Cancel(statement);
}

int32_t SqlConnection::Execute(const std::string& query) {
    fetchedRows = 0;
    return Ask([this, query = std::string(platform::withoutFilling(query))] { return ExecuteNow(query); });
}

static bool beginsWith(std::string_view query, std::string_view word) {
    return platform::equalNoCase(platform::trimmed(query).substr(0, word.size()), word);
}

// Of texts that a driver would cut off, wait for, or refuse with "out of memory".
static std::string problemOf(const std::string& query) {
    if (std::size_t place = query.find('\0'); place != query.npos)
        return "The query has a zero character at its place " + std::to_string(place + 1);
    if (platform::trimmed(query).empty()) return "The query is empty";
    std::string letters = query;
    std::ranges::transform(letters, letters.begin(), platform::toLower);
    if (beginsWith(query, "copy") && letters.find(" std") != letters.npos)
        return "COPY has no STDIN and STDOUT here: read rows with SELECT, and write them with INSERT";
    return {};
}

bool SqlConnection::Describe(const std::string& text) {
    SQLSMALLINT columns = 0;  // the driver sends the text to its server when it is asked for them
    return platform::odbcSucceeded(odbc.Prepare(statement, platform::odbcText(text), SQL_NTS)) &&
           platform::odbcSucceeded(odbc.NumResultCols(statement, &columns));
}

SQLRETURN SqlConnection::Send(const std::string& text) {
    std::string sent = text;
    if (platform::isPostgres(odbc, handle) && Describe(text)) {
        sent = platform::withDatesAsTexts(odbc, statement, text);
        if (sent != text && !Describe(sent))
            return Refuse(
                "PostgreSQL's driver gives some dates wrongly here. "
                "Make texts of them, such as CAST(born AS TEXT)");
        odbc.FreeStmt(statement, SQL_CLOSE);
    }
    SQLRETURN result = odbc.ExecDirect(statement, platform::odbcText(sent), SQL_NTS);
    if (result != SQL_SUCCESS) NoteErrors();
    return result;
}

int32_t SqlConnection::ExecuteNow(const std::string& query) {
    auto setExecuting = [this](bool isSo) {
        std::lock_guard guard(cancelling);
        isExecuting = isSo;
    };
    odbc.FreeStmt(statement, SQL_CLOSE);
    if (const std::string problem = problemOf(query); !problem.empty()) return Refuse(problem);
    setExecuting(true);
    SQLRETURN result = Send(platform::toUtf8(query));
    setExecuting(false);
    if (!platform::odbcSucceeded(result)) return result;
    int columns = ResultColumns();
    if (columns) return columns;
    SQLLEN changedRows = 0;
    odbc.RowCount(statement, &changedRows);
    return static_cast<int32_t>(changedRows);
}

int SqlConnection::ResultColumns() const {
    SQLSMALLINT columns = 0;
    odbc.NumResultCols(statement, &columns);
    return columns;
}

void SqlConnection::CloseResult() {
    fetchedRows = 0;
    Ask([this] { return odbc.FreeStmt(statement, SQL_CLOSE); });
}

SQLRETURN SqlConnection::Check(SQLRETURN result) {
    if (!platform::odbcSucceeded(result) && result != SQL_NO_DATA) NoteErrors();
    return result;
}

SQLRETURN SqlConnection::Refuse(const std::string& reason) {
    errors = {{"S1000", 0, reason}};
    return SQL_ERROR;
}

// ODBC forgets them when the statement is used again, and be it to release the columns.
void SqlConnection::NoteErrors() {
    errors.clear();
    NoteErrorsOf(handle, statement);
    NoteErrorsOf(handle, nullptr);
}

void SqlConnection::NoteErrorsOf(SQLHDBC failedConnection, SQLHSTMT failedStatement) {
    SQLCHAR state[6] = "";
    SQLINTEGER nativeError = 0;
    std::string message(longestSqlText, 0);
    SQLSMALLINT length = 0;
    while (platform::odbcSucceeded(odbc.Error(nullptr, failedConnection, failedStatement, state, &nativeError,
                                              platform::odbcText(message), longestSqlText, &length))) {
        constexpr std::string_view otherCursor = "01S02";  // than was asked for, which macros don't choose
        if (const std::string name = reinterpret_cast<char*>(state); name != otherCursor)
            errors.push_back({name, nativeError, platform::fromUtf8(message.c_str())});
    }
}
