// Draws the dialogs that macros show, without a display: dialog_pictures FOLDER MACRO...
// Each dialog is drawn when it appears and then ended with its default button.

#include <QApplication>
#include <QPushButton>
#include <QTimer>
#include <filesystem>
#include <iostream>
#include <sstream>

#include "macro_host.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/pictures.h"

namespace fs = std::filesystem;

namespace {

// Watches the events of the whole application for a MacroDialog being shown, saves its picture and
// then ends it, so that the macro behind it can go on. It has to exist before the macro runs.
class PictureTaker : public QObject {
public:
    PictureTaker(const QString& folder, const QString& macro) : folder(folder), macro(macro) {
        qApp->installEventFilter(this);
    }

    int Count() const { return count; }
    const std::string& Problem() const { return problem; }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        auto* dialog = qobject_cast<MacroDialog*>(receiver);
        // The timer of 0 lets the dialog finish showing before it is drawn. As the timer belongs
        // to the dialog, nothing is called if that is gone by then.
        if (dialog && event->type() == QEvent::Show)
            QTimer::singleShot(0, dialog, [this, dialog] { Take(*dialog); });
        return false;
    }

    void Take(MacroDialog& dialog) {
        // The number goes on through one macro: the second dialog of "sums" is saved as "sums-2".
        const QString name = macro + '-' + QString::number(++count);
        if (!savePictures(dialog, folder, name))
            problem = "can't write " + (folder + '/' + name).toStdString();
        End(dialog);
    }

    // Cancel ends a dialog whose function has kept it open.
    void End(MacroDialog& dialog, int attempts = 0) {
        constexpr int mostAttempts = 20;
        constexpr int pause = 50;
        // Attempt 0 presses the default button and 1 to 19 cancel. With pauses of 50 ms that is
        // about a second in front before the whole program is given up.
        if (attempts == mostAttempts) {
            std::cerr << macro.toStdString() << ": \"" << dialog.windowTitle().toStdString()
                      << "\" ends neither with its default button nor with Cancel\n";
            std::exit(static_cast<int>(Outcome::Failed));
        }
        // A dialog may have opened another one, which has to end first. Until then this one waits
        // without using up attempts.
        const bool isInFront = MacroDialog::Opened().back() == &dialog;
        if (isInFront && attempts == 0) PressDefault(dialog);
        if (isInFront && attempts > 0) dialog.reject();
        const int next = isInFront ? attempts + 1 : attempts;
        // The timer goes with the dialog, and that is what ends the attempts.
        QTimer::singleShot(pause, &dialog, [this, &dialog, next] { End(dialog, next); });
    }

    static void PressDefault(const MacroDialog& dialog) {
        // Without a default button nothing is pressed, and the next attempt cancels.
        for (QPushButton* button : dialog.findChildren<QPushButton*>()) {
            if (button->isDefault()) return button->click();
        }
    }

    const QString folder;
    const QString macro;
    int count = 0;
    std::string problem;
};

Outcome takePictures(const QString& folder, const fs::path& source) {
    std::istringstream noInput;
    std::ostringstream output;
    MacroHost host(noInput, output, std::cerr, ORX_DESKTOP_WINDOW);
    const PictureTaker taker(folder, QString::fromStdString(source.stem()));
    // The compiled module lies beside the pictures for the time of the run: "a/sums.bas" with the
    // folder "out" gives "out/sums.orb".
    const fs::path module = fs::path(folder.toStdString()) / source.filename().replace_extension(".orb");
    Outcome outcome = host.Compile(source, module);
    if (outcome == Outcome::Ended) outcome = host.RunMain(module);
    fs::remove(module);
    // A picture that couldn't be written makes the macro count as failed, however it ended itself.
    if (!taker.Problem().empty()) {
        std::cerr << taker.Problem() << '\n';
        return Outcome::Failed;
    }
    std::cout << source.native() << ": " << taker.Count() << " dialogs\n";
    return outcome;
}

}  // namespace

int main(int count, char** arguments) {
    // Stands before the QApplication, which chooses its platform while it is made.
    drawWithoutDisplay();
    const QApplication application(count, arguments);
    // Qt has taken its own options out of this list. What stays is the program, the folder and at
    // least one macro, hence 3.
    const QStringList given = QApplication::arguments();
    if (given.size() < 3) {
        std::cerr << "usage: dialog_pictures FOLDER MACRO...\n";
        return static_cast<int>(Outcome::Failed);
    }
    // A macro that fails doesn't keep the next ones from being drawn. The greatest outcome becomes
    // the exit status.
    Outcome worst = Outcome::Ended;
    for (const QString& macro : given.mid(2))
        worst = std::max(worst, takePictures(given[1], macro.toStdString()));
    return static_cast<int>(worst);
}
