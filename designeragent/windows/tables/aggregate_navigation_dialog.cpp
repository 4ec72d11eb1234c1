/*
 * Shows a list of tables and, beside it, the objects or conditions that the current table can't
 * compute. Ticks are collected in navigation, and accept stores them in the universe as one
 * command. Choosing a table or changing what is shown leads to ShowItems, while a tick only renews
 * the count. Detect replaces the ticks by detected ones and then moves to the first table that
 * lacks something.
 */
#include "designeragent/windows/tables/aggregate_navigation_dialog.h"

#include <QMainWindow>
#include <algorithm>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"

using namespace reporting;

AggregateNavigationDialog::AggregateNavigationDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Aggr"),
      universe(ofUniverse),
      navigation(ofUniverse.Document().Universe()),
      tree(navigation, ofUniverse.Document().Universe()) {
    controls.setupUi(this);
    controls.items->setModel(&tree);
    const DesignerSettings& settings = universe.Frame().Settings();
    controls.listsOnlyRestricted->setChecked(settings.listsOnlyRestrictedTables);
    controls.showsOnlyIncompatible->setChecked(settings.showsOnlyIncompatibleItems);
    (settings.showsIncompatibleConditions ? controls.conditions : controls.objects)->setChecked(true);
    // The boxes must have their stored state by now, as FillTables reads it. The signals are
    // connected only afterwards, so that restoring the state doesn't fill the lists again and
    // again.
    FillTables();

    connect(controls.tables, &QListWidget::currentItemChanged, this, &AggregateNavigationDialog::ShowItems);
    connect(controls.listsOnlyRestricted, &QCheckBox::toggled, this, &AggregateNavigationDialog::FillTables);
    connect(controls.showsOnlyIncompatible, &QCheckBox::toggled, this, &AggregateNavigationDialog::ShowItems);
    // One of the two radio buttons is enough: choosing objects switches conditions off, which is a
    // toggle, too.
    connect(controls.conditions, &QRadioButton::toggled, this, &AggregateNavigationDialog::ShowItems);
    connect(&tree, &AggregateTree::ticked, this, &AggregateNavigationDialog::ShowCount);
    connect(controls.detect, &QPushButton::clicked, this, &AggregateNavigationDialog::Detect);
}

void AggregateNavigationDialog::FillTables() {
    {
        // Clearing and refilling change the current item several times. The blocker keeps
        // ShowItems from running on a half-filled list; it is called once after the block instead.
        QSignalBlocker blocker(controls.tables);
        controls.tables->clear();
        const Universe& model = universe.Document().Universe();
        for (ElementId id : navigation.Tables(controls.listsOnlyRestricted->isChecked())) {
            auto* item = new QListWidgetItem(QString::fromStdString((*model.Tables().Find(id))->name));
            item->setData(Qt::UserRole, id);
            controls.tables->addItem(item);
        }
        controls.tables->setCurrentRow(0);
    }
    ShowCount();
    ShowItems();
}

void AggregateNavigationDialog::ShowCount() {
    // Counts independently of the box that shortens the list. As a tick renews only this text, a
    // table that loses its last tick stays in the shortened list until FillTables runs again.
    const std::size_t count = navigation.Tables(true).size();
    QString text = QString("%1 tables lack something.").arg(count);
    if (count == 0) text = "No table lacks anything.";
    if (count == 1) text = "1 table lacks something.";
    controls.count->setText(text);
}

void AggregateNavigationDialog::Choose(ElementId table) {
    // A table that isn't listed leaves the current row as it is. Otherwise the change of row calls
    // ShowItems through the signal.
    for (int row = 0; row < controls.tables->count(); row++)
        if (controls.tables->item(row)->data(Qt::UserRole).toUInt() == table)
            controls.tables->setCurrentRow(row);
}

void AggregateNavigationDialog::ShowItems() {
    const QListWidgetItem* table = controls.tables->currentItem();
    bool showsOnlyIncompatible = controls.showsOnlyIncompatible->isChecked();
    // An empty list has no current item; the id 0 then tells the tree that no table is chosen, and
    // it offers no boxes.
    tree.Show(table ? table->data(Qt::UserRole).toUInt() : 0,
              controls.conditions->isChecked() ? TreeMode::conditions : TreeMode::objects,
              showsOnlyIncompatible);
    if (showsOnlyIncompatible) controls.items->expandAll();
    if (!controls.items->currentIndex().isValid()) controls.items->setCurrentIndex(tree.index(0, 0));
}

void AggregateNavigationDialog::Detect() {
    AggregateNavigation::Incompatible detected = navigation.Detect();
    const QString question = "The joins give no reason for some ticks. Replace the ticks of all tables?";
    // Asks only if there are ticks that the detected ones don't contain. If nothing would be lost,
    // the replacement goes ahead at once.
    if (navigation.CountMissingIn(detected) > 0 && !universe.Frame().Ask().ConfirmLoss(question, "Replace"))
        return;
    navigation.Take(detected);
    FillTables();
    ShowFirstDetected();
}

void AggregateNavigationDialog::ShowFirstDetected() {
    const std::vector<ElementId> found = navigation.Tables(true);
    if (found.empty()) return;
    Choose(found.front());
    const AggregateNavigation::Items& lacking = *navigation.Present().at(found.front());
    auto has = [&](ElementKind kind) {
        return std::ranges::find(lacking, kind, &ElementReference::kind) != lacking.end();
    };
    const bool showsConditions = controls.conditions->isChecked();
    // Switches the view if the table lacks nothing of the kind now shown. If conditions are shown
    // and it lacks only an object, checking objects makes the finding visible, and the toggle
    // refreshes the tree.
    if (!has(showsConditions ? ElementKind::condition : ElementKind::object))
        (showsConditions ? controls.objects : controls.conditions)->setChecked(true);
}

void AggregateNavigationDialog::accept() {
    bool isStored =
        universe.Run("Aggregate Navigation", [this](Universe& changed) { navigation.Store(changed); });
    // If the command wasn't carried out, the dialog stays open and keeps the ticks.
    if (isStored) DesignerDialog::accept();
}

// The state of the boxes is stored on Cancel, too.
void AggregateNavigationDialog::done(int result) {
    // Accepting and rejecting a QDialog both end in done, so this one place covers them.
    DesignerSettings& settings = universe.Frame().Settings();
    settings.listsOnlyRestrictedTables = controls.listsOnlyRestricted->isChecked();
    settings.showsOnlyIncompatibleItems = controls.showsOnlyIncompatible->isChecked();
    settings.showsIncompatibleConditions = controls.conditions->isChecked();
    settings.Save();
    DesignerDialog::done(result);
}
