#include "services/sql/connection.h"

#include <utility>

#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "platform/text.h"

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
        result = odbc.AllocStmt(handle, &statement);
        if (platform::odbcSucceeded(result)) return result;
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

int32_t SqlConnection::Execute(const std::string& query) {
    CallLocksPause othersWork;
    CloseResult();
    SQLRETURN result = SQL_ERROR;
    {
        // Only here: some drivers free the rows that another thread is fetching when they are to cancel.
        LongWait cancellable([this] { odbc.Cancel(statement); });
        result = odbc.ExecDirect(statement, platform::odbcText(platform::toUtf8(query)), SQL_NTS);
    }
    if (result != SQL_SUCCESS) NoteErrors();
    if (!platform::odbcSucceeded(result)) return result;
    int columns = ResultColumns();
    return columns ? columns : Commit();
}

int32_t SqlConnection::Commit() {
    SQLLEN changedRows = 0;
    odbc.RowCount(statement, &changedRows);  // the end of the transaction may forget it
    SQLRETURN result = Check(odbc.Transact(nullptr, handle, SQL_COMMIT));
    return platform::odbcSucceeded(result) ? static_cast<int32_t>(changedRows) : result;
}

int SqlConnection::ResultColumns() const {
    SQLSMALLINT columns = 0;
    odbc.NumResultCols(statement, &columns);
    return columns;
}

// A driver may have all rows already, and then nothing is left to cancel.
static bool isHalted() {
    const orxThread* thread = orxInstance::CurrentThread();
    return thread && thread->haltRequested;
}

SQLRETURN SqlConnection::Fetch() {
    if (isHalted()) return SQL_ERROR;
    CallLocksPause othersWork;
    return Check(odbc.Fetch(statement));
}

// Not by SQLExtendedFetch, after which unixODBC refuses every SQLFetch.
SQLRETURN SqlConnection::FetchFirst() {
    CallLocksPause othersWork;
    return Check(odbc.FetchScroll(statement, SQL_FETCH_FIRST, 0));
}

void SqlConnection::CloseResult() {
    odbc.FreeStmt(statement, SQL_CLOSE);
    fetchedRows = 0;
}

SQLRETURN SqlConnection::Check(SQLRETURN result) {
    if (!platform::odbcSucceeded(result) && result != SQL_NO_DATA) NoteErrors();
    return result;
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
                                              platform::odbcText(message), longestSqlText, &length)))
        errors.push_back({reinterpret_cast<char*>(state), nativeError, platform::fromUtf8(message.c_str())});
}
