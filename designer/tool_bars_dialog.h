#pragma once

#include <memory>

#include "designer/tool_bars.h"
#include "designeragent/windows/designer_dialog.h"

namespace Ui {
class ToolBarsDialog;
}

// Lets the user choose the buttons of the tool bars, their size, and whether they have texts.
class ToolBarsDialog : public DesignerDialog {
    Q_OBJECT

public:
    ToolBarsDialog(QWidget* parent, const ToolBarLook& present, const FrameActions& frameActions);
    ~ToolBarsDialog() override;

    ToolBarLook Look() const;

private:
    void ShowBar(int bar);
    void TakeBar();

    std::unique_ptr<Ui::ToolBarsDialog> controls;
    const FrameActions& actions;
    ToolBarLook look;
    int shownBar = 0;
};
