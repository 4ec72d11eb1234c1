#include "designeragent/windows/designer_questions.h"

#include <QFileDialog>
#include <QInputDialog>
#include <QMessageBox>
#include <QPushButton>

static const QString fileKinds = "Universes (*.universe);;All Files (*)";

void DesignerQuestions::ShowMessage(const QString& text) {
    QMessageBox::warning(&window, "Plinth", text);
}

bool DesignerQuestions::Confirm(const QString& question, const QString& action) {
    QMessageBox box(QMessageBox::Question, "Plinth", question, QMessageBox::Cancel, &window);
    QPushButton* confirmed = box.addButton(action, QMessageBox::AcceptRole);
    box.setDefaultButton(confirmed);
    box.exec();
    return box.clickedButton() == confirmed;
}

SaveAnswer DesignerQuestions::AskToSave(const QString& universe) {
    QString question =
        QString("The universe %1 has been changed. Save it before it is closed?").arg(universe);
    auto answers = QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel;
    switch (QMessageBox::question(&window, "Plinth", question, answers, QMessageBox::Save)) {
        case QMessageBox::Save: return SaveAnswer::save;
        case QMessageBox::Discard: return SaveAnswer::discard;
        default: return SaveAnswer::cancel;
    }
}

RecoveryAnswer DesignerQuestions::AskToRecover(const QString& universe) {
    QString question =
        QString("Plinth ended before changes of the universe %1 were saved. Recover them?").arg(universe);
    QMessageBox box(QMessageBox::Question, "Plinth", question, QMessageBox::NoButton, &window);
    QPushButton* recover = box.addButton("&Recover", QMessageBox::AcceptRole);
    QPushButton* discard = box.addButton("&Discard", QMessageBox::DestructiveRole);
    box.addButton("Ask &Later", QMessageBox::RejectRole);
    box.exec();
    return box.clickedButton() == recover   ? RecoveryAnswer::recover
           : box.clickedButton() == discard ? RecoveryAnswer::discard
                                            : RecoveryAnswer::later;
}

std::optional<QString> DesignerQuestions::AskForPassword(const QString& question) {
    bool isGiven = false;
    QString typed = QInputDialog::getText(&window, "Plinth", question, QLineEdit::Password, "", &isGiven);
    return isGiven ? std::optional(typed) : std::nullopt;
}

std::optional<QString> DesignerQuestions::ChooseFolder(const QString& folder) {
    QString chosen = QFileDialog::getExistingDirectory(&window, "Folder of Universes", folder);
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}

QStringList DesignerQuestions::ChooseUniversesToOpen(const QString& folder) {
    return QFileDialog::getOpenFileNames(&window, "Open Universes", folder, fileKinds);
}

std::optional<QString> DesignerQuestions::ChooseFileToSave(const QString& proposed) {
    QString chosen = QFileDialog::getSaveFileName(&window, "Save Universe As", proposed, fileKinds);
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}
