/*
 * Runs database calls in worker threads while the calling thread watches the time, the memory and
 * requests to cancel. To stop a call, a second thread cancels the running statement. If the worker
 * and this thread don't both end within the patience, the session is lost: its threads are
 * detached, and later calls of Run throw ConnectionLost. One mutex and one condition variable
 * serve the state that these threads share. A global list of sessions in Run lets EndAll reach
 * them all.
 */
#include "reporting/databases/session.h"

#include <algorithm>
#include <array>
#include <exception>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include "platform/memory.h"
#include "platform/sqlite/read_only_opening.h"
#include "reporting/databases/database_error.h"

namespace reporting {

namespace {

constexpr char tooLarge[] = "The answer is too large for the memory. Ask for fewer rows.";
constexpr auto patience = std::chrono::milliseconds(600);  // with cancelled calls, and with logging out

// The sessions that are waiting for their databases.
struct RunningSessions {
    std::mutex lock;
    std::vector<std::shared_ptr<Session>> sessions;
    std::atomic<bool> areEnding = false;
};

RunningSessions& runningSessions() {
    static auto* running = new RunningSessions;  // never deleted, as threads may outlive static objects
    return *running;
}

class RunningEntry {
public:
    explicit RunningEntry(std::shared_ptr<Session> running) : session(std::move(running)) {
        std::lock_guard guard(runningSessions().lock);
        runningSessions().sessions.push_back(session);
    }
    // Once EndAll has begun, the thread stays in this loop, so Run doesn't return to its caller.
    // The loop comes before the lock, which would otherwise be held for ever.
    ~RunningEntry() {
        RunningSessions& running = runningSessions();
        while (running.areEnding) std::this_thread::sleep_for(patience);  // until the program ends
        std::lock_guard guard(running.lock);
        std::erase(running.sessions, session);
    }
    RunningEntry(const RunningEntry&) = delete;
    RunningEntry& operator=(const RunningEntry&) = delete;

private:
    const std::shared_ptr<Session> session;
};

}  // namespace

void RunningStatement::Set(SQLHSTMT statement) {
    std::lock_guard guard(lock);
    running = statement;
}

// The lock is held during the call, so Set can't replace the statement until the driver has
// returned from cancelling it.
void RunningStatement::Cancel() {
    std::lock_guard guard(lock);
    if (running) odbcFunctions().Cancel(running);
}

// Detached threads own a share of the session, so this doesn't run before they have let go of it.
Session::~Session() {
    if (isOpen) odbcFunctions().Disconnect(connection);
}

void Session::Open(const ConnectionText& text, int seconds) {
    const platform::Odbc& odbc = odbcFunctions();
    // The attribute applies to the login, so it must be set before connecting. With 0 seconds the
    // driver keeps its own limit.
    if (seconds) {
        odbc.SetConnectAttr(connection, SQL_ATTR_LOGIN_TIMEOUT,
                            reinterpret_cast<SQLPOINTER>(std::intptr_t{seconds}), 0);
    }
    platform::ReadOnlyOpening opening;
    connection.Check(odbc.DriverConnect(connection, nullptr, platform::odbcText(text.Text()), SQL_NTS,
                                        nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT));
    // Set before the calls that follow, so that the destructor disconnects even if one of them
    // throws.
    isOpen = true;
    product = &productNamed(Information(SQL_DBMS_NAME), Information(SQL_IDENTIFIER_QUOTE_CHAR));
    protection.Begin(*this, opening.End());
}

std::string Session::Information(SQLUSMALLINT kind) const {
    std::array<char, 512> answer{};
    SQLSMALLINT length;
    connection.Check(odbcFunctions().GetInfo(connection, kind, answer.data(), answer.size(), &length));
    return answer.data();
}

void Session::Close() {
    std::unique_lock guard(lock);
    if (isLost || !isOpen) return;
    // The thread shares ownership of the session, as it may go on after Close has given up.
    // Disconnect runs without the lock, so that the wait below can time out.
    std::thread end([session = shared_from_this()] {
        odbcFunctions().Disconnect(session->connection);
        std::lock_guard ended(session->lock);
        session->isOpen = false;
        session->changed.notify_all();
    });
    isLost = !changed.wait_for(guard, patience, [this] { return !isOpen; });
    guard.unlock();
    if (isLost) {
        end.detach();
    } else {
        end.join();
    }
}

void Session::Run(std::function<void()> work) {
    struct Call {
        std::exception_ptr failure;
        bool isDone = false;
    };
    // Declared before the guard and so destroyed after it. The entry's destructor may wait for
    // ever, and must not hold the session's lock then, because EndAll needs it.
    RunningEntry entry(shared_from_this());
    std::unique_lock guard(lock);
    if (isLost) throw ConnectionLost("The database doesn't answer any more.");
    isRunning = true;
    cancelled.reset();
    deadline = Clock::now() + defaultTimeout;
    lateMessage = noAnswer;
    std::string reason;  // why it was cancelled
    // Shared with the worker, which may still write its outcome here when Run has long thrown.
    auto call = std::make_shared<Call>();
    std::thread worker([session = shared_from_this(), call, work = std::move(work)] {
        try {
            work();
        } catch (...) {
            call->failure = std::current_exception();
        }
        std::lock_guard ended(session->lock);
        call->isDone = true;
        session->changed.notify_all();
    });
    // Run also waits for the canceller, which may still use the statement when the work is done.
    // Until something is cancelled, a pause of 100 ms without news leads to a check of memory and
    // deadline. Afterwards, the wait ends 600 ms after the first cancellation, and whatever hasn't
    // ended by then makes the session lost.
    while (!isLost && (!call->isDone || isCancelling)) {
        if (!cancelled) {
            constexpr auto pause = std::chrono::milliseconds(100);
            if (changed.wait_for(guard, pause) == std::cv_status::no_timeout) continue;
            if (platform::hasTakenQuarterOfMemory()) reason = tooLarge;
            if (Clock::now() > deadline) reason = lateMessage;
            if (!reason.empty()) CancelLocked();
        } else if (changed.wait_until(guard, *cancelled + patience) == std::cv_status::timeout)
            isLost = !call->isDone || isCancelling;
    }
    isRunning = false;
    guard.unlock();
    for (std::thread* ended : {&worker, &canceller}) {
        if (!ended->joinable()) continue;
        if (isLost) {
            ended->detach();
        } else {
            ended->join();
        }
    }
    if (isLost) throw ConnectionLost(reason.empty() ? noAnswer : reason);
    // A cancelled call fails with some error of the driver, so the reason for cancelling replaces
    // it. Work that succeeded in spite of it counts as a success. After a call of Cancel there is
    // no reason, and the work's own error is thrown.
    if (call->failure && !reason.empty()) throw DatabaseError(reason);
    try {
        if (call->failure) std::rethrow_exception(call->failure);
    } catch (const std::bad_alloc&) {
        throw DatabaseError(tooLarge);
    }
}

void Session::ThrowIfCancelled() {
    std::lock_guard guard(lock);
    if (cancelled) throw DatabaseError("The question to the database was stopped.");
}

void Session::EndAll() {
    RunningSessions& running = runningSessions();
    std::vector<std::shared_ptr<Session>> sessions;
    {
        std::lock_guard guard(running.lock);
        running.areEnding = true;
        // The copy keeps the sessions alive and lets the list's lock go before the waits, which
        // can take 5 seconds for each session.
        sessions = running.sessions;
    }
    for (const std::shared_ptr<Session>& session : sessions) session->Cancel();
    constexpr auto lastPatience = std::chrono::seconds(5);  // a busy server can't be stopped later
    for (const std::shared_ptr<Session>& session : sessions) {
        std::unique_lock guard(session->lock);
        session->changed.wait_for(guard, lastPatience, [&] { return !session->isCancelling; });
    }
}

void Session::Cancel() {
    std::lock_guard guard(lock);
    CancelLocked();
}

// The time counts from this call, not from the start of Run, so each step of the work gets its own
// limit.
void Session::SetTimeout(std::chrono::seconds time, const std::string& late) {
    std::lock_guard guard(lock);
    deadline = Clock::now() + time;
    lateMessage = late;
}

// The caller must hold the lock. Nothing happens if no work is running or a canceller is still
// busy.
void Session::CancelLocked() {
    if (!isRunning || isCancelling) return;
    // A repeated request keeps the first time, so it can't prolong the patience.
    if (!cancelled) cancelled = Clock::now();
    isCancelling = true;
    if (canceller.joinable()) canceller.join();  // the thread has ended
    canceller = std::thread([session = shared_from_this()] {
        session->running.Cancel();
        std::lock_guard ended(session->lock);
        session->isCancelling = false;
        session->changed.notify_all();
    });
    // Wakes Run, which then waits for the end of the patience instead of checking the deadline.
    changed.notify_all();
}

}  // namespace reporting
