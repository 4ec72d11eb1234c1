#include <QApplication>
#include <cstdio>
#include <exception>

#include "designer/main_frame.h"

int main(int count, char** arguments) try {
    QApplication application(count, arguments);
    QApplication::setApplicationName("plinth");
    CMDIDesignFrameWnd frame;
    frame.show();
    for (const QString& file : QApplication::arguments().mid(1)) frame.OpenUniverse(file);
    return QApplication::exec();
} catch (const std::exception& failure) {
    std::fprintf(stderr, "plinth: %s\n", failure.what());
    return 1;
}
