#pragma once

#include <memory>

#include "designeragent/items/item_tables.h"
#include "designeragent/windows/designer_dialog.h"

namespace Ui {
class ItemTablesDialog;
}

// Lets a user choose the tables of an object or a condition.
class ItemTablesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ItemTablesDialog(QWidget* parent, const reporting::Universe& ofUniverse, ItemTables itemTables,
                     const QString& item);
    ~ItemTablesDialog() override;

    std::vector<reporting::ElementId> Chosen() const { return tables.Chosen(); }

Q_SIGNALS:
    void chosen();

protected:
    Effort EffortOfUser() const override;

private:
    void Fill();

    const reporting::Universe& universe;
    ItemTables tables;
    const std::vector<reporting::ElementId> former;
    std::unique_ptr<Ui::ItemTablesDialog> controls;
};
