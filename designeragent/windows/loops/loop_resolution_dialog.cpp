#include "designeragent/windows/loops/loop_resolution_dialog.h"

#include <QKeyEvent>
#include <QMainWindow>
#include <algorithm>

#include "designeragent/loops/context_edit.h"
#include "designeragent/loops/loop_aliases.h"
#include "designeragent/windows/loops/ui_loop_resolution_dialog.h"
#include "designeragent/windows/universe_windows.h"

using namespace reporting;

LoopResolutionDialog::LoopResolutionDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Loop2"),
      controls(std::make_unique<Ui::LoopResolutionDialog>()),
      universe(ofUniverse),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) Follow();
          if (change == DocumentChange::file) NameUniverse();
      })) {
    controls->setupUi(this);
    NameUniverse();
    auto step = [this](QPushButton* button, auto number) {
        connect(button, &QPushButton::clicked, this, [this, number] {
            ShowLoop(number());
            SelectLoop();
        });
    };
    step(controls->first, [] { return std::size_t(0); });
    step(controls->previous, [this] { return current - 1; });
    step(controls->next, [this] { return current + 1; });
    step(controls->last, [this] { return loops.size() - 1; });
    connect(controls->insertAlias, &QPushButton::clicked, this, &LoopResolutionDialog::InsertAliases);
    connect(controls->detectContexts, &QPushButton::clicked, this,
            [this] { universe.Dialogs().DetectContexts(); });
    connect(controls->contexts, &QListWidget::itemActivated, this, &LoopResolutionDialog::EditContext);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &LoopResolutionDialog::reject);
    FindLoops();
    SelectLoop();
}

LoopResolutionDialog::~LoopResolutionDialog() = default;

// Enter edits the current context, and must not press a button as well.
void LoopResolutionDialog::keyPressEvent(QKeyEvent* event) {
    bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter || focusWidget() != controls->contexts) DesignerDialog::keyPressEvent(event);
}

void LoopResolutionDialog::NameUniverse() {
    setWindowTitle("Loops of " + QString::fromStdString(universe.Document().Name()));
}

void LoopResolutionDialog::FindLoops() {
    known = universe.Document().Universe().TakeSnapshot();
    loops = JoinGraph(universe.Document().Universe()).Loops();
    ShowLoop(current);
}

// Leaves alone what the user has selected as long as the loop is the same.
void LoopResolutionDialog::Follow() {
    UniverseSnapshot present = universe.Document().Universe().TakeSnapshot();
    if (present.joins == known.joins && present.contexts == known.contexts) return;
    JoinLoop former = loops.empty() ? JoinLoop() : loops[current];
    FindLoops();
    if (!loops.empty() && loops[current] != former) SelectLoop();
}

void LoopResolutionDialog::ShowLoop(std::size_t number) {
    const Universe& present = universe.Document().Universe();
    current = loops.empty() ? 0 : std::min(number, loops.size() - 1);
    const JoinLoop loop = loops.empty() ? JoinLoop() : loops[current];
    alias = loop.empty() ? std::nullopt : findLoopAlias(present, loop);

    controls->place->setText(QString("Loop %1 of %2").arg(loops.empty() ? 0 : current + 1).arg(loops.size()));
    controls->path->setText(QString::fromStdString(pathOfLoop(present, loop)).replace(">>", " > "));
    controls->first->setEnabled(current > 0);
    controls->previous->setEnabled(current > 0);
    controls->next->setEnabled(current + 1 < loops.size());
    controls->last->setEnabled(current + 1 < loops.size());
    ShowContexts();
    if (isVisible()) MakeRoom();
}

// A long loop and a long answer take several lines.
void LoopResolutionDialog::MakeRoom() {
    resize(width(), std::max(height(), layout()->totalHeightForWidth(width())));
}

void LoopResolutionDialog::showEvent(QShowEvent* event) {
    MakeRoom();
    DesignerDialog::showEvent(event);
}

void LoopResolutionDialog::SelectLoop() {
    if (loops.empty()) return;
    Selection joins;
    for (ElementId join : loops[current]) joins.insert({ElementKind::join, join});
    universe.Frame().Attempt([&] { universe.SelectInStructure(std::move(joins)); });
}

void LoopResolutionDialog::ShowContexts() {
    const Universe& present = universe.Document().Universe();
    controls->contexts->clear();
    contexts.clear();
    controls->insertAlias->setVisible(alias.has_value());
    controls->contexts->setVisible(!alias && !loops.empty());
    controls->detectContexts->setVisible(!alias && !loops.empty() && !missingContexts(present).empty());
    if (loops.empty()) return controls->state->setText("The joins form no loop.");
    if (alias) {
        QString table = QString::fromStdString((*present.Tables().Find(alias->table))->name);
        QString changes = QString::fromStdString(textOfChangedMeanings(present, {*alias}));
        return controls->state->setText("An alias of " + table + " ends this loop." +
                                        (changes.isEmpty() ? "" : "\n\n" + changes));
    }
    LoopContexts found = JoinGraph(present).ContextsOf(loops[current]);
    contexts = found.contexts;
    for (ElementId context : contexts)
        controls->contexts->addItem(QString::fromStdString((*present.Contexts().Find(context))->name));
    if (contexts.empty() && lacksCardinality(present, loops[current]))
        return controls->state->setText(
            "What ends this loop depends on the cardinalities of its joins, and some are missing. Close this "
            "window and choose Structure > Detect Cardinalities.");
    controls->state->setText(contexts.empty()                      ? "No context has joins of this loop."
                             : found.isSolved                      ? "These contexts solve the loop."
                             : contexts.size() == 1 && found.isCut ? "This context solves the loop."
                                                                   : "These contexts don't solve the loop.");
}

void LoopResolutionDialog::InsertAliases() {
    LoopAliases proposed(universe.Document().Universe());
    std::vector<LoopAlias> chosen;
    std::ranges::copy_if(proposed.All(), std::back_inserter(chosen),
                         [this](const LoopAlias& other) { return other.table == alias->table; });
    // Loops may share a join that both of its tables could be moved at.
    if (chosen.empty()) chosen.push_back(*alias);
    universe.Frame().Attempt([&] {
        universe.Document().Run("Create Aliases", [&](Universe& changed) {
            createLoopAliases(changed, chosen, true);
            return true;
        });
    });
}

void LoopResolutionDialog::EditContext() {
    int row = controls->contexts->currentRow();
    if (row >= 0) universe.Dialogs().EditContext(contexts[std::size_t(row)]);
}
