#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/aggregate_tree.h"

class UniverseWindows;
namespace Ui {
class AggregateNavigationDialog;
}

// Lets a user say which objects and conditions can't be computed from which tables.
class AggregateNavigationDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit AggregateNavigationDialog(UniverseWindows& ofUniverse);
    ~AggregateNavigationDialog() override;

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
    AggregateNavigation navigation;
    AggregateTree tree;
    std::unique_ptr<Ui::AggregateNavigationDialog> controls;
};
