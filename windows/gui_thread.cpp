/*
 * Has work on windows done on the one thread where Qt's widgets live. ApplicationThread makes a
 * QApplication on a thread of its own if the host has none, and can end it and make another on the
 * same thread. runOnGuiThread queues a Job there and waits for it, while runJob notes which
 * macro's thread it works for. problemWithWindows has to succeed before that: without an
 * application, isOnGuiThread is true and the work would run on the caller's thread.
 */
#include "windows/gui_thread.h"

#include <QApplication>
#include <QThread>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <exception>
#include <memory>
#include <mutex>
#include <stdexcept>

#include "windows/application.h"

using namespace std::chrono_literals;

namespace {

// The thread of the QApplication for macros. It is never ended, as Qt expects each QApplication on the thread
// of the first one.
class ApplicationThread {
public:
    static ApplicationThread& Get() {
        static auto* const thread = new ApplicationThread;  // outlasts static objects
        return *thread;
    }

    // Also true while the application is starting or ending.
    bool IsUsed() {
        std::lock_guard guard(mutex);
        return state != State::idle;
    }

    // Several threads may call this: if another one is starting or ending the application, the
    // first wait lasts until that is over. Returns null when the application runs. After a failure
    // the state is idle again, so the next call makes a new attempt.
    const char* Start() {
        std::unique_lock guard(mutex);
        changed.wait(guard, [this] { return state == State::idle || state == State::running; });
        if (state == State::running) return nullptr;
        if (!std::exchange(hasBegun, true)) {
            std::thread([this] { Run(); }).detach();
            std::atexit([] { Get().StandStill(); });
        }
        // Run() can't see an earlier state, as the mutex is held from before the thread was made
        // until the next wait.
        Change(State::starting);
        changed.wait(guard, [this] { return state != State::starting; });
        return problem;
    }

    // Returns when Run() has destroyed the application. It mustn't be called on the GUI thread,
    // which would wait here for its own event loop to end.
    void End() {
        std::unique_lock guard(mutex);
        if (state != State::running) return;
        Change(State::ending);
        QMetaObject::invokeMethod(
            qApp, [] { QCoreApplication::exit(); }, Qt::QueuedConnection);
        changed.wait(guard, [this] { return state != State::ending; });
    }

private:
    enum class State { idle, starting, running, ending };

    void Change(State next) {
        state = next;
        changed.notify_all();
    }

    void Run() {
        std::unique_lock guard(mutex);
        for (;;) {
            changed.wait(guard, [this] { return state == State::starting; });
            std::unique_ptr<QApplication> application;
            problem = makeApplicationOfMacros(application);
            Change(application ? State::running : State::idle);
            if (!application) continue;
            // The mutex is free while events are handled, or Start(), End() and IsUsed() would
            // block. The application is destroyed on the thread that made it, and before the state
            // says idle, so that no second one is made beside it.
            guard.unlock();
            QCoreApplication::exec();
            application.reset();
            guard.lock();
            Change(State::idle);
        }
    }

    // Stops the GUI thread when the process exits, so that it doesn't use static objects that are destroyed.
    void StandStill() {
        std::unique_lock guard(mutex);
        if (state != State::running) return;
        QMetaObject::invokeMethod(
            qApp,
            [this] {
                std::unique_lock still(mutex);
                Change(State::ending);
                // This never returns. The thread is held within its event loop, and wait()
                // releases the mutex, so that StandStill() can see the new state and go on.
                changed.wait(still, [] { return false; });
            },
            Qt::QueuedConnection);
        // The GUI thread may be busy and not get to the queued call, so the exit is held up for a
        // second at most.
        changed.wait_for(guard, 1s, [this] { return state != State::running; });
    }

    std::mutex mutex;
    std::condition_variable changed;
    State state = State::idle;
    bool hasBegun = false;
    const char* problem = nullptr;
};

// Work on its way to the GUI thread. Both threads share its ownership, since the queued call may
// come when the waiting thread has given up and left.
struct Job {
    enum class State { waits, runs, isDone, isGivenUp };

    std::mutex mutex;
    std::condition_variable ended;
    State state = State::waits;
    std::exception_ptr failure;
};

std::thread::id employer;  // the macro's thread that the GUI thread works for; only the GUI thread uses this

void runJob(Job& job, const std::function<void()>& work, std::thread::id macro) {
    {
        std::lock_guard guard(job.mutex);
        // The caller has left runOnGuiThread by then, and `work` is a reference that may no longer
        // be valid.
        if (job.state == Job::State::isGivenUp) return;
        job.state = Job::State::runs;
    }
    // Work that runs an event loop, as a dialog does, can have another job run inside of it. The
    // outer macro's thread is put back afterwards.
    const std::thread::id outer = std::exchange(employer, macro);
    try {
        work();
    } catch (...) {
        // No lock is needed here: the waiting thread reads the failure only after it has seen
        // isDone, which is set under the lock.
        job.failure = std::current_exception();
    }
    employer = outer;
    std::lock_guard guard(job.mutex);
    job.state = Job::State::isDone;
    job.ended.notify_all();
}

}  // namespace

const char* problemWithWindows() {
    const QCoreApplication* application = QCoreApplication::instance();
    // An application that ApplicationThread made, or is just making or ending, is left to Start(),
    // which waits for a settled state. Only one of the host is checked below.
    if (!application || ApplicationThread::Get().IsUsed()) return ApplicationThread::Get().Start();
    if (!qobject_cast<const QApplication*>(application))
        return "Windows of macros need a QApplication, and this program has another one";
    return nullptr;
}

void endApplicationOfMacros() {
    ApplicationThread::Get().End();
}

bool isOnGuiThread() {
    return !qApp || qApp->thread() == QThread::currentThread();
}

std::thread::id threadOfMacro() {
    return employer == std::thread::id() ? std::this_thread::get_id() : employer;
}

// The 30 seconds limit only the wait for the work to begin. Once it runs, it may take as long as
// it needs, such as a dialog that waits for the user.
void runOnGuiThread(const std::function<void()>& work, const std::function<void()>& meanwhile) {
    if (isOnGuiThread()) return work();
    constexpr std::chrono::milliseconds patience = 30s, pause = 20ms;
    const auto start = std::chrono::steady_clock::now();
    const auto job = std::make_shared<Job>();
    QMetaObject::invokeMethod(
        qApp, [job, &work, macro = std::this_thread::get_id()] { runJob(*job, work, macro); },
        Qt::QueuedConnection);
    std::unique_lock guard(job->mutex);
    while (!job->ended.wait_for(guard, pause, [&] { return job->state == Job::State::isDone; })) {
        if (job->state == Job::State::waits && std::chrono::steady_clock::now() - start > patience) {
            job->state = Job::State::isGivenUp;
            throw std::runtime_error("The thread with the program's windows doesn't answer");
        }
        if (!meanwhile) continue;
        // runJob needs this mutex to begin and to report the end, so it mustn't be held during
        // `meanwhile`, which may take long.
        guard.unlock();
        meanwhile();
        guard.lock();
    }
    if (job->failure) std::rethrow_exception(job->failure);
}

void postToGuiThread(std::function<void()> work) {
    if (isOnGuiThread()) return work();
    QMetaObject::invokeMethod(qApp, std::move(work), Qt::QueuedConnection);
}
