/*
 * Edits a copy of a context and stores it in the universe only on OK. Typing and selecting write
 * straight into the copy, while JoinsChanged goes the other way and rebuilds the list from it.
 * Both ways end in ShowJoins, which passes the joins to the preview and updates the OK button. The
 * flag isLoading keeps the two directions apart.
 */
#include "designeragent/windows/loops/context_dialog.h"

#include <QMainWindow>
#include <QPushButton>

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/universe_windows.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/names.h"

using namespace reporting;

// The given joins are copied from the edit member, which works because the header declares that
// one first.
ContextDialog::ContextDialog(UniverseWindows& ofUniverse, const ContextEdit& opened)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn NewContext"),
      universe(ofUniverse),
      edit(opened),
      givenJoins(edit.joins),
      preview(ofUniverse) {
    controls.setupUi(this);
    setWindowTitle(edit.IsNew() ? "New Context" : "Context " + QString::fromStdString(edit.name));
    controls.name->setMaxLength(int(longestName));
    controls.name->setText(QString::fromStdString(edit.name));
    controls.description->setPlainText(QString::fromStdString(edit.description));
    controls.propose->setVisible(edit.IsNew());
    JoinsChanged();
    // The signal textEdited reports only the user's typing, so the setText in Propose doesn't come
    // back here.
    connect(controls.name, &QLineEdit::textEdited, this, [this](const QString& text) {
        edit.name = text.toStdString();
        EnableOk();
    });
    connect(controls.description, &QPlainTextEdit::textChanged, this,
            [this] { edit.description = controls.description->toPlainText().toStdString(); });
    connect(controls.joins, &QListWidget::itemSelectionChanged, this, &ContextDialog::JoinSelectionChanged);
    connect(controls.showsChosen, &QCheckBox::clicked, this, &ContextDialog::ListJoins);
    connect(controls.propose, &QPushButton::clicked, this, &ContextDialog::Propose);
    connect(controls.check, &QPushButton::clicked, this, &ContextDialog::Check);
    if (!edit.IsReadOnly() && !universe.Document().isReadOnly) return;
    for (QWidget* control :
         std::initializer_list<QWidget*>{controls.name, controls.description, controls.joins})
        control->setEnabled(false);
    // This takes the OK button away, which is why EnableOk has to test for null.
    controls.ends->setStandardButtons(QDialogButtonBox::Close);
}

// Lists all joins, or the chosen ones alone.
void ContextDialog::ListJoins() {
    // Clearing and selecting change the selection. Without the flag, JoinSelectionChanged could
    // empty the chosen joins before the loop below has read them.
    isLoading = true;
    bool isAll = !controls.showsChosen->isChecked();
    controls.joins->clear();
    // The short list can't be selected from. A selection replaces all the chosen joins, so there
    // it could silently drop some.
    controls.joins->setSelectionMode(isAll ? QAbstractItemView::MultiSelection
                                           : QAbstractItemView::NoSelection);
    std::vector<std::size_t> chosen;
    for (const Join* join : universe.Document().Universe().Joins()) {
        bool isChosen = edit.joins.contains(join->Id());
        if (!isAll && !isChosen) continue;
        auto* item = new QListWidgetItem(QString::fromStdString((*join)->text), controls.joins);
        // The id travels with the item, so that JoinSelectionChanged needn't map rows back to
        // joins.
        item->setData(Qt::UserRole, join->Id());
        if (isChosen) chosen.push_back(std::size_t(controls.joins->count() - 1));
    }
    if (isAll) selectRows(*controls.joins, chosen);
    isLoading = false;
}

void ContextDialog::JoinSelectionChanged() {
    if (isLoading) return;
    edit.joins.clear();
    for (std::size_t row : selectedRows(*controls.joins))
        edit.joins.insert(controls.joins->item(int(row))->data(Qt::UserRole).toUInt());
    ShowJoins();
}

void ContextDialog::JoinsChanged() {
    ListJoins();
    ShowJoins();
}

void ContextDialog::ShowJoins() {
    preview.Show(edit.joins);
    EnableOk();
}

// A name of blanks alone counts as empty. The button is missing if the context can't be changed.
void ContextDialog::EnableOk() {
    if (QPushButton* ok = controls.ends->button(QDialogButtonBox::Ok))
        ok->setEnabled(!controls.name->text().trimmed().isEmpty() && !edit.joins.empty());
}

void ContextDialog::Propose() {
    // Works on a copy, so that a missing proposal or a refusal leaves the edited context as it
    // was.
    ContextEdit proposal = edit;
    if (!proposal.TakeNextProposal()) {
        universe.Dialogs().ExplainMissingProposals();
        return;
    }
    // Only the user's own choice is worth a question. With joins 1 and 2 given, adding 3 makes the
    // sets differ and asks; going from one untouched proposal to the next doesn't, because both
    // sets are assigned together below.
    if (edit.joins != givenJoins &&
        !universe.Frame().Ask().ConfirmLoss("Replace the joins that you have chosen?", "Replace"))
        return;
    edit.joins = givenJoins = proposal.joins;
    // A name that the user typed is kept. One set by the program may be replaced, since setText
    // resets the modified flag.
    const bool isTyped = controls.name->isModified() && !controls.name->text().trimmed().isEmpty();
    if (!isTyped) {
        edit.name = proposal.name;
        controls.name->setText(QString::fromStdString(edit.name));
    }
    JoinsChanged();
}

void ContextDialog::Check() {
    std::size_t count = edit.LoopCount();
    DesignerQuestions& ask = universe.Frame().Ask();
    if (count == 0) {
        ask.ShowResult("The joins of this context form no loop that has to be ended.");
    } else {
        ask.ShowMessage(QString::fromStdString(
            "The joins of this context form " +
            platform::countText(count, "loop that has", "loops that have") + " to be ended."));
    }
}

void ContextDialog::accept() {
    bool isStored = universe.Run(edit.IsNew() ? "New Context" : "Edit Context", [&](Universe& changed) {
        changed.Select(selectionOfContext(changed, edit.Store(changed)));
    });
    // If storing fails, the dialog stays open with all its input.
    if (!isStored) return;
    preview.KeepSelection();
    universe.Dialogs().ShowLists();
    DesignerDialog::accept();
}
