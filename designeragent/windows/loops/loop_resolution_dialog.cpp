/*
 * Steps through the open loops of a universe, selects the joins of the current one in the drawing
 * and offers aliases or contexts for it. FindLoops takes a snapshot together with the loops, and
 * UniverseChanged compares later states with it to see whether they must be found again. ShowLoop
 * sets the current loop and refreshes the texts and buttons, while SelectLoop changes the drawing,
 * so it has to come after. ShowSolution prefers aliases and turns to contexts when there are none.
 */
#include "designeragent/windows/loops/loop_resolution_dialog.h"

#include <QMainWindow>
#include <algorithm>

#include "designeragent/loops/context_edit.h"
#include "designeragent/loops/loop_aliases.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/context_proposals.h"

using namespace reporting;

// The subscription is the last member: it is made after the members that its listener uses, and
// destroyed before them.
LoopResolutionDialog::LoopResolutionDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Loop2"),
      universe(ofUniverse),
      subscription(universe.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) UniverseChanged();
          if (change == DocumentChange::file) NameUniverse();
      })) {
    controls.setupUi(this);
    NameUniverse();
    auto step = [this](QPushButton* button, auto number) {
        connect(button, &QPushButton::clicked, this, [this, number] {
            ShowLoop(number());
            SelectLoop();
        });
    };
    step(controls.first, [] { return std::size_t(0); });
    // The numbers are unsigned, so 0 - 1 would wrap around and lead to the last loop. ShowLoop
    // disables this button at the first loop.
    step(controls.previous, [this] { return current - 1; });
    step(controls.next, [this] { return current + 1; });
    step(controls.last, [this] { return loops.size() - 1; });
    connect(controls.insertAlias, &QPushButton::clicked, this, &LoopResolutionDialog::InsertAliases);
    connect(controls.detectContexts, &QPushButton::clicked, this,
            [this] { universe.Dialogs().DetectContexts(); });
    onItemOpened(*controls.contexts, [this] { EditContext(); });
    FindLoops();
    SelectLoop();
}

void LoopResolutionDialog::NameUniverse() {
    setWindowTitle("Loops of " + QString::fromStdString(universe.Document().Name()));
}

// Keeps the position in the list. If the third of three loops ends, current is 2 and ShowLoop
// takes 1, the last one left.
void LoopResolutionDialog::FindLoops() {
    known = universe.Document().Universe().TakeSnapshot();
    loops = findOpenLoops(universe.Document().Universe());
    ShowLoop(current);
}

// Selects the loop again only if it has changed, so that the user's selection stays otherwise.
void LoopResolutionDialog::UniverseChanged() {
    UniverseSnapshot present = universe.Document().Universe().TakeSnapshot();
    // Changes that touch neither joins nor contexts leave the loops and the shown solution as they
    // are.
    if (present.joins == known.joins && present.contexts == known.contexts) return;
    // Copied, because FindLoops replaces the loops.
    JoinLoop former = loops.empty() ? JoinLoop() : loops[current].joins;
    FindLoops();
    if (!loops.empty() && loops[current].joins != former) SelectLoop();
}

void LoopResolutionDialog::ShowLoop(std::size_t number) {
    const Universe& present = universe.Document().Universe();
    // Without loops current is 0, though no element has that index. Code that reads loops[current]
    // has to check for an empty list first.
    current = loops.empty() ? 0 : std::min(number, loops.size() - 1);
    const JoinLoop loop = loops.empty() ? JoinLoop() : loops[current].joins;

    controls.place->setText(QString("Loop %1 of %2").arg(loops.empty() ? 0 : current + 1).arg(loops.size()));
    controls.path->setText(QString::fromStdString(pathOfLoop(present, loop)).replace(">>", " > "));
    controls.first->setEnabled(current > 0);
    controls.previous->setEnabled(current > 0);
    // Adding to current avoids loops.size() - 1, which would wrap around without loops and enable
    // the buttons.
    controls.next->setEnabled(current + 1 < loops.size());
    controls.last->setEnabled(current + 1 < loops.size());
    ShowSolution();
    // Before the dialog is visible, showEvent makes the room instead.
    if (isVisible()) MakeRoom();
}

