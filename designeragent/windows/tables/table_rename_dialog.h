#pragma once

#include "designeragent/tables/table_rename.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/ui_table_rename_dialog.h"

class UniverseWindows;

// Gives a table another name, or several tables another owner, qualifier or letter case.
class TableRenameDialog : public DesignerDialog {
    Q_OBJECT

public:
    TableRenameDialog(UniverseWindows& ofUniverse, const std::vector<reporting::ElementId>& tables);

    void accept() override;

private:
    reporting::Selection Store(reporting::Universe& changed) const;

    Ui::TableRenameDialog controls;
    UniverseWindows& universe;
    TableRename rename;
};
