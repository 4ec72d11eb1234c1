/*
 * Drives a real main window through two example macros and saves pictures of it on the way. Save
 * fixes the order: editing, paused at a breakpoint, compile errors, then the separate dialogs.
 * Each step builds on the state that the one before left in the frame. A failed write clears
 * isSaved, and the remaining pictures are still attempted.
 */
#include "editor/windows/example_pictures.h"

#include <QDir>
#include <QEventLoop>
#include <QFile>
#include <QTemporaryDir>
#include <QTimer>

#include "editor/windows/change_value_dialog.h"
#include "editor/windows/main_frame.h"
#include "windows/pictures.h"

static const char* const example = R"(' Adds up what each region sold.

Function Total(amounts() As Currency) As Currency
    Dim i As Integer, sum As Currency
    For i = LBound(amounts) To UBound(amounts)
        sum = sum + amounts(i)
    Next
    Total = sum
End Function

Sub Main
    Dim sold(1 To 3) As Currency, region As String
    region = "North"
    sold(1) = 250.5
    sold(2) = 1200
    Print region; " begins"
    Print region; Total(sold)
End Sub
)";

// Cannot compile: one line has a doubled equals sign, and the For has no upper bound.
static const char* const wrongExample = R"(Sub Main
    Dim total As Currency
    total = = 5
    Print total
    For i = 1 To
    Next
End Sub
)";

namespace {

class ExamplePictures {
public:
    explicit ExamplePictures(const QString& picturesFolder)
        : folder(QDir(picturesFolder).absolutePath()) {  // macros run in a folder of their own
        frame.resize(1000, 720);
        frame.show();
        frame.Execute(Command::console);
        frame.Execute(Command::variables);
    }

    bool Save() {
        Open("region.orx", example);
        frame.Activate(*frame.Editors().front());
        Save(frame, "editing");
        SavePaused();
        frame.Execute(Command::console);
        frame.Execute(Command::console);
        Open("wrong.orx", wrongExample);
        frame.Execute(Command::compile);
        SaveSettled(frame, "errors");
        SaveDialogs();
        return isSaved;
    }

private:
    void Open(const QString& name, const char* text) {
        QFile file(macros.filePath(name));
        isSaved &= file.open(QFile::WriteOnly) && file.write(text) > 0;
        // Writes out buffered text before OpenFile reads the file.
        file.close();
        frame.OpenFile(file.fileName());
    }

    void Save(QWidget& window, const QString& name) {
        // savePictures stands first, so an earlier failure does not skip it.
        isSaved = savePictures(window, folder, name) && isSaved;
    }

    // Waits until the console shows its text.
    void SaveSettled(QWidget& window, const QString& name) {
        // The local event loop lets the console's 50 millisecond timer fire within these 100.
        QEventLoop moment;
        QTimer::singleShot(100, &moment, &QEventLoop::quit);
        moment.exec();
        Save(window, name);
    }

    void SavePaused() {
        constexpr int lineInLoop = 6;
        frame.Host().GetActiveDocument()->SetCaretLine(lineInLoop);
        frame.Execute(Command::toggleBreakpoint);
        // The timer is local, so the picture depends on events being processed before Execute(run)
        // returns.
        QTimer timer;
        QObject::connect(&timer, &QTimer::timeout, &frame, [&] {
            if (frame.Host().GetRunState() != RunState::paused) return;
            // Must come before SaveSettled, whose event loop would deliver further ticks and enter
            // this function again.
            timer.stop();
            SaveSettled(frame, "paused");
            frame.Execute(Command::stop);
        });
        timer.start(10);
        frame.Execute(Command::run);
    }

    void SaveDialogs() {
        SearchState search{"total", false};
        for (bool replaces : {false, true}) {
            MacroFindDialog dialog(nullptr, search, replaces, [] { return nullptr; });
            Save(dialog, replaces ? "replace" : "find");
        }
        ChangeValueDialog value(nullptr, "region", "North");
        Save(value, "change-value");
        HelpWindow help(macroHelp());
        help.ShowPage("left");
        Save(help, "help");
    }

    QString folder;
    // Declared before frame, so it is destroyed after it: the files stay in place as long as the
    // window exists.
    QTemporaryDir macros;
    MainFrame frame;
    bool isSaved = true;
};

}  // namespace

bool saveExamplePictures(const QString& folder) {
    return ExamplePictures(folder).Save();
}
