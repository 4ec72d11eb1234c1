#include "windows/steady_application.h"

#include <QEvent>
#include <QLabel>
#include <QMessageBox>
#include <QSocketNotifier>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "platform/end_request.h"
#include "windows/stray_wheel.h"

// By default, labels show HTML and load its images. Many texts come from strangers, such as the descriptions
// in a universe.
static void showAsWritten(QLabel& label) {
    if (label.textFormat() == Qt::AutoText) label.setTextFormat(Qt::PlainText);
}

SteadyApplication::SteadyApplication(int& count, char** arguments) : QApplication(count, arguments) {
    guardFromStrayWheel(*this);
    auto* endRequest = new QSocketNotifier(platform::awaitEndRequest(), QSocketNotifier::Read, this);
    connect(endRequest, &QSocketNotifier::activated, this, [this] {
        KeepWork();
        platform::endAsRequested();
    });
    // Qt calls exit() when it loses the connection to the display.
    std::atexit([] {
        if (auto* running = dynamic_cast<SteadyApplication*>(instance())) running->KeepWork();
    });
}

void SteadyApplication::KeepWork() const {
    if (keepWork) keepWork();
}

bool SteadyApplication::notify(QObject* receiver, QEvent* event) {
    // Polish comes before the first layout.
    if (auto* label = event->type() == QEvent::Polish ? qobject_cast<QLabel*>(receiver) : nullptr)
        showAsWritten(*label);
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception& fault) {
        Report(QString::fromUtf8(fault.what()));
    } catch (...) {
        Report("unknown");
    }
    return true;
}

void SteadyApplication::Report(const QString& fault) {
    std::fprintf(stderr, "%s: fault: %s\n", qUtf8Printable(applicationName()), qUtf8Printable(fault));
    if (fault == reported) return;
    reported = fault;
    KeepWork();
    if (onFault) onFault(fault);
    QMessageBox::warning(activeWindow(), applicationName(),
                         "This could not be done, as the program has a fault: " + fault +
                             "\nSave your work, best under another name, and start the program again.");
}
