/*
 * Asks the user for files and decisions through dialogs of the main window and turns the results
 * into the editor's own types. The methods are independent of each other and keep no state between
 * calls; a cancelled file dialog becomes an empty optional.
 */
#include "editor/windows/questions.h"

#include <QApplication>
#include <QMessageBox>

#include "windows/files_to_open.h"
#include "windows/question_box.h"

static const QString title = "Quillon";
static const QString fileKinds = "Macro Files (*.orx *.spt);;Text Files (*.txt);;All Files (*)";

std::optional<QString> Questions::ChooseFileToOpen() {
    // The mode ExistingFile limits the list to one file, so its front is the whole choice.
    const QStringList chosen =
        chooseFilesToOpen(QFileDialog::ExistingFile, &window, "Open", "", fileKinds, "orx");
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen.front());
}

std::optional<QString> Questions::ChooseFileToSave(const QString& proposed, const CompleteName& complete) {
    return chooseFileToSave(&window, "Save As", proposed, fileKinds, complete);
}

SaveAnswer Questions::AskToSave(const QString& path) {
    const QString question = QString("File %1 has been changed. Save file before closing?").arg(path);
    // Whatever isn't Save or Discard counts as cancel, so that an unexpected result neither loses
    // changes nor writes the file.
    switch (askAboutChanges(&window, title, question, QMessageBox::Save)) {
        case QMessageBox::Save: return SaveAnswer::save;
        case QMessageBox::Discard: return SaveAnswer::discard;
        default: return SaveAnswer::cancel;
    }
}

bool Questions::Confirm(const QString& question, const QString& action) {
    return confirm(&window, title, question, action);
}

bool Questions::ConfirmLoss(const QString& question, const QString& action) {
    return confirmLoss(&window, title, question, action);
}

void Questions::ShowMessage(const QString& text) {
    // The active dialog is the parent, so that it gets the focus back.
    QWidget* dialog = qobject_cast<QDialog*>(QApplication::activeWindow());
    // With no active window, or one that isn't a dialog, the cast gives null and the main window
    // becomes the parent.
    QMessageBox::warning(dialog ? dialog : &window, title, text);
}
