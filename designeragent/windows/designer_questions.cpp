/*
 * Puts the designer's questions to the user and turns what the dialogs return into plain answers:
 * a bool, an enum value, a text or path, or nothing when the user cancels. Every dialog gets its
 * parent from DialogParent. ConfirmDeletion isn't virtual but asks through Confirm, so an override
 * of Confirm answers for deletions too. The two questions with three answers share askAboutChanges
 * and differ in the button that keeps the changes.
 */
#include "designeragent/windows/designer_questions.h"

#include <QApplication>
#include <QInputDialog>
#include <QLabel>
#include <algorithm>

#include "designeragent/windows/tables/alias_dialog.h"
#include "reporting/universe/element_use.h"
#include "windows/files_to_open.h"
#include "windows/question_box.h"

static const QString fileKinds = "Universes (*.universe);;All Files (*)";

QWidget* DesignerQuestions::DialogParent() const {
    // Null while no window of the program is active, for example when the user has switched to
    // another program.
    QWidget* active = QApplication::activeWindow();
    return active ? active : &window;
}

void DesignerQuestions::ShowMessage(const QString& text) {
    QMessageBox::warning(DialogParent(), "Plinth", text);
}

void DesignerQuestions::ShowResult(const QString& text) {
    QMessageBox::information(DialogParent(), "Plinth", text);
}

bool DesignerQuestions::Confirm(const QString& question, const QString& action) {
    return confirm(DialogParent(), "Plinth", question, action);
}

bool DesignerQuestions::ConfirmLoss(const QString& question, const QString& action) {
    return confirmLoss(DialogParent(), "Plinth", question, action);
}

// Visits the lists of all kinds, because each has a type of its own, and reads the name from the
// one whose kind matches.
static std::string nameOf(const reporting::Universe& universe, reporting::ElementReference element) {
    std::string name;
    universe.VisitLists([&](reporting::ElementKind kind, const auto& list) {
        if (kind != element.kind) return;
        // The result of Find is used unchecked, so the element must still be in the universe: ask
        // before the deletion, not after it.
        const auto& values = **list.Find(element.id);
        // Decided at compile time for each list: elements without a member called name are told by
        // their text instead.
        if constexpr (requires { values.name; })
            name = values.name;
        else
            name = values.text;
    });
    return name;
}

bool DesignerQuestions::ConfirmDeletion(const reporting::Universe& universe,
                                        const reporting::Selection& deleted, const std::string& action) {
    const reporting::Selection used = reporting::usedElements(universe);
    // One used element is enough to ask, and the first one found gives the question its name and
    // reason. With three elements selected of which only Sales, an object, is used, the text is
    // "Sales is in use. Delete everything that is selected?".
    const auto first = std::ranges::find_if(
        deleted, [&](reporting::ElementReference element) { return used.contains(element); });
    // Nothing in the selection is used, so the deletion goes ahead without a question.
    if (first == deleted.end()) return true;
    const bool isClass = first->kind == reporting::ElementKind::classKind;
    // The action is put before this text and also labels the button, so it has to be a verb that
    // fits both, such as "Delete".
    const std::string what = deleted.size() == 1 ? " it?" : " everything that is selected?";
    const std::string reason = isClass ? " isn't empty. " : " is in use. ";
    return Confirm(QString::fromStdString(nameOf(universe, *first) + reason + action + what),
                   QString::fromStdString(action));
}

SaveAnswer DesignerQuestions::AskToSave(const QString& universe) {
    QString question =
        QString("The universe %1 has been changed. Save it before it is closed?").arg(universe);
    switch (askAboutChanges(DialogParent(), "Plinth", question, QMessageBox::Save)) {
        case QMessageBox::Save: return SaveAnswer::save;
        case QMessageBox::Discard: return SaveAnswer::discard;
        // Whatever isn't a clear yes or no counts as cancel, so that changes are never dropped by
        // accident.
        default: return SaveAnswer::cancel;
    }
}

ApplyAnswer DesignerQuestions::AskToApply(const QString& element) {
    QString question = QString("The changes of %1 aren't applied yet. Apply them now?").arg(element);
    switch (askAboutChanges(DialogParent(), "Plinth", question, QMessageBox::Apply)) {
        case QMessageBox::Apply: return ApplyAnswer::apply;
        case QMessageBox::Discard: return ApplyAnswer::discard;
        default: return ApplyAnswer::cancel;
    }
}

AliasAnswer DesignerQuestions::AskForAlias(const UniverseDocument& document, const QString& table,
                                           bool moreTablesFollow) {
    AliasDialog dialog(DialogParent(), document, table, moreTablesFollow);
    // The result of exec isn't needed: the dialog keeps its answer in a member, which is read
    // before the dialog goes out of scope.
    dialog.exec();
    return dialog.answer;
}

// Shows the question as plain text: it may contain names from a file, which aren't HTML.
static std::optional<QString> askForText(QWidget* parent, const QString& question, QLineEdit::EchoMode mode,
                                         const QString& present = "") {
    QInputDialog dialog(parent);
    dialog.setWindowTitle("Plinth");
    dialog.setLabelText(question);
    for (QLabel* label : dialog.findChildren<QLabel*>()) label->setTextFormat(Qt::PlainText);
    dialog.setTextEchoMode(mode);
    dialog.setTextValue(present);
    // An empty text that was accepted is still an answer. Only a cancelled dialog gives nothing,
    // so callers have to tell the two apart.
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.textValue()) : std::nullopt;
}

std::optional<QString> DesignerQuestions::AskForName(const QString& question, const QString& present) {
    return askForText(DialogParent(), question, QLineEdit::Normal, present);
}

std::optional<QString> DesignerQuestions::AskForPassword(const QString& question) {
    return askForText(DialogParent(), question, QLineEdit::Password);
}

std::optional<QString> DesignerQuestions::ChooseFolder(const QString& folder) {
    QString chosen =
        QFileDialog::getExistingDirectory(DialogParent(), "Folder of Universes", existingFolder(folder));
    // Qt returns an empty string when the user cancels.
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}

QStringList DesignerQuestions::ChooseUniverses(const QString& title, const QString& folder) {
    return chooseFilesToOpen(QFileDialog::ExistingFiles, DialogParent(), title, folder, fileKinds,
                             "universe");
}

std::optional<QString> DesignerQuestions::ChooseFileToSave(const QString& proposed,
                                                           const CompleteName& complete) {
    return chooseFileToSave(DialogParent(), "Save Universe As", proposed, fileKinds, complete);
}
