#include "core/errors/error.h"
#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/interpreter.h"
#include "runtime/builtins/adapter.h"
#include "services/keys/key_text.h"

namespace {

// All instances of the process share one keyboard.
constinit orxInstance* player = nullptr;  // the last one that sent keys

const char* faultIn(KeyTextError error) {
    switch (error) {
        case KeyTextError::OpenBrace: return "a '}' is missing";
        case KeyTextError::UnknownKey: return "no key has the name between the braces";
        case KeyTextError::OpenGroup: return "a ')' is missing";
        default: return "a key is pressed once or more";
    }
}

// An error in the text also cancels the keys that are being sent.
void sendKeys(orxContext& context, const ORX_DESCR& text, int16_t waits) {
    orxInstance& instance = *context.Instance();
    std::vector<QueuedKey> queue;
    if (KeyTextError error = preprocessKeys(textOf(text), queue); error != KeyTextError::None) {
        if (const ORX_WINDOWS* windows = loadedWindows(instance)) windows->stopKeys();
        throw illegalCall(faultIn(error));
    }
    if (queue.empty()) return;
    const ORX_WINDOWS& windows = windowsOf(instance);
    std::vector<ORX_KEY> keys = keyEvents(queue);
    player = &instance;
    context.Thread()->hasSentKeys = true;
    auto isHalted = []() -> int16_t {
        const orxThread* thread = orxInstance::CurrentThread();
        return thread && thread->haltRequested;
    };
    context.Thread()->interpreter->CallHost(
        [&] { windows.playKeys(keys.data(), uint32_t(keys.size()), waits ? +isHalted : nullptr); });
}

// Waits for the keys that were sent last.
ORX_ERROR finishPlaying(orxInstance& instance) {
    if (player != &instance) return 0;
    player = nullptr;
    if (const ORX_WINDOWS* windows = loadedWindows(instance)) {
        windows->playKeys(nullptr, 0, []() -> int16_t { return 0; });
        windows->stopKeys();
    }
    return 0;
}

const InstanceStep finishPlayingStep(InstanceMoment::StopThreads, finishPlaying);

const BuiltinHandlers handlers{builtinHandler<BuiltinId::SendKeys, sendKeys>};

}  // namespace
