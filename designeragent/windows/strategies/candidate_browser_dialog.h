#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/strategies/candidate_data.h"

class UniverseWindows;
namespace Ui {
class CandidateBrowserDialog;
}

// Shows what the universe's strategy proposes: objects in their classes. They are inserted from here into the
// class tree, and their tables into the structure.
class CandidateBrowserDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit CandidateBrowserDialog(UniverseWindows& ofUniverse);
    ~CandidateBrowserDialog() override;

    // Asks the database. False: the strategy can't be used, and the user knows why, or the user stopped it.
    bool Load();
    void Show(std::vector<reporting::Candidate> candidates);
    void Insert();

private:
    void Copy();
    void Drag();

    std::unique_ptr<Ui::CandidateBrowserDialog> controls;
    UniverseWindows& universe;
};
