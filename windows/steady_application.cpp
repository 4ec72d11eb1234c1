#include "windows/steady_application.h"

#include <QLabel>
#include <QMessageBox>
#include <cstdio>
#include <exception>

// Qt takes some texts for web pages, and opens the pictures that they name. Most of what is shown comes from
// others, such as the names and descriptions of a universe.
static void showAsWritten(QObject* receiver) {
    auto* label = qobject_cast<QLabel*>(receiver);
    if (label && label->textFormat() == Qt::AutoText) label->setTextFormat(Qt::PlainText);
}

bool SteadyApplication::notify(QObject* receiver, QEvent* event) {
    if (event->type() == QEvent::Polish) showAsWritten(receiver);  // before a text is first laid out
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
    if (keepWork) keepWork();
    QMessageBox::warning(activeWindow(), applicationName(),
                         "This could not be done, as the program has a fault: " + fault +
                             "\nSave your work, best under another name, and start the program again.");
}
