#include <QApplication>
#include <QSocketNotifier>
#include <cstdio>
#include <cstring>
#include <exception>

#include "editor/windows/example_pictures.h"
#include "editor/windows/file_association.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/open_server.h"
#include "windows/engine_text.h"
#include "windows/pictures.h"

// quillon [FILE...]           opens the files in a new editor
// quillon --open FILE         opens it in a running editor, else in a new one
// quillon --pictures FOLDER   draws its windows
int main(int count, char** arguments) try {
    bool takesPictures = count == 3 && !std::strcmp(arguments[1], "--pictures");
    if (takesPictures) drawWithoutDisplay();
    QApplication application(count, arguments);
    QApplication::setApplicationName("quillon");
    if (takesPictures) return saveExamplePictures(arguments[2]) ? 0 : 1;
    QStringList files = QApplication::arguments().mid(1);
    if (files.size() == 2 && files.front() == "--open") {
        files.removeFirst();
        if (openInRunningEditor(files.front())) return 0;
    }
    associateMacroFiles();

    CMainFrame frame;
    COpenServer server(frame);
    if (std::error_code error = server.start())
        std::fprintf(stderr, "quillon: other programs can't open files here: %s\n", error.message().c_str());
    QSocketNotifier notifier(server.descriptor(), QSocketNotifier::Read);
    QObject::connect(&notifier, &QSocketNotifier::activated, [&] { server.handleWaiting(); });

    frame.show();
    for (const QString& file : files) frame.Host().files.FindOrOpenSource(toEngineText(file));
    if (files.isEmpty()) frame.Execute(Command::newMacro);
    frame.Execute(Command::console);
    return QApplication::exec();
} catch (const std::exception& failure) {
    std::fprintf(stderr, "quillon: %s\n", failure.what());
    return 1;
}
