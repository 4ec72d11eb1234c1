/*
 * Lists the proposed aliases of a universe by table, renames them and creates the selected ones.
 * Selecting tables fills the list of aliases, whose rows carry the index of their proposal, and
 * this index leads renaming and creating back to it. Creating changes the universe, so the
 * proposals are then made anew and both lists filled again. The dialog closes once no proposal is
 * left.
 */
#include "designeragent/windows/loops/loop_alias_dialog.h"

#include <QMainWindow>
#include <QShortcut>
#include <set>
#include <utility>

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/universe_windows.h"
#include "platform/lists_in_words.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

LoopAliasDialog::LoopAliasDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Loop Aliases"), universe(ofUniverse) {
    controls.setupUi(this);
    connect(controls.tables, &QListWidget::itemSelectionChanged, this, &LoopAliasDialog::ListAliases);
    connect(controls.aliases, &QListWidget::itemSelectionChanged, this, &LoopAliasDialog::EnableButtons);
    connect(controls.rename, &QPushButton::clicked, this, &LoopAliasDialog::Rename);
    // The key goes through the button, because a click on a disabled button does nothing. So
    // Rename runs with exactly one selected alias, as it requires.
    connect(new QShortcut(Qt::Key_F2, this), &QShortcut::activated, controls.rename, &QPushButton::click);
    connect(controls.create, &QPushButton::clicked, this, &LoopAliasDialog::Create);
    FindAliases();
}

// Makes the proposals from the present universe. The former ones, if there are any, hand over
// their typed names before they are replaced, or a rename would be lost after each creation.
void LoopAliasDialog::FindAliases() {
    const Universe& present = universe.Document().Universe();
    LoopAliases found(present);
    if (aliases) found.TakeTypedNames(*aliases);
    aliases.emplace(std::move(found));
    controls.tables->clear();
    for (ElementId table : aliases->Tables()) {
        auto* item = new QListWidgetItem(QString::fromStdString((*present.Tables().Find(table))->name),
                                         controls.tables);
        item->setData(Qt::UserRole, table);
    }
    // Without tables this selects nothing and sends no signal, so the direct call below is what
    // empties the list of aliases.
    controls.tables->setCurrentRow(0);
    ListAliases();
}

void LoopAliasDialog::ListAliases() {
    std::set<ElementId> tables;
    for (const QListWidgetItem* table : controls.tables->selectedItems())
        tables.insert(table->data(Qt::UserRole).toUInt());
    controls.aliases->clear();
    // Rows skip the aliases of other tables, so each item stores its index in All(). If the
    // selected table has the proposals 2 and 3, rows 0 and 1 carry 2 and 3.
    for (std::size_t i = 0; i < aliases->All().size(); i++) {
        const LoopAlias& alias = aliases->All()[i];
        if (!tables.contains(alias.table)) continue;
        auto* item = new QListWidgetItem(QString::fromStdString(alias.name), controls.aliases);
        item->setData(Qt::UserRole, qulonglong(i));
    }
    controls.aliases->selectAll();
    EnableButtons();
}

// Turns selected rows into indices in All(). They hold until FindAliases replaces the proposals.
std::vector<std::size_t> LoopAliasDialog::SelectedAliases() const {
    std::vector<std::size_t> selected;
    for (std::size_t row : selectedRows(*controls.aliases))
        selected.push_back(controls.aliases->item(int(row))->data(Qt::UserRole).toULongLong());
    return selected;
}

void LoopAliasDialog::EnableButtons() {
    std::size_t selected = SelectedAliases().size();
    controls.rename->setEnabled(selected == 1);
    controls.create->setEnabled(selected > 0);
}

// Requires a selected alias, as front() is called on both lists. EnableButtons sees to it.
void LoopAliasDialog::Rename() {
    QListWidgetItem* item = controls.aliases->selectedItems().front();
    std::size_t alias = SelectedAliases().front();
    std::optional<QString> typed = universe.Frame().Ask().AskForName("Name of the alias:", item->text());
    // After a cancelled question or a refused name the item keeps its text.
    if (!typed || !universe.Frame().Attempt([&] { aliases->Rename(alias, typed->toStdString()); })) return;
    // Reads the name back from the proposal, so that the list shows what will be created.
    item->setText(QString::fromStdString(aliases->All()[alias].name));
}

// An alias may need further ones: of the tables that describe it, such as the names of products.
static QString questionBeforeCreating(const std::vector<LoopAlias>& chosen) {
    std::vector<std::string> others;
    for (const LoopAlias& alias : chosen)
        for (const LoopAlias::Companion& companion : alias.companions) others.push_back(companion.name);
    QString question = chosen.size() == 1 ? "Create the alias " + QString::fromStdString(chosen[0].name) + "?"
                                          : QString("Create %1 aliases?").arg(chosen.size());
    if (others.empty()) return question;
    return question + QString(" Tables that describe it get aliases too: %1.")
                          .arg(QString::fromStdString(platform::namesText(others)));
}

void LoopAliasDialog::Create() {
    std::vector<LoopAlias> chosen;
    // Copies the proposals, so the question and the creation work on the same ones even while the
    // universe changes.
    for (std::size_t alias : SelectedAliases()) chosen.push_back(aliases->All()[alias]);
    if (!universe.Frame().Ask().Confirm(questionBeforeCreating(chosen), "Create")) return;
    bool areCreated =
        universe.Run("Create Aliases", [&](Universe& changed) { createLoopAliases(changed, chosen); });
    // If nothing was created, the dialog stays open with its selection and typed names.
    if (!areCreated) return;
    FindAliases();
    if (!aliases->All().empty()) return;
    // Closes before the message, which concerns the loops that aliases can't end.
    accept();
    if (!findOpenLoops(universe.Document().Universe()).empty())
        universe.Frame().Ask().ShowResult(
            "No alias ends the loops that are left. They need contexts: choose Structure > Contexts for "
            "Loops.");
}
