#pragma once

#include <vector>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/ui_row_count_dialog.h"
#include "reporting/universe/element_id.h"

class UniverseWindows;

// Lets the database count the rows of tables, or takes a number that the user knows.
class RowCountDialog : public DesignerDialog {
    Q_OBJECT

public:
    RowCountDialog(UniverseWindows& ofUniverse, std::vector<reporting::ElementId> countedTables);

    void accept() override;

private:
    std::vector<reporting::ElementId> TablesWithoutCount() const;
    bool Store();  // false: the user stopped it
    void OfferToShowCounts();

    Ui::RowCountDialog controls;
    UniverseWindows& universe;
    std::vector<reporting::ElementId> tables;
};
