#pragma once

#include <memory>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_dialog.h"
#include "reporting/universe/open_loops.h"

class UniverseWindows;
namespace Ui {
class LoopResolutionDialog;
}

// Goes through the loops of a universe, shows each in the drawing, and offers what ends it. It stays open
// beside the structure and follows its changes.
class LoopResolutionDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit LoopResolutionDialog(UniverseWindows& ofUniverse);
    ~LoopResolutionDialog() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    void NameUniverse();  // in the title
    void FindLoops();
    void Follow();                      // changes of the universe
    void ShowLoop(std::size_t number);  // the last one when there are fewer
    void SelectLoop();                  // in the drawing
    void ShowSolution();
    void MakeRoom();
    // All of the loop's table, as it is reached for that many purposes.
    std::vector<reporting::LoopAlias> AliasesOfLoop() const;
    void InsertAliases();
    void EditContext();

    std::unique_ptr<Ui::LoopResolutionDialog> controls;
    UniverseWindows& universe;
    reporting::UniverseSnapshot known;  // the universe that the loops are of
    std::vector<reporting::OpenLoop> loops;
    std::size_t current = 0;
    std::vector<reporting::ElementId> contexts;  // that the list shows
    Subscription subscription;
};
