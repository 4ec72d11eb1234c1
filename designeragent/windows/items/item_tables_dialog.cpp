/*
 * Lists the tables of an ItemTables as rows with check boxes and passes each tick on to it at
 * once, so the choice can be read there after the dialog closes. A change of the filter rebuilds
 * the rows.
 */
#include "designeragent/windows/items/item_tables_dialog.h"

using namespace reporting;

ItemTablesDialog::ItemTablesDialog(QWidget* parent, const Universe& ofUniverse, ItemTables itemTables,
                                   const QString& item)
    : DesignerDialog(parent, "Dsgn Item Tables"), universe(ofUniverse), tables(std::move(itemTables)) {
    controls.setupUi(this);
    setWindowTitle("Tables of " + item);
    Fill();
    connect(controls.tables, &QListWidget::itemChanged, this, [this](const QListWidgetItem* changed) {
        tables.Choose(changed->data(Qt::UserRole).toUInt(), changed->checkState() == Qt::Checked);
    });
    connect(controls.listsOnlyUsed, &QCheckBox::toggled, this, [this](bool isOn) {
        tables.listsOnlyUsed = isOn;
        Fill();
    });
}

void ItemTablesDialog::Fill() {
    // The list sends no signals while its rows are rebuilt, so only ticks by the user reach
    // `tables`.
    QSignalBlocker blocker(controls.tables);
    controls.tables->clear();
    for (ElementId id : tables.Listed()) {
        auto* item = new QListWidgetItem(QString::fromStdString((*universe.Tables().Find(id))->name));
        // The id goes with the row, since a row's place depends on the filter.
        item->setData(Qt::UserRole, id);
        item->setCheckState(tables.IsUsed(id) ? Qt::Checked : Qt::Unchecked);
        if (tables.IsNamed(id)) {
            // A disabled row stays visible but can't be unticked.
            item->setFlags(item->flags() & ~Qt::ItemIsEnabled);
            item->setToolTip("The SQL names it.");
        }
        controls.tables->addItem(item);
    }
    controls.tables->setCurrentRow(0);
}
