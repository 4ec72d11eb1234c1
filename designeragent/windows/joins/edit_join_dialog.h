#pragma once

#include <memory>

#include "designeragent/document/universe_document.h"
#include "designeragent/joins/join_edit.h"
#include "designeragent/windows/designer_dialog.h"

class QListWidget;
class UniverseWindows;
namespace Ui {
class EditJoinDialog;
}

// Edits the tables, columns, text and cardinality of a join. OK stores it in the universe.
class EditJoinDialog : public DesignerDialog {
    Q_OBJECT

public:
    EditJoinDialog(UniverseWindows& ofUniverse, const JoinEdit& opened);
    ~EditJoinDialog() override;

    void accept() override;

private:
    void KeepComparisonForNewJoins();
    struct SideControls;

    void KeepRoomForCardinality();
    void FillTables();
    void ConnectSide(std::size_t side);
    void ConnectOthers();
    void Load();  // what the join is now
    void LoadColumns(std::size_t side);
    void LoadCardinality();
    void Detect();
    FormulaText::Check SqlCheck(const JoinEdit& shown) const;
    void Check(const JoinEdit& shown);
    void EditSql();
    SideControls ControlsOf(std::size_t side) const;

    std::unique_ptr<Ui::EditJoinDialog> controls;
    UniverseWindows& universe;
    JoinEdit edit;
    std::optional<std::size_t> chosenComparison;  // by hand
    bool isLoading = false;                       // controls change by themselves
};
