#include <chrono>
#include <thread>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/interpreter.h"
#include "runtime/builtins/adapter.h"

// DoEvents, AppActivate and Beep.

namespace {

// A macro that waits in a loop of DoEvents shall leave the processor to others.
constexpr auto idleTime = std::chrono::milliseconds(100);

template <typename... Arguments, typename... Given>
int16_t Ask(orxContext& context, int16_t (*hook)(orxInstance*, Arguments...), Given... arguments) {
    int16_t answer = 0;
    context.Thread()->interpreter->CallHost([&] { answer = hook(context.Instance(), arguments...); });
    return answer;
}

int16_t DoEvents(orxContext& context) {
    bool anyWaited = Ask(context, context.Instance()->callbacks.desktop.dispatch);
    if (!anyWaited) std::this_thread::sleep_for(idleTime);
    return 0;
}

void AppActivate(orxContext& context, const ORX_DESCR& title) {
    std::string text(orxTextOf(title));
    if (text.empty() || !Ask(context, context.Instance()->callbacks.desktop.activate, text.c_str()))
        throw orxError(Message::IllegalFunctionCall);
}

void Beep(orxContext& context) {
    context.Thread()->interpreter->CallHost(
        [&] { context.Instance()->callbacks.desktop.beep(context.Instance()); });
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::DoEvents, DoEvents>,
    orxHandler<orxBuiltinId::AppActivate, AppActivate>,
    orxHandler<orxBuiltinId::Beep, Beep>,
};

}  // namespace
