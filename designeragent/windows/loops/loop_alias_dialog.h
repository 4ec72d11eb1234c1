#pragma once

#include <memory>
#include <optional>

#include "designeragent/loops/loop_aliases.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;
namespace Ui {
class LoopAliasDialog;
}

// Offers aliases for the tables that close loops, and creates them.
class LoopAliasDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit LoopAliasDialog(UniverseWindows& ofUniverse);
    ~LoopAliasDialog() override;

private:
    void FindAliases();
    void ListAliases();  // of the selected tables
    std::vector<std::size_t> SelectedAliases() const;
    void EnableButtons();
    void Rename();
    void Create();

    std::unique_ptr<Ui::LoopAliasDialog> controls;
    UniverseWindows& universe;
    std::optional<LoopAliases> aliases;
};
