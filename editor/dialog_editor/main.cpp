/*
 * Runs the dialog editor either as a window that takes requests from macro editors, or once to
 * save pictures of an example dialog. main chooses by the arguments and creates the one
 * application object before either way creates its window, as Qt demands. The exit code is 1 if
 * there is no display, if the server can't start or if the pictures can't be saved.
 */
#include <QSocketNotifier>
#include <cstdio>

#include "editor/dialog_editor/contents_server.h"
#include "editor/dialog_editor/dialog_window.h"
#include "platform/program_answers.h"
#include "platform/terminal.h"
#include "windows/application.h"
#include "windows/pictures.h"
#include "windows/steady_application.h"

static const char* const exampleDialog =
    "Begin Dialog Order 220, 120, \"Order\"\r\n"
    "    Text 8, 10, 44, 8, \"&Customer:\"\r\n"
    "    TextBox 56, 8, 156, 12, .customer\r\n"
    "    Text 8, 28, 44, 8, \"&Region:\"\r\n"
    "    DropListBox 56, 26, 156, 60, regions, .region\r\n"
    "    GroupBox 8, 44, 120, 44, \"Delivery\"\r\n"
    "    OptionGroup .delivery\r\n"
    "    OptionButton 16, 56, 100, 10, \"&Today\"\r\n"
    "    OptionButton 16, 70, 100, 10, \"To&morrow\"\r\n"
    "    CheckBox 136, 56, 76, 10, \"&Gift\", .gift\r\n"
    "    OKButton 124, 98, 42, 14\r\n"
    "    CancelButton 170, 98, 42, 14\r\n"
    "End Dialog\r\n";

static const char* const usage =
    "usage: orxidlg\n"
    "       orxidlg --pictures FOLDER\n"
    "Edits dialogs of macros. The macro editor starts it.\n"
    "  --pictures FOLDER   draws its window without a display\n";

static int editDialogs() {
    DialogWindow window;
    ContentsServer server(window);
    if (std::error_code error = server.Start()) {
        std::fprintf(stderr, "orxidlg: can't be reached by macro editors: %s\n", error.message().c_str());
        return 1;
    }
    // Declared after the server, so it is destroyed first and doesn't watch a descriptor whose
    // server is gone. The event loop calls HandleWaiting when the descriptor becomes readable.
    QSocketNotifier notifier(server.Descriptor(), QSocketNotifier::Read);
    QObject::connect(&notifier, &QSocketNotifier::activated, [&] { server.HandleWaiting(); });
    window.show();
    return QApplication::exec();
}

static int drawPictures(const char* folder) {
    DialogWindow window;
    window.Open({.text = exampleDialog});
    window.show();
    return savePictures(window, folder, "dialog-editor") ? 0 : 1;
}

int main(int count, char** arguments) {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    bool takesPictures = count == 3 && std::string_view(arguments[1]) == "--pictures";
    // Has to come before the display check and before the application, since Qt chooses its
    // platform when the application object is created.
    if (takesPictures) drawWithoutDisplay();
    // QApplication would abort the process without a display; this ends it with exit code 1
    // instead.
    if (!hasDisplay("orxidlg")) return 1;
    platform::outliveTerminal();
    SteadyApplication application(count, arguments);
    QApplication::setApplicationName("orxidlg");
    if (takesPictures) return drawPictures(arguments[2]);
    return editDialogs();
}
