/*
 * Lets the user pick contexts from the proposed ones, rename them and create them on OK. The
 * choice holds both sets, and the two lists repeat them row by row, so Move changes the choice
 * first and then refills both lists. Only one list has a selection at a time, and a single
 * selected context is shown by the preview. The universe stays unchanged until accept.
 */
#include "designeragent/windows/loops/detect_contexts_dialog.h"

#include <QMainWindow>
#include <QPushButton>
#include <QShortcut>
#include <numeric>

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/universe_windows.h"

DetectContextsDialog::DetectContextsDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Detect Ctxt"),
      universe(ofUniverse),
      choice(ofUniverse.Document().Universe()),
      preview(ofUniverse) {
    controls.setupUi(this);
    QListWidget &proposed = *controls.proposed, &wanted = *controls.wanted;
    List(proposed, choice.Proposed(), 0);
    connect(&proposed, &QListWidget::itemSelectionChanged, this, [&] { SelectionChanged(proposed, wanted); });
    connect(&wanted, &QListWidget::itemSelectionChanged, this, [&] { SelectionChanged(wanted, proposed); });
    connect(&proposed, &QListWidget::itemDoubleClicked, this, [this] { Move(true); });
    connect(&wanted, &QListWidget::itemDoubleClicked, this, [this] { Move(false); });
    // The key clicks the button instead of calling Rename, because a disabled button ignores the
    // click. Rename relies on a selected row.
    connect(new QShortcut(Qt::Key_F2, this), &QShortcut::activated, controls.rename, &QPushButton::click);
    connect(controls.want, &QPushButton::clicked, this, [this] { Move(true); });
    connect(controls.giveBack, &QPushButton::clicked, this, [this] { Move(false); });
    connect(controls.rename, &QPushButton::clicked, this, &DetectContextsDialog::Rename);
    proposed.setCurrentRow(0);
    // Called directly as well, since an empty list sends no signal and the buttons would keep
    // their first state.
    SelectionChanged(proposed, wanted);
}

void DetectContextsDialog::List(QListWidget& list, const std::vector<reporting::ContextValues>& contexts,
                                std::size_t selected) {
    list.clear();
    for (const reporting::ContextValues& context : contexts)
        list.addItem(QString::fromStdString(context.name));
    // Selects the last rows, where Move expects the newly moved contexts: with 5 contexts and 2 to
    // select, these are rows 3 and 4. The number mustn't exceed that of the contexts.
    std::vector<std::size_t> rows(selected);
    std::iota(rows.begin(), rows.end(), contexts.size() - selected);
    selectRows(list, rows);
}

void DetectContextsDialog::SelectionChanged(QListWidget& list, QListWidget& other) {
    if (isLoading) return;
    // Clearing the other list sends its own signal. Without the flag that call would clear this
    // list in turn, and the user's selection would be lost.
    isLoading = true;
    other.clearSelection();
    isLoading = false;
    const auto& contexts = &list == controls.proposed ? choice.Proposed() : choice.Chosen();
    std::vector<std::size_t> rows = selectedRows(list);
    // With several rows selected, or none, the preview gets no joins.
    preview.Show(rows.size() == 1 ? contexts[rows[0]].joins : std::vector<reporting::ElementId>());
    EnableButtons();
}

void DetectContextsDialog::EnableButtons() {
    std::size_t selected = selectedRows(*controls.wanted).size();
    controls.want->setEnabled(!selectedRows(*controls.proposed).empty());
    controls.giveBack->setEnabled(selected > 0);
    controls.rename->setEnabled(selected == 1);
    controls.ends->button(QDialogButtonBox::Ok)->setEnabled(!choice.Chosen().empty());
}

void DetectContextsDialog::Move(bool isWanted) {
    std::size_t proposed = choice.Proposed().size(), wanted = choice.Chosen().size();
    if (isWanted) {
        choice.Choose(selectedRows(*controls.proposed));
    } else {
        choice.Remove(selectedRows(*controls.wanted));
    }
    // While only one list is refilled, the other doesn't match the choice yet, so signals are
    // ignored until both are done.
    isLoading = true;
    // Counted by what has left the source: if 5 proposed contexts become 3, then 2 were moved and
    // are selected in the other list.
    std::size_t moved = isWanted ? proposed - choice.Proposed().size() : wanted - choice.Chosen().size();
    List(*controls.proposed, choice.Proposed(), isWanted ? 0 : moved);
    List(*controls.wanted, choice.Chosen(), isWanted ? moved : 0);
    isLoading = false;
    EnableButtons();
}

void DetectContextsDialog::Rename() {
    std::size_t row = selectedRows(*controls.wanted).front();
    std::optional<QString> typed = QString::fromStdString(choice.Chosen()[row].name);
    // Asks again, starting from the refused name, until the choice accepts one or the user
    // cancels.
    do {
        typed = universe.Frame().Ask().AskForName("Name of the context:", *typed);
        if (!typed) return;
    } while (!universe.Frame().Attempt([&] { choice.Rename(row, typed->toStdString()); }));
    // Reads the name back from the choice, so that the list shows what is stored there.
    controls.wanted->item(int(row))->setText(QString::fromStdString(choice.Chosen()[row].name));
}

void DetectContextsDialog::accept() {
    bool isStored =
        universe.Run("Create Contexts", [&](reporting::Universe& changed) { choice.Create(changed); });
    // After a failure the dialog stays open, and the choice can be changed and tried again.
    if (!isStored) return;
    preview.KeepSelection();
    universe.Dialogs().ShowLists();
    DesignerDialog::accept();
}
