/*
 * Adds grey as a third state to the value of a check box, which clicks reach only while it is
 * tristate.
 */
#pragma once

#include <QCheckBox>

#include "windows/dialogs/controls/prompt_button.h"

// Its value is 0, 1 or -1 for grey.
class CheckBox : public PromptButton<QCheckBox> {
public:
    using PromptButton::PromptButton;

    int Value() const override;
    bool SetValue(int value) override;
    bool FitsInto(QSize room) const override;

private:
    void nextCheckState() override;
};
