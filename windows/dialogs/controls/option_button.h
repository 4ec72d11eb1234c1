#pragma once

#include <QRadioButton>

#include "windows/dialogs/controls/prompt_button.h"

// A radio button. Tab stops once at its group, and arrow keys choose in it.
class OptionButton : public PromptButton<QRadioButton> {
public:
    using PromptButton::PromptButton;

    int Value() const override { return isChecked(); }
    bool SetValue(int value) override;
    bool FitsInto(QSize room) const override;

    static void SetTabStop(const QButtonGroup& group);

private:
    void keyPressEvent(QKeyEvent* event) override;
    void ChooseOther(int step);
};
