#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"

class DesignerFrame;
class QPushButton;
namespace Ui {
class FindDialog;
}

// Takes the text and the options of searches, while the user works on. Find Next is the command of that name,
// so that the pane in front looks for the text.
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
