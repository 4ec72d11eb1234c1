#pragma once

#include <memory>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;
namespace Ui {
class JoinBrowserDialog;
}

// Lists joins that the universe could have between some tables. The structure beside it draws the selected
// ones; only those that are inserted come into the universe.
class JoinBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    JoinBrowserDialog(UniverseWindows& ofUniverse, std::vector<reporting::ElementId> searchedTables);
    ~JoinBrowserDialog() override;

    bool Load();  // false: the database refused, and the user knows why, or the user stopped it

private:
    void ListJoins();
    void Follow();  // changes of the universe
    void ShowSelected();
    void Insert();
    void DragToStructure();

    std::unique_ptr<Ui::JoinBrowserDialog> controls;
    UniverseWindows& universe;
    std::vector<reporting::ElementId> tables;
    std::vector<reporting::JoinValues> joins;
    Subscription subscription;
};
