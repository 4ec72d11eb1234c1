#pragma once

#include <memory>
#include <string>

#include "core/orx.h"

class ActiveDialog;

// Calls the function of a dialog for its events: one of the macro, on a script thread of its own, or the
// host's callback.
class DialogFunction {
public:
    explicit DialogFunction(ActiveDialog& servedDialog);
    ~DialogFunction();
    DialogFunction(const DialogFunction&) = delete;

    // 0, DialogEnded or ORX_HALTED: the call has ended. Otherwise it is suspended, and GoOn continues it.
    ORX_ERROR Call(const std::string& control, int16_t action, int32_t value);
    ORX_ERROR GoOn();
    void End();  // and its thread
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
    std::unique_ptr<Arguments> call;  // until it has ended
    int16_t result = 0;
};
