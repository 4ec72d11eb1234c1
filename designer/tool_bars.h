#pragma once

#include <string>
#include <vector>

#include "designeragent/commands/command.h"

class FrameActions;
class QMainWindow;
class QToolBar;

// The buttons of the tool bars, their size, and whether they have texts.
struct ToolBarLook {
    std::vector<std::vector<DesignerCommand>> buttons;  // by bar; DesignerCommand::none is a separator
    int iconSize = 18;
    bool hasTexts = false;

    static ToolBarLook Usual();
    void Load();                                        // from the user's settings
    void SaveChanges(const ToolBarLook& former) const;  // another program may have changed the rest
};

// The names of the bars, in their order.
const std::vector<std::string>& toolBarNames();

// The bars of commands in the main window.
class ToolBars {
public:
    ToolBars(QMainWindow& window, const FrameActions& frameActions);

    const ToolBarLook& Look() const { return look; }
    void Show(const ToolBarLook& newLook);

private:
    const FrameActions& actions;
    ToolBarLook look;
    std::vector<QToolBar*> bars;
};
