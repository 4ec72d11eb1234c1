/*
 * Declares a dialog whose list of tables and tree of items work on one shared navigation.
 */
#pragma once

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/aggregate_tree.h"
#include "designeragent/windows/tables/ui_aggregate_navigation_dialog.h"

class UniverseWindows;

// Lets a user say which objects and conditions can't be computed from which tables.
class AggregateNavigationDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit AggregateNavigationDialog(UniverseWindows& ofUniverse);

    void accept() override;
    void done(int result) override;

private:
    void FillTables();
    void ShowItems();
    void ShowCount();
    void Choose(reporting::ElementId table);
    void Detect();
    void ShowFirstDetected();

    UniverseWindows& universe;
    // Must stay declared before tree: members are constructed in this order, and the constructor
    // of the tree already uses the items of navigation.
    AggregateNavigation navigation;
    AggregateTree tree;
    Ui::AggregateNavigationDialog controls;
};
