#pragma once

#include <QListWidget>

#include "editor/dialog_editor/dialog_design.h"

// The controls in the order of Tab, options below their group.
class ControlList : public QListWidget {
    Q_OBJECT

public:
    explicit ControlList(const DialogDesign& shownDesign);
    void Refresh();  // after any change

Q_SIGNALS:
    void wanted(const DialogStep& step);
    void editing();  // the text of the chosen control is to be edited

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Choose();
    void ShowControls();

    const DialogDesign& design;
};
