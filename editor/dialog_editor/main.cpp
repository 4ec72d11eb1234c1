#include <QFile>
#include <QFileInfo>
#include <QScopedValueRollback>
#include <QSocketNotifier>
#include <cstdio>

#include "editor/dialog_editor/contents_server.h"
#include "editor/dialog_editor/dialog_recovery.h"
#include "editor/dialog_editor/dialog_window.h"
#include "editor/documents/dialog_blocks.h"
#include "platform/file_replacement.h"
#include "platform/program_answers.h"
#include "platform/terminal.h"
#include "windows/application.h"
#include "windows/copied_content.h"
#include "windows/engine_text.h"
#include "windows/pictures.h"
#include "windows/recovery_files.h"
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
    "       orxidlg --keep-copied\n"
    "Edits dialogs of macros. The macro editor starts it.\n"
    "  --pictures FOLDER   draws its window without a display\n"
    "  --keep-copied       keeps what is on the clipboard for a program that ends\n";

// The macro editor lists it among macros.
static void keepDiscarded(const std::string& text, const std::string& macroName) {
    if (text.empty()) return;
    QString name = "Dialog " + fromEngineText(nameOfDialog(text));
    if (!macroName.empty()) name += " of " + QFileInfo(QString::fromStdString(macroName)).completeBaseName();
    const QString place = RecoveryFolder("quillon", "macro").PlaceOfDiscarded(name + ".orx");
    if (platform::replaceFile(place.toStdString(), text)) QFile::remove(place);  // there is no room for it
}

static int editDialogs(SteadyApplication& application) {
    DialogRecovery recovery;
    DialogWindow window;
    window.keepFormer = [&window](const std::string& text) { keepDiscarded(text, window.MacroName()); };
    window.keepCopy = [&recovery](const std::string& text, const std::string& former) {
        return recovery.Keep(text, former);
    };
    // The macro editor finds the copy at its next start.
    const QScopedValueRollback<std::function<void()>> kept(application.keepWork,
                                                           [&] { window.KeepFormerTexts(); });
    ContentsServer server(window);
    if (std::error_code error = server.Start()) {
        std::fprintf(stderr, "orxidlg: can't be reached by macro editors: %s\n", error.message().c_str());
        return 1;
    }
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
    if (takesPictures) drawWithoutDisplay();
    const bool keepsCopied = count == 2 && std::string_view(arguments[1]) == "--keep-copied";
    if (keepsCopied) platform::leaveStarter();
    if (!hasDisplay("orxidlg")) return 1;
    platform::outliveTerminal();
    SteadyApplication application(count, arguments);
    QApplication::setApplicationName("orxidlg");
    if (takesPictures) return drawPictures(arguments[2]);
    if (keepsCopied) return takeCopiedOver();
    const int failure = editDialogs(application);
    if (!failure) handOverCopied();
    return failure;
}