// Grows with texts of several lines.
void LoopResolutionDialog::MakeRoom() {
    // The larger of both heights counts, so the dialog never shrinks and a size chosen by the user
    // isn't taken back.
    resize(width(), std::max(height(), layout()->totalHeightForWidth(width())));
}

void LoopResolutionDialog::showEvent(QShowEvent* event) {
    MakeRoom();
    DesignerDialog::showEvent(event);
}

void LoopResolutionDialog::SelectLoop() {
    if (loops.empty()) return;
    Selection joins;
    for (ElementId join : loops[current].joins) joins.insert({ElementKind::join, join});
    universe.Frame().Attempt([&] { universe.SelectInStructure(std::move(joins)); });
}

// Fills the lower part for the current loop. Which widgets are shown is decided first, since the
// text at the end depends on it.
void LoopResolutionDialog::ShowSolution() {
    const Universe& present = universe.Document().Universe();
    controls.contexts->clear();
    // Cleared together with the list, as EditContext uses a row of the list as an index here.
    contexts.clear();
    const std::vector<LoopAlias> aliases = AliasesOfLoop();
    bool needsContexts = aliases.empty() && !loops.empty();
    controls.insertAlias->setVisible(!aliases.empty());
    controls.insertAlias->setText(aliases.size() == 1 ? "&Create Alias" : "&Create Aliases");
    if (needsContexts) contexts = contextsWithAny(present, loops[current].joins);
    controls.contexts->setVisible(!contexts.empty());
    // Proposals are made for all loops together, not for the current one alone. So the button can
    // be missing although this loop needs contexts, and the text then says that another loop comes
    // first.
    controls.detectContexts->setVisible(needsContexts && !proposeContexts(present, loops).empty());
    if (loops.empty()) return controls.state->setText("No loop is left that has to be ended.");
    if (!aliases.empty()) {
        QStringList names;
        for (const LoopAlias& alias : aliases) names << QString::fromStdString(alias.name);
        QString table = QString::fromStdString((*present.Tables().Find(aliases[0].table))->name);
        QString solution =
            names.size() == 1 ? "An alias of %1 ends this loop: " : "Aliases of %1 end this loop: ";
        return controls.state->setText(solution.arg(table) + names.join(", ") + '.');
    }
    for (ElementId context : contexts)
        controls.contexts->addItem(QString::fromStdString((*present.Contexts().Find(context))->name));
    // Later lines override earlier ones. With two contexts and no button the first text stays;
    // with the button the last one wins, whatever contexts are listed.
    QString state = "These contexts don't end the loop.";
    if (contexts.size() == 1) state = "This context doesn't end the loop.";
    if (contexts.empty()) state = "Contexts end this loop, once no other one needs an alias.";
    // Asks isHidden() and not isVisible(), because the latter is false for every child until the
    // dialog itself is shown, and the constructor already comes through here.
    if (!controls.detectContexts->isHidden()) state = "Contexts end this loop.";
    controls.state->setText(state);
}

// Makes the proposals of all loops and keeps those for the table of this loop's first alias. They
// come from the present universe at each call, so nothing has to be kept up to date between calls.
std::vector<LoopAlias> LoopResolutionDialog::AliasesOfLoop() const {
    if (loops.empty() || loops[current].aliases.empty()) return {};
    std::vector<LoopAlias> aliases;
    LoopAliases proposed(universe.Document().Universe(), loops);
    std::ranges::copy_if(proposed.All(), std::back_inserter(aliases), [&](const LoopAlias& alias) {
        return alias.table == loops[current].aliases.front().table;
    });
    return aliases;
}

void LoopResolutionDialog::InsertAliases() {
    // Taken before the change, which can lead to UniverseChanged and so replace the loops they
    // were found with.
    const std::vector<LoopAlias> chosen = AliasesOfLoop();
    universe.Run("Create Aliases", [&](Universe& changed) { createLoopAliases(changed, chosen); });
}

void LoopResolutionDialog::EditContext() {
    // The row is -1 while the list has no current item.
    int row = controls.contexts->currentRow();
    if (row >= 0) universe.Dialogs().EditContext(contexts[std::size_t(row)]);
}
