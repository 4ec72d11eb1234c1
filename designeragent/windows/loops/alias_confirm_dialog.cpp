/*
 * Asks the user to agree to aliases and then creates them in one command. createConfirmedAliases
 * opens the dialog only if some alias entails others, since only then is there something to
 * choose; otherwise a plain question is enough. The dialog flattens the aliases into rows, and its
 * two lists are filtered views of them: ListTables fills the tables, and their selection makes
 * ListAliases fill the other list.
 */
#include "designeragent/windows/loops/alias_confirm_dialog.h"

#include <QLayout>
#include <QMainWindow>
#include <algorithm>

#include "designeragent/loops/loop_aliases.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/loops/ui_alias_confirm_dialog.h"
#include "designeragent/windows/universe_windows.h"

using namespace reporting;

AliasConfirmDialog::AliasConfirmDialog(UniverseWindows& ofUniverse, const std::vector<LoopAlias>& chosen)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Confirm Aliases"),
      controls(std::make_unique<Ui::AliasConfirmDialog>()) {
    controls->setupUi(this);
    // Find's result is used at once, so each table named by the chosen aliases has to exist in the
    // universe.
    auto add = [&](ElementId table, const std::string& alias, bool isEntailed) {
        const Table& original = *ofUniverse.Document().Universe().Tables().Find(table);
        aliases.push_back(
            {QString::fromStdString(original->name), QString::fromStdString(alias), isEntailed});
    };
    for (const LoopAlias& alias : chosen) {
        add(alias.table, alias.name, false);
        // An alias that entails two others gives three rows, of which the last two are shown only
        // on request.
        for (const LoopAlias::Entailed& entailed : alias.entailed) add(entailed.table, entailed.name, true);
    }
    controls->changes->setText(
        QString::fromStdString(textOfChangedMeanings(ofUniverse.Document().Universe(), chosen)));
    controls->changes->setHidden(controls->changes->text().isEmpty());
    connect(controls->tables, &QListWidget::itemSelectionChanged, this, &AliasConfirmDialog::ListAliases);
    connect(controls->withEntailed, &QRadioButton::toggled, this, &AliasConfirmDialog::ListTables);
    connect(controls->ends, &QDialogButtonBox::accepted, this, &AliasConfirmDialog::accept);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &AliasConfirmDialog::reject);
    // Has to come after the connections: it selects the first table, and the signal of that
    // selection fills the list of aliases.
    ListTables();
}

// Defined here because the header only declares the Ui class, and the unique_ptr needs the whole
// type to delete it.
AliasConfirmDialog::~AliasConfirmDialog() = default;

// A long text takes several lines.
void AliasConfirmDialog::showEvent(QShowEvent* event) {
    resize(width(), std::max(height(), layout()->totalHeightForWidth(width())));
    DesignerDialog::showEvent(event);
}

bool AliasConfirmDialog::WithEntailed() const {
    return controls->withEntailed->isChecked();
}

void AliasConfirmDialog::ListTables() {
    QStringList tables;
    for (const Row& row : aliases) {
        if (!row.isEntailed || WithEntailed()) tables << row.table;
    }
    // A table with two aliases has two rows, but is listed once. ListAliases finds both again by
    // the table's name.
    tables.removeDuplicates();
    controls->tables->clear();
    controls->tables->addItems(tables);
    controls->tables->setCurrentRow(0);
}

void AliasConfirmDialog::ListAliases() {
    controls->aliases->clear();
    for (const Row& row : aliases) {
        if (row.isEntailed && !WithEntailed()) continue;
        for (const QListWidgetItem* table : controls->tables->selectedItems()) {
            if (table->text() == row.table) controls->aliases->addItem(row.alias);
        }
    }
}

bool createConfirmedAliases(UniverseWindows& universe, const std::vector<LoopAlias>& chosen) {
    // At first this tells whether there is anything to choose. After the dialog it holds the
    // user's choice, and without one it stays false.
    bool withEntailed =
        std::ranges::any_of(chosen, [](const LoopAlias& alias) { return !alias.entailed.empty(); });
    if (withEntailed) {
        AliasConfirmDialog dialog(universe, chosen);
        if (dialog.exec() != QDialog::Accepted) return false;
        withEntailed = dialog.WithEntailed();
    } else {
        QString question = chosen.size() == 1
                               ? "Create the alias " + QString::fromStdString(chosen[0].name) + "?"
                               : QString("Create %1 aliases?").arg(chosen.size());
        std::string changes = textOfChangedMeanings(universe.Document().Universe(), chosen);
        if (!changes.empty()) question += "\n\n" + QString::fromStdString(changes);
        if (!universe.Frame().Ask().Confirm(question, "Create")) return false;
    }
    // From here on, false means that the attempt failed, not that the user declined.
    return universe.Frame().Attempt([&] {
        universe.Document().Run("Create Aliases", [&](Universe& changed) {
            createLoopAliases(changed, chosen, withEntailed);
            return true;
        });
    });
}
