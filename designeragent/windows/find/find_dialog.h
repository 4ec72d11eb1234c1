#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"

class DesignerFrame;
class QPushButton;
namespace Ui {
class FindDialog;
}

// Takes the text and the options of a search, and stays open during it. Its button runs the command Find
// Next, so that the active pane searches.
class FindDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit FindDialog(DesignerFrame& programFrame);
    ~FindDialog() override;

    void done(int result) override;

private:
    void FindNext();
    void KeepText();

    std::unique_ptr<Ui::FindDialog> controls;
    QPushButton* findNext;
    DesignerFrame& frame;
};
