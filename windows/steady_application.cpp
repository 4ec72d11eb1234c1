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

// Qt takes some texts for web pages, and opens the pictures that they name. Most of what is shown comes from
// others, such as the names and descriptions of a universe.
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
    // Qt leaves the program by exit() when the display goes.
    std::atexit([] {
        if (auto* running = dynamic_cast<SteadyApplication*>(instance())) running->KeepWork();
    });
}

void SteadyApplication::KeepWork() const {
    if (keepWork) keepWork();
}

bool SteadyApplication::notify(QObject* receiver, QEvent* event) {
    // Before the text is first laid out.
    if (auto* label = event->type() == QEvent::Polish ? qobject_cast<QLabel*>(receiver) : nullptr)
        showAsWritten(*label);
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception& fault) {
        Tell(QString::fromUtf8(fault.what()));
    } catch (...) {
        Tell("unknown");
    }
    return true;
}

void SteadyApplication::Tell(const QString& fault) {
    std::fprintf(stderr, "%s: fault: %s\n", qUtf8Printable(applicationName()), qUtf8Printable(fault));
    if (fault == told) return;
    told = fault;
    KeepWork();
    if (onFault) onFault(fault);
    QMessageBox::warning(activeWindow(), applicationName(),
                         "This could not be done, as the program has a fault: " + fault +
                             "\nSave your work, best under another name, and start the program again.");
}
