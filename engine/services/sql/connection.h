#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "core/threads/lock.h"
#include "platform/odbc.h"

inline constexpr SQLSMALLINT longestSqlText = 32767;  // of those whose length ODBC counts in 16 bits

struct SqlErrorRecord {
    std::string state;  // as ODBC 2 names it
    int32_t nativeError;
    std::string message;
};

// A connection to a data source, with the one statement that macros run on it. Functions return what ODBC
// does, and those that fail put its records of the error into `errors` at once, as ODBC forgets them with the
// next call. Texts are the engine's.
class SqlConnection : public std::enable_shared_from_this<SqlConnection> {
public:
    // On an environment that lasts as long as the process.
    explicit SqlConnection(const platform::Odbc& functions) : odbc(functions) {}
    ~SqlConnection();
    SqlConnection(const SqlConnection&) = delete;
    SqlConnection& operator=(const SqlConnection&) = delete;

    // Gives the connection text that the driver made complete. After a failure only the errors are there.
    SQLRETURN Open(SQLHENV environment, const std::string& text, std::string& completedText);
    SQLRETURN Close();

    // Has the driver asked on another thread. When it doesn't answer although the macro was halted, the
    // connection is lost to that thread, and closed when it answers after all.
    int32_t Ask(std::function<int32_t()> question);
    bool IsLost() const { return isLost; }
    bool IsInterrupted() const { return isInterrupted; }  // for questions that ask for much

    // Discards the former result. Returns the number of the new one's columns or, when the statement gives no
    // rows, of the rows that it changed; or what ODBC returned for the failure.
    int32_t Execute(const std::string& query);
    int ResultColumns() const;

    void CloseResult();
    int32_t fetchedRows = 0;  // by SQLRetrieve, since the statement was executed

    SQLRETURN Check(SQLRETURN result);  // notes the errors of a failure
    SQLRETURN Refuse(const std::string& reason);

    const platform::Odbc odbc;
    ReentrantLock lock;        // of whoever works with the connection, also while others run in its thread
    SQLHDBC handle = nullptr;  // null: not open
    SQLHSTMT statement = nullptr;
    std::deque<SqlErrorRecord> errors;  // of the last call

private:
    int32_t ExecuteNow(const std::string& query);
    bool Describe(const std::string& text);  // false: the server refuses it
    SQLRETURN Send(const std::string& text);
    void Interrupt();
    void NoteErrors();
    void NoteErrorsOf(SQLHDBC failedConnection, SQLHSTMT failedStatement);

    std::atomic<bool> isLost = false, isInterrupted = false;
    std::mutex cancelling;
    bool isExecuting = false;
};
