#include "designeragent/windows/database_question.h"

#include <QApplication>
#include <QProgressDialog>
#include <QTimer>
#include <atomic>
#include <exception>
#include <thread>

namespace {

constexpr int patience = 400;     // milliseconds before a window asks for it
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
        QProgressDialog window(doing, "&Stop", 0, 0, QApplication::activeWindow());
        window.setWindowTitle("Plinth");
        window.setWindowModality(Qt::ApplicationModal);
        QObject::connect(&window, &QProgressDialog::canceled, &loop, &QEventLoop::quit);
        window.show();
        loop.exec();
        return isDone || !window.wasCanceled();
    }
};

}  // namespace

bool askDatabase(UniverseWindows& universe, const QString& doing,
                 const std::function<void(const mavik::Universe&, mavik::Connection&)>& ask) {
    UniverseDocument& document = universe.Document();
    mavik::Connection connection(document.Universe().Definition().connectionText, document.Folder());
    Waiting waiting;
    std::exception_ptr failure;
    mavik::DatabaseCapabilities databaseCan = document.databaseCan;
    std::thread worker([&, snapshot = document.Universe().TakeSnapshot()] {
        try {
            mavik::Universe copy;
            copy.Restore(snapshot);
            ask(copy, connection);
            databaseCan = readCapabilities(connection, copy.Definition());
        } catch (...) {
            failure = std::current_exception();
        }
        waiting.isDone = true;
        QMetaObject::invokeMethod(&waiting.loop, &QEventLoop::quit, Qt::QueuedConnection);
    });
    waiting.For(patience);
    bool isWanted = waiting.InWindow(doing);
    while (!waiting.isDone) {
        connection.Cancel();
        waiting.For(askedToStop);
    }
    worker.join();
    document.databaseCan = databaseCan;
    if (failure && isWanted) std::rethrow_exception(failure);
    return isWanted;
}
