#pragma once

#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/loops/ui_loop_resolution_dialog.h"
#include "reporting/universe/open_loops.h"

class UniverseWindows;

// Shows the loops of a universe one by one in the drawing, and offers what ends them. It stays open beside
// the structure and follows its changes.
class LoopResolutionDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit LoopResolutionDialog(UniverseWindows& ofUniverse);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void NameUniverse();  // in the title
    void FindLoops();
    void UniverseChanged();
    void ShowLoop(std::size_t number);  // or the last one if there are fewer
    void SelectLoop();                  // in the drawing
    void ShowSolution();
    void MakeRoom();
    // All proposed aliases of the table that closes the loop.
    std::vector<reporting::LoopAlias> AliasesOfLoop() const;
    void InsertAliases();
    void EditContext();

    Ui::LoopResolutionDialog controls;
    UniverseWindows& universe;
    reporting::UniverseSnapshot known;  // the universe in which the loops were found
    std::vector<reporting::OpenLoop> loops;
    std::size_t current = 0;
    std::vector<reporting::ElementId> contexts;  // as listed
    Subscription subscription;
};
