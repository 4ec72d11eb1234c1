/*
 * Declares a button that its mnemonic clicks, but that leaves Return and Enter unhandled.
 */
#pragma once

#include <QPushButton>

#include "windows/dialogs/controls/prompt_button.h"

class PushButton : public PromptButton<QPushButton> {
public:
    using PromptButton::PromptButton;

    bool FitsInto(QSize room) const override;

private:
    void keyPressEvent(QKeyEvent* event) override;
};
