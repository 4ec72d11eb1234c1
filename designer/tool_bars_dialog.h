#pragma once

#include "designer/tool_bars.h"
#include "designer/ui_tool_bars_dialog.h"
#include "designeragent/windows/designer_dialog.h"

// Lets the user choose the buttons of the tool bars, their size, and whether they have texts.
class ToolBarsDialog : public DesignerDialog {
    Q_OBJECT

public:
    ToolBarsDialog(QWidget* parent, const ToolBarLook& present, const FrameActions& frameActions);

    ToolBarLook Look() const;

private:
    void ShowBar(int bar);
    void TakeBar();

    Ui::ToolBarsDialog controls;
    const FrameActions& actions;
    ToolBarLook look;
    int shownBar = 0;
};
