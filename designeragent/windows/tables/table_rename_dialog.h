#pragma once

#include <memory>

#include "designeragent/tables/table_rename.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;
namespace Ui {
class TableRenameDialog;
}

// Gives a table another name, or several tables another owner, qualifier or letter case.
class TableRenameDialog : public DesignerDialog {
    Q_OBJECT

public:
    TableRenameDialog(UniverseWindows& ofUniverse, const std::vector<reporting::ElementId>& tables);
    ~TableRenameDialog() override;

    void accept() override;

private:
    reporting::Selection Store(reporting::Universe& changed) const;

    std::unique_ptr<Ui::TableRenameDialog> controls;
    UniverseWindows& universe;
    TableRename rename;
};
