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

// The statement that a session runs at present, for the thread that wants to end it.
class RunningStatement {
public:
    void Set(SQLHSTMT statement);
    void Cancel();

private:
    std::mutex lock;
    SQLHSTMT running = nullptr;
};

// A session with a database. Drivers wait for a server that is gone, some for ever, so their work runs in a
// thread of its own. When that can't be cancelled, it is left behind with all that it uses.
class Session : public std::enable_shared_from_this<Session> {
public:
    Session() : environment(SQL_HANDLE_ENV, nullptr), connection(SQL_HANDLE_DBC, environment) {}
    ~Session();

    void Open(const ConnectionText& text, int seconds);  // most drivers give up after them
    std::string Information(SQLUSMALLINT kind) const;    // a text that SQLGetInfo gives
    void Close();                                        // waits a moment for the server, but no longer

    // Waits for the work and throws what it throws. It must refer to nothing but this session and its own
    // copies.
    void Run(std::function<void()> work);
    // Called by the work: what follows may take so long. Later it is cancelled, and whoever waits is told.
    // The usual time is for what is no question, such as a ROLLBACK.
    static constexpr auto usualTime = std::chrono::minutes(1);
    static constexpr char noAnswer[] = "The database doesn't answer.";
    void Allow(std::chrono::seconds time = usualTime, const std::string& late = noAnswer);
    void Cancel();  // from any thread, which never has to wait
    // Has the databases stop what they do for this program, which is about to end: nothing goes on after it.
    static void EndAll();
    void GoOnIfWanted();  // throws when the work was cancelled, which drivers may overlook

    OdbcHandle environment, connection;
    RunningStatement running;
    const DatabaseProduct* product = nullptr;  // once it is open
    Protection protection;

private:
    using Clock = std::chrono::steady_clock;

    void CancelLocked();

    std::mutex lock;
    std::condition_variable changed;
    std::thread canceller;  // as cancelling asks the server as well
    bool isRunning = false, isCancelling = false, isOpen = false, isLost = false;
    std::optional<Clock::time_point> cancelled;
    Clock::time_point deadline;
    std::string lateMessage;
};

}  // namespace reporting
