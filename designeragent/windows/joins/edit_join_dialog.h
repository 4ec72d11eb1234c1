#pragma once

#include "designeragent/document/universe_document.h"
#include "designeragent/joins/join_edit.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/joins/ui_edit_join_dialog.h"

class UniverseWindows;

// Edits the tables, columns, text and cardinality of a join. OK stores it in the universe.
class EditJoinDialog : public DesignerDialog {
    Q_OBJECT

public:
    EditJoinDialog(UniverseWindows& ofUniverse, const JoinEdit& opened);

    void accept() override;

private:
    void KeepComparisonForNewJoins();
    struct SideControls;

    void FillTables();
    void ConnectSide(std::size_t side);
    void ConnectOthers();
    void Load();  // the join into all controls
    void LoadColumns(std::size_t side);
    void LoadCardinality();
    void Detect();
    FormulaText::Check SqlCheck(const JoinEdit& shown) const;
    void Check(const JoinEdit& shown);
    void EditSql();
    SideControls ControlsOf(std::size_t side) const;

    Ui::EditJoinDialog controls;
    UniverseWindows& universe;
    JoinEdit edit;
    std::optional<std::size_t> chosenComparison;  // by the user
    bool isLoading = false;                       // the program changes the controls
};

// Shows both texts and asks, before a join text that the user wrote is replaced by one made from the chosen
// columns.
bool agreesToReplaceText(UniverseWindows& universe, const JoinEdit& edit);
