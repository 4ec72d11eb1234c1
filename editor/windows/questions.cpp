#include "editor/windows/questions.h"

#include <QApplication>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>

#include "windows/answer_keys.h"
#include "windows/files_to_open.h"

static const QString fileKinds = "Macro Files (*.orx);;Text Files (*.txt);;All Files (*)";

static std::optional<QString> chosenName(const QString& name) {
    return name.isEmpty() ? std::nullopt : std::optional(name);
}

std::optional<QString> Questions::ChooseFileToOpen() {
    return chosenName(
        chooseFilesToOpen(QFileDialog::ExistingFile, &window, "Open", QString(), fileKinds, "orx").value(0));
}

std::optional<QString> Questions::ChooseFileToSave(const QString& proposed) {
    return chosenName(QFileDialog::getSaveFileName(&window, "Save As", proposed, fileKinds));
}

SaveAnswer Questions::AskToSave(const QString& path) {
    QString question = QString("File %1 has been changed. Save file before closing?").arg(path);
    QMessageBox box(QMessageBox::Question, window.windowTitle(), question,
                    QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, &window);
    box.setDefaultButton(QMessageBox::Save);
    addAnswerKeys(box);
    switch (box.exec()) {
        case QMessageBox::Save: return SaveAnswer::save;
        case QMessageBox::Discard: return SaveAnswer::discard;
        default: return SaveAnswer::cancel;
    }
}

RecoveryAnswer Questions::AskToRecover(const QString& path, const QString& state) {
    return askToRecover(&window, "Quillon", "the macro " + path, state);
}

bool Questions::Confirm(const QString& question, const QString& action) {
    QMessageBox box(QMessageBox::Question, window.windowTitle(), question, QMessageBox::Cancel, &window);
    QPushButton* confirmed = box.addButton(action, QMessageBox::AcceptRole);
    box.setDefaultButton(confirmed);
    box.exec();
    return box.clickedButton() == confirmed;
}

void Questions::ShowMessage(const QString& text) {
    const QPointer<QWidget> active = QApplication::activeWindow();
    QMessageBox::warning(&window, window.windowTitle(), text);
    // What is typed next belongs to the dialog that led here, not to the macro.
    if (active) active->activateWindow();
}
