#pragma once

#include <optional>

#include "designeragent/loops/loop_aliases.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/loops/ui_loop_alias_dialog.h"

class UniverseWindows;

// Offers aliases for the tables that close loops, and creates them.
class LoopAliasDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit LoopAliasDialog(UniverseWindows& ofUniverse);

private:
    void FindAliases();
    void ListAliases();  // of the selected tables
    std::vector<std::size_t> SelectedAliases() const;
    void EnableButtons();
    void Rename();
    void Create();

    Ui::LoopAliasDialog controls;
    UniverseWindows& universe;
    std::optional<LoopAliases> aliases;
};
