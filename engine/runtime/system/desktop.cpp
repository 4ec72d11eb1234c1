/*
 * Hands three macro functions to callbacks that the host keeps in the instance's desktop table.
 * Calls go through the running interpreter's CallHost with the instance as first argument, and ask
 * brings back the answer of a callback that has one.
 */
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

// Pauses, so that a loop of DoEvents doesn't use all processor time.
constexpr auto idleTime = std::chrono::milliseconds(1);

template <typename... Arguments, typename... Given>
int16_t ask(orxContext& context, int16_t (*hook)(orxInstance*, Arguments...), Given... arguments) {
    int16_t answer = 0;
    // The lambda has no result of its own, so the answer comes out through the captured variable.
    context.Thread()->interpreter->CallHost([&] { answer = hook(context.Instance(), arguments...); });
    return answer;
}

int16_t doEvents(orxContext& context) {
    // Any nonzero answer skips the pause.
    bool anyWaited = ask(context, context.Instance()->callbacks.desktop.dispatch);
    if (!anyWaited) std::this_thread::sleep_for(idleTime);
    return 0;
}

void appActivate(orxContext& context, const ORX_DESCR& title) {
    // The host gets a C string, which needs the zero that this copy adds.
    std::string text(textOf(title));
    if (text.empty() || !ask(context, context.Instance()->callbacks.desktop.activate, text.c_str()))
        throw illegalCall("no window has this title");
}

void beep(orxContext& context) {
    context.Thread()->interpreter->CallHost(
        [&] { context.Instance()->callbacks.desktop.beep(context.Instance()); });
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::DoEvents, doEvents>,
    builtinHandler<BuiltinId::AppActivate, appActivate>,
    builtinHandler<BuiltinId::Beep, beep>,
};

}  // namespace
