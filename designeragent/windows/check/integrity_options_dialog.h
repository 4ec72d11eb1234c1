#pragma once

#include <array>
#include <memory>

#include "designeragent/windows/designer_dialog.h"

class QCheckBox;
class UniverseWindows;
namespace Ui {
class IntegrityOptionsDialog;
}

// Asks what an integrity check looks for. The answer is stored in the universe.
class IntegrityOptionsDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit IntegrityOptionsDialog(UniverseWindows& ofUniverse);
    ~IntegrityOptionsDialog() override;

    void accept() override;

private:
    void ShowMaster();
    void MasterClicked();

    UniverseWindows& universe;
    std::unique_ptr<Ui::IntegrityOptionsDialog> controls;
    std::array<QCheckBox*, 7> boxes;  // in the order of the checks
};
