#pragma once

#include <memory>
#include <string>

#include "core/orx.h"

class ActiveDialog;

// What is told about a dialog's events: the macro's function, on a script thread of its own, the host's
// callback, or nobody.
class DialogFunction {
public:
    explicit DialogFunction(ActiveDialog& servedDialog);
    ~DialogFunction();
    DialogFunction(const DialogFunction&) = delete;

    // 0, DialogEnded or ORX_HALTED: the call is over. Anything else: it stands still, and GoOn continues it.
    ORX_ERROR Call(const std::string& control, int16_t action, int32_t value);
    ORX_ERROR GoOn();
    void End();  // with all that its thread does
    bool StandsStill() const { return call != nullptr; }
    int16_t Result() const { return result; }  // of the last call; 0 lets a dialog end

private:
    struct Arguments;

    ORX_ERROR Run();
    ORX_ERROR RunMacro();
    ORX_ERROR AskHost();
    void TakeResult();

    ActiveDialog& dialog;
    bool hasThread = false;
    std::unique_ptr<Arguments> call;  // while it isn't over
    int16_t result = 0;
};
