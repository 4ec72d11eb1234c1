#include "core/errors/error.h"
#include "core/instance/current_guard.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "services/dialogs/active_dialog.h"
#include "services/dialogs/control_search.h"
#include "services/dialogs/input_box.h"

// The exported functions for dialogs.

// ---- Input boxes of the host

static ORX_DESCR ask(orxThread& thread, const ORX_DESCR* prompt, const ORX_DESCR* title,
                     const ORX_DESCR* preset, const int16_t* x, const int16_t* y, uint16_t flags) {
    constexpr uint16_t isHidden = 1;
    auto textOrNone = [](const ORX_DESCR* text) { return text ? textOf(*text) : std::string_view(); };
    return runInputBox(thread, {textOrNone(prompt), textOrNone(title), textOrNone(preset),
                                x ? *x : ORX_CENTRED, y ? *y : ORX_CENTRED, (flags & isHidden) != 0});
}

ORX_DESCR OrxInputBoxCtx(orxContext* context, const ORX_DESCR* prompt, const ORX_DESCR* title,
                         const ORX_DESCR* preset, const int16_t* x, const int16_t* y, uint16_t flags) {
    orxThread* thread = context ? context->Thread() : nullptr;
    if (!thread) return {};
    CurrentGuard current(thread->instance, thread);
    try {
        return ask(*thread, prompt, title, preset, x, y, flags);
    } catch (...) {
        // The error is raised when the host's routine has returned.
        orxError error = caughtError();
        thread->SetError(error.code);
        if (!error.text.empty()) thread->SetText(error.text.c_str());
        return {};
    }
}

ORX_DESCR OrxInputBox(orxInstance* instance, const ORX_DESCR* prompt, const ORX_DESCR* title,
                      const ORX_DESCR* preset, const int16_t* x, const int16_t* y, uint16_t flags) {
    // The box has to be closed when this returns.
    struct NoSuspending {
        explicit NoSuspending(orxInstance& owner) : instance(owner), flags(owner.flags) {
            instance.flags &= ~uint32_t{ORX_INSTANCE_SUSPEND_DIALOGS};
        }
        ~NoSuspending() { instance.flags = flags; }
        orxInstance& instance;
        uint32_t flags;
    };
    orxThread* thread = nullptr;
    ORX_DESCR answer{};
    try {
        thread = orxThread::Create(*instance, 0);
        CurrentGuard current(*instance, thread);
        NoSuspending guard(*instance);
        answer = ask(*thread, prompt, title, preset, x, y, flags);
    } catch (...) {
        orxError error = caughtError();
        instance->SetLastError(error.code, error.text.empty() ? nullptr : error.text.c_str());
    }
    if (thread) orxThread::Kill(thread);
    return answer;
}

ORX_ERROR OrxInputBoxB(orxInstance* instance, ORX_DESCR* result, const ORX_DESCR* prompt,
                       const ORX_DESCR* title, const ORX_DESCR* preset, const int16_t* x, const int16_t* y,
                       uint16_t flags) {
    if (result->length) OrxFreeDescr(result);
    *result = OrxInputBox(instance, prompt, title, preset, x, y, flags);
    return 0;
}

// ---- Callbacks

ORX_ERROR OrxSetDlgIndirectCallBack(orxInstance* instance, ORX_DIALOGCREATE_CALLBACK callback) {
    instance->callbacks.createDialog = callback;
    return 0;
}
ORX_ERROR OrxGetDlgIndirectCallBack(orxInstance* instance, ORX_DIALOGCREATE_CALLBACK* callback) {
    *callback = instance->callbacks.createDialog;
    return 0;
}
ORX_ERROR OrxSetDlgFuncCallBack(orxInstance* instance, ORX_DIALOGFUNC_CALLBACK callback) {
    instance->callbacks.dialogFunction = callback;
    return 0;
}
ORX_ERROR OrxGetDlgFuncCallBack(orxInstance* instance, ORX_DIALOGFUNC_CALLBACK* callback) {
    *callback = instance->callbacks.dialogFunction;
    return 0;
}

ORX_ERROR OrxIniDlgFuncThread(orxContext* context, orxThread* thread) {
    orxThread* shower = context ? context->Thread() : nullptr;
    if (!context || (shower && !shower->shownDialog)) return Message::BadContext;
    if (!shower) return Message::RequestNotApplicable;
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    thread->ServeDialogOf(shower);
    thread->parentWindow = shower->parentWindow;
    return 0;
}

ORX_ERROR OrxFinDlgFuncThread(orxThread* thread) {
    if (!orxThread::IsValid(thread) || !thread->dialogOwner) return Message::BadThread;
    thread->ServeDialogOf(nullptr);
    return 0;
}

// ---- Open dialogs

ORX_ERROR OrxSetDialogLong(ORX_WINDOW dialog, ORX_LONG value) {
    if (ActiveDialog* active = ActiveDialog::Find(dialog)) active->hostValue = value;
    return 0;
}
ORX_ERROR OrxGetDialogLong(ORX_WINDOW dialog, ORX_LONG* value) {
    const ActiveDialog* active = ActiveDialog::Find(dialog);
    *value = active ? active->hostValue : 0;
    return 0;
}

ORX_ERROR OrxGetDlgContext(ORX_WINDOW dialog, orxContext** context) {
    constexpr ORX_ERROR noDialog = 1;
    ActiveDialog* active = ActiveDialog::Find(dialog);
    *context = active ? &active->thread : nullptr;
    return active ? ORX_ERROR{0} : noDialog;
}

int16_t OrxDlgGetControlId(void*, ORX_WINDOW dialog, const char* name, int32_t* id) {
    constexpr int16_t notFound = -1;
    ActiveDialog* active = ActiveDialog::Find(dialog);
    if (!active) return notFound;
    try {
        const ControlRecord* control = findControl(active->record, name).control;
        if (control) *id = control->id;
        return control ? int16_t{0} : notFound;
    } catch (const orxError&) {
        return notFound;
    }
}
