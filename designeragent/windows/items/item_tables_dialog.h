#pragma once

#include "designeragent/items/item_tables.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/items/ui_item_tables_dialog.h"

// Lets a user choose the tables of an object or a condition.
class ItemTablesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ItemTablesDialog(QWidget* parent, const reporting::Universe& ofUniverse, ItemTables itemTables,
                     const QString& item);

    std::vector<reporting::ElementId> Chosen() const { return tables.Chosen(); }

private:
    void Fill();

    const reporting::Universe& universe;
    ItemTables tables;
    Ui::ItemTablesDialog controls;
};
