#include "platform/desktop.h"

#include <chrono>
#include <thread>

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/interpreter.h"
#include "platform/text.h"
#include "runtime/builtins/adapter.h"

// DoEvents, AppActivate and Beep.

namespace {

// A macro that waits in a loop of DoEvents shall leave the processor to others.
constexpr auto idleTime = std::chrono::milliseconds(100);

int16_t DoEvents(orxContext& context) {
    bool anyWaited = false;
    context.Thread()->interpreter->CallHost([&] { anyWaited = platform::desktop().dispatch(); });
    if (!anyWaited) std::this_thread::sleep_for(idleTime);
    return 0;
}

void AppActivate(orxContext&, const ORX_DESCR& title) {
    std::string text = platform::toUtf8(orxTextOf(title));
    if (text.empty() || !platform::desktop().activate(text)) throw orxError(5);
}

void Beep(orxContext&) {
    platform::desktop().beep();
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::DoEvents, DoEvents>,
    orxHandler<orxBuiltinId::AppActivate, AppActivate>,
    orxHandler<orxBuiltinId::Beep, Beep>,
};

}  // namespace
