#include "services/dialogs/dialog_function.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "runtime/builtins/arguments.h"
#include "services/dialogs/active_dialog.h"

// The arguments of a call, as Variants where the function declares them so.
struct DialogFunction::Arguments {
    Arguments(orxThread& caller, const std::string& name, int16_t calledAction, int32_t calledValue)
        : context(caller), control(name), action(calledAction), value(calledValue) {}
    ~Arguments() {
        OrxFreeDescr(&controlText);
        for (ORX_VARIANT& variant : variants) clearVariant(context, variant);
    }
    Arguments(const Arguments&) = delete;

    // The addresses for the call, beginning with the result.
    void Prepare(const std::vector<ORX_DATATYPE>& types) {
        controlText = newStringDescr(context, control);
        variants[1] = stringVariant(control);
        variants[2] = integerVariant(action);
        variants[3] = longVariant(value);
        void* plain[] = {&result, &controlText, &action, &value};
        for (std::size_t i = 0; i < std::size(places); i++)
            places[i] = types[i] == ORX_DATATYPE_VARIANT ? &variants[i] : plain[i];
    }

    orxThread& context;
    std::string control;
    int16_t action;
    int32_t value;
    int16_t result = 0;
    ORX_DESCR controlText{};
    ORX_VARIANT variants[4]{};
    void* places[4]{};
    bool hasBegun = false;
};

namespace {

// While the function runs, suspending or halting the dialog's thread applies to the function.
class ForwardedRequests {
public:
    ForwardedRequests(orxThread& showingThread, orxThread& functionThread)
        : shower(showingThread),
          function(functionThread),
          callback(shower.stateCallback),
          data(shower.stateCallbackData) {
        OrxSetThreadStateCallBack(&shower, Forward, this, nullptr);
    }
    ~ForwardedRequests() { OrxSetThreadStateCallBack(&shower, callback, data, nullptr); }
    ForwardedRequests(const ForwardedRequests&) = delete;

private:
    static ORX_ERROR Forward(int16_t kind, orxContext* context, void* data) {
        constexpr int16_t suspended = 2, halted = 3;
        auto& self = *static_cast<ForwardedRequests*>(data);
        ORX_ERROR refusal = 0;
        if (kind == suspended) refusal = self.function.Suspend();
        if (kind == halted) refusal = self.function.Halt();
        if (refusal || !self.callback) return refusal;
        return self.callback(kind, context, self.data);
    }

    orxThread& shower;
    orxThread& function;
    ORX_THREADSTATE_CALLBACK callback;
    void* data;
};

}  // namespace

DialogFunction::DialogFunction(ActiveDialog& servedDialog) : dialog(servedDialog) {
    if (dialog.record.reportsToHost || !dialog.record.HasFunction()) return;
    orxThread* thread = orxThread::Create(dialog.thread.instance, 0);
    thread->parentWindow = dialog.thread.parentWindow;
    thread->ServeDialogOf(&dialog.thread);
    hasThread = true;
}

DialogFunction::~DialogFunction() {
    End();
}

void DialogFunction::End() {
    orxThread* thread = dialog.thread.dialogFunction;
    if (!thread) return;
    thread->ServeDialogOf(nullptr);  // a thread of the host goes on without the dialog
    if (hasThread) orxThread::Kill(thread);
}

ORX_ERROR DialogFunction::Call(const std::string& control, int16_t action, int32_t value) {
    result = 0;
    if (!dialog.record.HasFunction()) return 0;
    call = std::make_unique<Arguments>(dialog.thread, control, action, value);
    if (hasThread) call->Prepare(dialog.record.types);
    return Run();
}

ORX_ERROR DialogFunction::GoOn() {
    return Run();
}

ORX_ERROR DialogFunction::Run() {
    ORX_ERROR status = 0;
    dialog.windows.holdInput(dialog.window, 1);
    dialog.thread.interpreter->CallHost([&] { status = hasThread ? RunMacro() : AskHost(); });
    bool isOver = status == 0 || status == Message::DialogEnded || status == ORX_HALTED;
    if (!isOver) return status;
    if (status == 0) TakeResult();
    call.reset();
    dialog.windows.holdInput(dialog.window, 0);
    return status;
}

ORX_ERROR DialogFunction::RunMacro() {
    orxThread* thread = dialog.thread.dialogFunction;
    if (!thread) return 0;  // the host ended it
    ForwardedRequests forwarded(dialog.thread, *thread);
    if (std::exchange(call->hasBegun, true)) {
        ORX_ERROR status = thread->Resume(dialog.thread.resumeMode);
        return status == Message::ResumeWithoutError ? ORX_ERROR{0} : status;
    }
    void* object = nullptr;
    dialog.thread.GetObjectData(object);
    return thread->CallProc(dialog.record.module, uint16_t(dialog.record.procedure), call->places, object);
}

ORX_ERROR DialogFunction::AskHost() {
    ORX_DIALOGFUNC_CALLBACK callback = dialog.thread.instance.callbacks.dialogFunction;
    if (!callback) return 0;
    void* object = nullptr;
    dialog.thread.GetObjectData(object);
    call->result = 0;
    ORX_ERROR status =
        callback(&dialog.thread, call->control.c_str(), call->action, call->value, &call->result,
                 dialog.record.module, uint16_t(dialog.record.procedure), object);
    bool isSuspended = dialog.thread.suspendState & orxThread::Suspended;
    return isSuspended && !status ? ORX_INTERRUPTED : status;
}

// 0 for a value that isn't a number.
void DialogFunction::TakeResult() {
    result = call->result;
    if (!hasThread || dialog.record.types[0] != ORX_DATATYPE_VARIANT) return;
    ScopedVariant number(dialog.thread);
    bool isNumber = !changeVariantType(dialog.thread, number.variant, call->variants[0], ORX_VT_INTEGER);
    result = isNumber ? number.variant.asInteger : int16_t{0};
}
