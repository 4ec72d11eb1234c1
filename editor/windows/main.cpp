#include <QApplication>
#include <cstdio>
#include <exception>

#include "editor/windows/main_frame.h"

int main(int count, char** arguments) try {
    QApplication application(count, arguments);
    QApplication::setApplicationName("quillon");
    CMainFrame frame;
    frame.show();
    QStringList files = QApplication::arguments().mid(1);
    for (const QString& file : files) frame.OpenFile(file);
    if (files.isEmpty()) frame.Execute(Command::newMacro);
    frame.Execute(Command::console);
    return QApplication::exec();
} catch (const std::exception& failure) {
    std::fprintf(stderr, "quillon: %s\n", failure.what());
    return 1;
}
