#pragma once

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/find/ui_find_dialog.h"

class DesignerFrame;
class QPushButton;

// Takes the text and the options of a search, and stays open during it. Its button runs the command Find
// Next, so that the active pane searches.
class FindDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit FindDialog(DesignerFrame& programFrame);

    void done(int result) override;

private:
    void FindNext();
    void KeepText();

    Ui::FindDialog controls;
    QPushButton* findNext;
    DesignerFrame& frame;
};
