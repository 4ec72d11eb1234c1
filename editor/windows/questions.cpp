#include "editor/windows/questions.h"

#include <QApplication>
#include <QMessageBox>

#include "editor/windows/macro_recovery.h"
#include "windows/files_to_open.h"
#include "windows/question_box.h"

static const QString title = "Quillon";
static const QString fileKinds = "Macro Files (*.orx *.spt);;Text Files (*.txt);;All Files (*)";

std::optional<QString> Questions::ChooseFileToOpen(const QString& folder) {
    const bool isFormer = folder == folderOfFormerMacros();
    const QString kinds = isFormer ? "All Files (*)" : fileKinds;  // of any ending
    const QStringList chosen =
        chooseFilesToOpen(QFileDialog::ExistingFile, &window, isFormer ? "Open Former Version" : "Open",
                          folder, kinds, "orx", isFormer);
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen.front());
}

std::optional<QString> Questions::ChooseFileToSave(const QString& proposed, const CompleteName& complete) {
    return chooseFileToSave(&window, "Save As", proposed, fileKinds, complete);
}

QString shownLines(const QString& heading, const QString& lines) {
    return lines.isEmpty() ? "" : heading + "\n\n" + beginningOf(lines);
}

SaveAnswer Questions::AskToSave(const QString& path, const QString& lost) {
    QString question = QString("File %1 has been changed. Save file before closing?").arg(path);
    switch (askAboutChanges(&window, title, question, QMessageBox::Save,
                            shownLines("These lines would go:", lost))) {
        case QMessageBox::Save: return SaveAnswer::save;
        case QMessageBox::Discard: return SaveAnswer::discard;
        default: return SaveAnswer::cancel;
    }
}

RecoveryAnswer Questions::AskToRecover(const QString& path, const QString& dialog, const QString& state) {
    const QString named = "dialog \"" + dialog + '"';
    const QString lost = dialog.isEmpty() ? "the macro " + path
                         : dialog == path ? "the " + named + ", which no macro has,"
                                          : "the macro " + path + " with its " + named;
    return askToRecover(&window, title, lost, state);
}

bool Questions::Confirm(const QString& question, const QString& action) {
    return confirm(&window, title, question, action);
}

bool Questions::ConfirmLoss(const QString& question, const QString& action, const QString& shown) {
    return confirmLoss(&window, title, question, action, shown);
}

bool Questions::ConfirmKeeping(const QString& question) {
    return confirmKeeping(&window, title, question);
}

void Questions::ShowMessage(const QString& text) {
    // The keyboard goes back to its parent: the dialog that led here, or the next Return would change the
    // macro.
    QWidget* dialog = qobject_cast<QDialog*>(QApplication::activeWindow());
    QMessageBox::warning(dialog ? dialog : &window, title, text);
}
