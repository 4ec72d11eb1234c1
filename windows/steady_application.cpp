#include "windows/steady_application.h"

#include <QMessageBox>
#include <cstdio>
#include <exception>

bool SteadyApplication::notify(QObject* receiver, QEvent* event) {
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
