#include "windows/background_work.h"

#include <QApplication>
#include <QProgressDialog>
#include <QPushButton>
#include <QTimer>
#include <atomic>
#include <exception>
#include <thread>

namespace {

constexpr int windowDelay = 400;   // milliseconds before the progress window appears
constexpr int stopInterval = 100;  // milliseconds, as a driver may miss a call

class Waiting {
public:
    std::atomic<bool> isDone = false;
    QEventLoop loop;

    // Handles events except the user's input, which could start something else.
    void For(int milliseconds) {
        if (isDone) return;
        QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
        loop.exec(QEventLoop::ExcludeUserInputEvents);
    }

    // False: the user pressed Stop.
    bool InWindow(const QString& doing) {
        if (isDone) return true;
        QProgressDialog window(doing, QString(), 0, 0, QApplication::activeWindow());
        auto* stop = new QPushButton("&Stop");
        stop->setAutoDefault(false);  // keys that are typed for the window behind must not press it
        stop->setFocusPolicy(Qt::NoFocus);
        window.setCancelButton(stop);
        window.setWindowTitle("Working");
        window.setWindowModality(Qt::ApplicationModal);
        QObject::connect(&window, &QProgressDialog::canceled, &loop, &QEventLoop::quit);
        window.show();
        loop.exec();
        return isDone || !window.wasCanceled();
    }
};

}  // namespace

bool runInBackground(const QString& doing, const std::function<void()>& work,
                     const std::function<void()>& stop) {
    Waiting waiting;
    std::exception_ptr failure;
    std::thread worker([&] {
        try {
            work();
        } catch (...) {
            failure = std::current_exception();
        }
        waiting.isDone = true;
        QMetaObject::invokeMethod(&waiting.loop, &QEventLoop::quit, Qt::QueuedConnection);
    });
    waiting.For(windowDelay);
    bool isWanted = waiting.InWindow(doing);
    while (!waiting.isDone) {
        stop();
        waiting.For(stopInterval);
    }
    worker.join();
    if (failure && isWanted) std::rethrow_exception(failure);
    return isWanted;
}
