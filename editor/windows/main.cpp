/*
 * Starts the editor, or does one of the smaller tasks that the command line can ask for. main
 * sorts out the arguments and ends early if it only answers a question, draws pictures or hands a
 * file to a running editor. Otherwise editMacros builds the main window, recovers lost macros,
 * opens the files and runs the event loop.
 */
#include <QFileInfo>
#include <QScopedValueRollback>
#include <QSocketNotifier>
#include <cstdio>
#include <cstring>
#include <exception>
#include <optional>

#include "editor/windows/example_pictures.h"
#include "editor/windows/file_association.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/open_server.h"
#include "platform/private_folder.h"
#include "platform/program_answers.h"
#include "platform/terminal.h"
#include "windows/application.h"
#include "windows/engine_text.h"
#include "windows/pictures.h"
#include "windows/steady_application.h"

static const char* const usage =
    "usage: quillon [--document DOCUMENT] [FILE...]\n"
    "       quillon --open FILE\n"
    "       quillon --pictures FOLDER\n"
    "Writes, runs and debugs macros.\n"
    "  --document DOCUMENT   opens the document for macros, as reporter does for its scripts\n"
    "  --open FILE           opens the file in a running editor, else in a new one\n"
    "  --pictures FOLDER     draws the editor's windows without a display\n";

static int editMacros(SteadyApplication& application, const QStringList& files, const QString& document) {
    MainFrame frame;
    // The function refers to the frame, so it must be gone before the frame is. Being declared
    // later, this object puts back the former function first.
    const QScopedValueRollback<std::function<void()>> kept(application.keepWork,
                                                           [&frame] { frame.KeepRecoveryCopies(); });
    OpenServer server(frame);
    // Without the server the editor still works, so a failure is only reported.
    if (std::error_code error = server.Start())
        std::fprintf(stderr, "quillon: other programs can't open files here: %s\n", error.message().c_str());
    QSocketNotifier notifier(server.Descriptor(), QSocketNotifier::Read);
    QObject::connect(&notifier, &QSocketNotifier::activated, [&] { server.HandleWaiting(); });

    frame.show();
    waitUntilPlaced(frame);
    frame.RecoverMacros();  // before the files, so that none is opened twice
    for (const QString& file : files)
        if (auto chosen = frame.ChangeableFile(file))
            frame.Host().files.OpenFileCommand(toEngineName(QFileInfo(*chosen).absoluteFilePath()));
    // Counts recovered macros too: an empty one is added only if nothing was recovered or opened.
    if (frame.Editors().empty()) frame.Execute(Command::newMacro);
    frame.Execute(Command::console);
    // Comes after the console is opened, as that is where a failure is explained.
    if (!document.isEmpty()) frame.Host().UseDocument(document.toStdString());
    return QApplication::exec();
}

int main(int count, char** arguments) try {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    bool takesPictures = count == 3 && !std::strcmp(arguments[1], "--pictures");
    std::optional<platform::PrivateFolder> pictured;
    // Has to come before the check for a display and before the application is created, as
    // pictures are drawn without one. The folder stays until main returns.
    if (takesPictures) drawWithoutUser(pictured.emplace().Path());
    if (!hasDisplay("quillon")) return 1;
    platform::outliveTerminal();
    SteadyApplication application(count, arguments);
    QApplication::setApplicationName("quillon");
    QApplication::setDesktopFileName("quillon");
    if (takesPictures) return saveExamplePictures(arguments[2]) ? 0 : 1;
    // Taken from Qt, not from the raw arguments, as Qt has already removed the options that it
    // handles itself.
    QStringList files = QApplication::arguments().mid(1);
    if (files.size() == 2 && files.front() == "--open") {
        files.removeFirst();
        // If no running editor takes the file, it stays in the list and is opened here like any
        // other.
        if (openInRunningEditor(files.front())) return 0;
    }
    QString document;
    if (files.size() >= 2 && files.front() == "--document") {
        document = files[1];
        files.remove(0, 2);
    }
    // Reached only when this process becomes an editor, not when it draws pictures or hands over a
    // file.
    associateMacroFiles();

    return editMacros(application, files, document);
} catch (const std::exception& failure) {
    std::fprintf(stderr, "quillon: %s\n", failure.what());
    return 1;
}
