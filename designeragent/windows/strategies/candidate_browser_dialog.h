#pragma once

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/strategies/candidate_data.h"
#include "designeragent/windows/strategies/ui_candidate_browser_dialog.h"

class UniverseWindows;

// Shows the objects that the universe's strategy proposes, in their classes. They can be inserted into the
// class tree, and their tables into the structure.
class CandidateBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit CandidateBrowserDialog(UniverseWindows& ofUniverse);

    // Runs the strategy. Returns false if that fails or the user stops it.
    bool Load();
    void Show(std::vector<reporting::Candidate> candidates);
    void Insert();

private:
    void Copy();

    Ui::CandidateBrowserDialog controls;
    UniverseWindows& universe;
};
