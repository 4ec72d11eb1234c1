#pragma once

#include <array>

#include "designeragent/windows/check/ui_integrity_options_dialog.h"
#include "designeragent/windows/designer_dialog.h"

class QCheckBox;
class UniverseWindows;

// Asks what an integrity check looks for. The answer is stored in the universe.
class IntegrityOptionsDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit IntegrityOptionsDialog(UniverseWindows& ofUniverse);

    void accept() override;

private:
    void ShowMaster();
    void MasterClicked();

    UniverseWindows& universe;
    Ui::IntegrityOptionsDialog controls;
    std::array<QCheckBox*, 7> boxes;  // in the order of the checks
};
