#pragma once

#include <memory>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;
namespace Ui {
class JoinBrowserDialog;
}

// Lists possible joins between some tables. The structure draws the selected ones, and Insert adds them to
// the universe.
class JoinBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    JoinBrowserDialog(UniverseWindows& ofUniverse, std::vector<reporting::ElementId> searchedTables);
    ~JoinBrowserDialog() override;

    bool Load();  // false: it failed, or the user stopped it

private:
    void ListJoins();
    void UniverseChanged();
    void ShowSelected();
    void Insert();
    void DragToStructure();

    std::unique_ptr<Ui::JoinBrowserDialog> controls;
    UniverseWindows& universe;
    std::vector<reporting::ElementId> tables;
    std::vector<reporting::JoinValues> joins;
    Subscription subscription;
};
