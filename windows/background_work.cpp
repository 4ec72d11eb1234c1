#include "windows/background_work.h"

#include <QApplication>
#include <QProgressDialog>
#include <QPushButton>
#include <QTimer>
#include <atomic>
#include <exception>
#include <thread>

namespace {

constexpr int windowDelay = 400;  // milliseconds before a window shows that work goes on
constexpr int askedToStop = 100;  // again and again, as a driver may just be between two statements

class Waiting {
public:
    std::atomic<bool> isDone = false;
    QEventLoop loop;

    // Without input for other windows, which might ask or change something meanwhile.
    void For(int milliseconds) {
        if (isDone) return;
        QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
        loop.exec(QEventLoop::ExcludeUserInputEvents);
    }

    // False: the user stopped it.
    bool InWindow(const QString& doing) {
        if (isDone) return true;
        QProgressDialog window(doing, QString(), 0, 0, QApplication::activeWindow());
        auto* stop = new QPushButton("&Stop");
        stop->setAutoDefault(false);  // Return and blanks were meant for the window behind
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
        waiting.For(askedToStop);
    }
    worker.join();
    if (failure && isWanted) std::rethrow_exception(failure);
    return isWanted;
}
