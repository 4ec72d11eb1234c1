/*
 * Carries text between a macro and its host. userIO calls the host's callback, or shows boxes if
 * there is none, and emitText hands output to another callback. Both lend the text as a HostText
 * and make the call through the interpreter's CallHost. isInterrupted then turns the answer into
 * the state of the thread.
 */
#include "runtime/console/user_io.h"

#include "core/errors/error.h"
#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "core/memory/heap.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/interpreter.h"
#include "services/dialogs/input_box.h"
#include "services/dialogs/message_box.h"

namespace {

// A text for a callback of the host, valid during the call.
class HostText {
public:
    HostText(orxThread& thread, std::string_view text) {
        // An empty text needs no memory; the descriptor stays zeroed, and the destructor gets a
        // null pointer.
        if (text.empty()) return;
        auto* characters = static_cast<char*>(thread.Heap().Alloc(text.size() + 1));
        if (!characters) throw orxError(Message::OutOfMemory);
        text.copy(characters, text.size());
        descriptor = {0, static_cast<uint16_t>(text.size()), characters};
    }
    ~HostText() { orxHeap::Free(descriptor.data); }
    // A copy would free the same characters a second time.
    HostText(const HostText&) = delete;
    HostText& operator=(const HostText&) = delete;

    ORX_DESCR descriptor{};
};

// For a host without a console: shows each line in a message box.
ORX_ERROR useBoxes(orxThread& thread, std::string_view text, std::string* reply) {
    if (!mayHaveWindows(thread.instance))
        throw orxError(Message::InternalError,
                       std::string(reply ? "Input" : "Print") +
                           " needs a host that called OrxSetUserIOCallBack or OrxAllowWindows");
    if (!reply) {
        showMessageBox(thread, text, 0, {});
        return 0;
    }
    ORX_DESCR answer = runInputBox(thread, {.prompt = text});
    *reply = textOf(answer);
    // The reply has its own copy by now, so the box's text can go.
    OrxFreeDescr(&answer);
    return 0;
}

}  // namespace

ORX_ERROR userIO(orxThread& thread, std::string_view text, std::string* reply) {
    const auto callback = thread.instance.callbacks.userIo;
    if (!callback) return useBoxes(thread, text, reply);
    HostText shown(thread, text);
    ORX_DESCR answered{};
    // A null place means that no answer is wanted, so one callback serves for output and input.
    ORX_DESCR* place = reply ? &answered : nullptr;
    ORX_ERROR answer = 0;
    // Only callbacks with a context are told that a request is repeated.
    if (!callback.TakesContext()) thread.suspendState &= ~orxThread::Resuming;
    thread.interpreter->CallHost([&] {
        answer = callback.TakesContext() ? callback.WithContext()(&shown.descriptor, place, &thread)
                                         : callback.Plain()(&shown.descriptor, place);
    });
    if (reply) *reply = textOf(answered);
    // Other answers of the host are dropped and count as success.
    return answer == ORX_INTERRUPTED ? answer : ORX_ERROR{0};
}

void emitText(orxThread& thread, std::string_view text, uint16_t flags) {
    // Only the low four bits reach the host: flags of 0x13 arrive as 3.
    constexpr uint16_t hostFlags = 0xf;
    HostText shown(thread, text);
    thread.suspendState &= ~orxThread::Resuming;
    thread.interpreter->CallHost(
        [&] { thread.instance.callbacks.emit(&thread, &shown.descriptor, flags & hostFlags); });
}

bool isInterrupted(orxThread& thread, ORX_ERROR answer) {
    if (answer == ORX_INTERRUPTED) thread.Suspend();
    // The state decides, not the answer, so a thread that was already suspended counts too, even
    // with an answer of 0.
    return thread.suspendState & orxThread::Suspended;
}
