#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "reporting/databases/connection_text.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/odbc_handle.h"
#include "reporting/databases/protection.h"

namespace reporting {

// The statement that a session is running, for the thread that cancels it.
class RunningStatement {
public:
    void Set(SQLHSTMT statement);
    void Cancel();

private:
    std::mutex lock;
    SQLHSTMT running = nullptr;
};

// A session with a database. Some drivers wait for ever for a server that is gone, so their calls run in a
// thread of their own. A call that can't be cancelled is abandoned with all that it uses.
class Session : public std::enable_shared_from_this<Session> {
public:
    Session() : environment(SQL_HANDLE_ENV, nullptr), connection(SQL_HANDLE_DBC, environment) {}
    ~Session();

    void Open(const ConnectionText& text, int seconds);  // most drivers give up after this time
    std::string Information(SQLUSMALLINT kind) const;    // a text from SQLGetInfo
    void Close();                                        // waits for the server, but only for a moment

    // Runs the work in a thread, waits for it and throws what it throws. The work may be abandoned, so it
    // must refer to nothing but this session and its own copies.
    void Run(std::function<void()> work);
    // Called by the work: sets the time that its next step may take. After that, the step is cancelled, and
    // Run throws a DatabaseError with the text `late`. The default is for steps other than queries, such as
    // ROLLBACK.
    static constexpr auto defaultTimeout = std::chrono::minutes(1);
    static constexpr char noAnswer[] = "The database doesn't answer.";
    void SetTimeout(std::chrono::seconds time = defaultTimeout, const std::string& late = noAnswer);
    void Cancel();  // from any thread, without waiting
    // For the end of the program: cancels what all sessions are running. Threads in Run don't return from it.
    static void EndAll();
    void ThrowIfCancelled();  // for drivers that ignore it when they are cancelled

    OdbcHandle environment, connection;
    RunningStatement running;
    const DatabaseProduct* product = nullptr;  // null until the session is open
    Protection protection;

private:
    using Clock = std::chrono::steady_clock;

    void CancelLocked();

    std::mutex lock;
    std::condition_variable changed;
    std::thread canceller;  // separate, as cancelling may wait for the server
    bool isRunning = false, isCancelling = false, isOpen = false, isLost = false;
    std::optional<Clock::time_point> cancelled;
    Clock::time_point deadline;
    std::string lateMessage;
};

}  // namespace reporting
