#include "reporting/databases/session.h"

#include <exception>

#include "platform/sqlite/read_only_opening.h"
#include "reporting/databases/database_error.h"

namespace reporting {

namespace {

constexpr auto patience = std::chrono::milliseconds(600);  // for what was cancelled, and for logging out

}  // namespace

void RunningStatement::Set(SQLHSTMT statement) {
    std::lock_guard guard(lock);
    running = statement;
}

void RunningStatement::Cancel() {
    std::lock_guard guard(lock);
    if (running) odbcFunctions().Cancel(running);
}

Session::~Session() {
    if (isOpen) odbcFunctions().Disconnect(connection);
}

void Session::Open(const ConnectionText& text, int seconds) {
    const platform::Odbc& odbc = odbcFunctions();
    if (seconds) {
        odbc.SetConnectAttr(connection, SQL_ATTR_LOGIN_TIMEOUT,
                            reinterpret_cast<SQLPOINTER>(std::intptr_t{seconds}), 0);
    }
    // The user's settings for a data source may load libraries too.
    platform::ReadOnlyOpening opening(!text.Get("LOADEXT").empty() || !text.Get("DSN").empty());
    connection.Check(odbc.DriverConnect(connection, nullptr, platform::odbcText(text.Text()), SQL_NTS,
                                        nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT));
    isOpen = true;
    protection.Begin(*this, opening.End());
}

void Session::Close() {
    std::unique_lock guard(lock);
    if (isLost || !isOpen) return;
    std::thread end([session = shared_from_this()] {
        odbcFunctions().Disconnect(session->connection);
        std::lock_guard ended(session->lock);
        session->isOpen = false;
        session->changed.notify_all();
    });
    isLost = !changed.wait_for(guard, patience, [this] { return !isOpen; });
    guard.unlock();
    isLost ? end.detach() : end.join();
}

void Session::Run(std::function<void()> work) {
    struct Call {
        std::exception_ptr failure;
        bool isDone = false;
    };
    std::unique_lock guard(lock);
    if (isLost) throw DatabaseError("The database doesn't answer any more.");
    isRunning = true;
    cancelled.reset();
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
    while (!isLost && (!call->isDone || isCancelling)) {
        if (!cancelled)
            changed.wait(guard);
        else if (changed.wait_until(guard, *cancelled + patience) == std::cv_status::timeout)
            isLost = !call->isDone || isCancelling;
    }
    isRunning = false;
    guard.unlock();
    for (std::thread* ended : {&worker, &canceller}) {
        if (ended->joinable()) isLost ? ended->detach() : ended->join();
    }
    if (isLost) throw DatabaseError("The database doesn't answer.");
    if (call->failure) std::rethrow_exception(call->failure);
}

void Session::GoOnIfWanted() {
    std::lock_guard guard(lock);
    if (cancelled) throw DatabaseError("The question to the database was stopped.");
}

void Session::Cancel() {
    std::lock_guard guard(lock);
    if (!isRunning || isCancelling) return;
    if (!cancelled) cancelled = Clock::now();
    isCancelling = true;
    if (canceller.joinable()) canceller.join();  // it has ended
    canceller = std::thread([session = shared_from_this()] {
        session->running.Cancel();
        std::lock_guard ended(session->lock);
        session->isCancelling = false;
        session->changed.notify_all();
    });
    changed.notify_all();
}

}  // namespace reporting
