#pragma once

#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/joins/ui_join_browser_dialog.h"

class UniverseWindows;

// Lists possible joins between some tables. The structure draws the selected ones, and Insert adds them to
// the universe.
class JoinBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    JoinBrowserDialog(UniverseWindows& ofUniverse, std::vector<reporting::ElementId> searchedTables);
    ~JoinBrowserDialog() override;

    bool Load();    // false: it failed, or the user stopped it
    void Insert();  // the selected joins
    bool IsOf(const UniverseWindows& other) const { return &universe == &other; }

private:
    void ListJoins();
    void UniverseChanged();
    void ShowSelected();

    Ui::JoinBrowserDialog controls;
    UniverseWindows& universe;
    std::vector<reporting::ElementId> tables;
    std::vector<reporting::JoinValues> joins;
    Subscription subscription;
};
