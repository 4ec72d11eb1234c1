#pragma once

#include <memory>
#include <vector>

#include "designeragent/windows/designer_dialog.h"
#include "reporting/universe/loop_solutions.h"

class UniverseWindows;
namespace Ui {
class AliasConfirmDialog;
}

// Shows the aliases that will be created, and asks whether those that they entail are wanted too.
class AliasConfirmDialog : public DesignerDialog {
    Q_OBJECT

public:
    AliasConfirmDialog(UniverseWindows& ofUniverse, const std::vector<reporting::LoopAlias>& chosen);
    ~AliasConfirmDialog() override;

    bool WithEntailed() const;

private:
    void showEvent(QShowEvent* event) override;

    struct Row {
        QString table, alias;
        bool isEntailed;
    };
    void ListTables();
    void ListAliases();  // of the selected tables

    std::unique_ptr<Ui::AliasConfirmDialog> controls;
    std::vector<Row> aliases;
};

// Creates aliases in one command once the user has agreed. False: they aren't wanted.
bool createConfirmedAliases(UniverseWindows& universe, const std::vector<reporting::LoopAlias>& chosen);
