#include "services/dialogs/run_dialog.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "services/dialogs/active_dialog.h"

static void checkNesting(orxThread& thread) {
    const ActiveDialog* served = thread.ServedDialog();
    if (served && served->isMovingFocus) throw orxError(Message::FocusIsChanging);
    int depth = 0;
    for (const orxThread* outer = thread.dialogOwner; outer; outer = outer->dialogOwner) depth++;
    if (depth > thread.instance.dialogLimit) throw orxError(Message::TooManyDialogs);
}

// The dialog of this routine that was open when the thread was suspended.
static std::unique_ptr<ActiveDialog> takeSuspended(orxThread& thread) {
    void* dialog = nullptr;
    if (thread.suspendState & orxThread::Resuming) thread.PopSuspendData(dialog);
    thread.suspendState &= uint16_t(~orxThread::Resuming);
    return std::unique_ptr<ActiveDialog>(static_cast<ActiveDialog*>(dialog));
}

static ORX_ERROR closeSuspended(orxContext*, void* dialog) {
    delete static_cast<ActiveDialog*>(dialog);
    return 0;
}

std::optional<DialogResult> runDialog(orxThread& thread, const std::function<DialogRecord()>& make,
                                      void* variable) {
    std::unique_ptr<ActiveDialog> dialog = takeSuspended(thread);
    if (!dialog) {
        checkNesting(thread);
        DialogRecord record = make();
        if (!record.hasButton) throw orxError(Message::PushButtonRequired);
        dialog = std::make_unique<ActiveDialog>(thread, std::move(record), DialogValues(variable));
    }
    ORX_ERROR status = 0;
    {
        CallLocksPause othersWork;
        status = dialog->Run();
    }
    if (thread.suspendState & orxThread::Suspended) {
        thread.PushSuspendData(dialog.release(), closeSuspended);
        return std::nullopt;
    }
    if (status == Message::DialogEnded) {
        dialog->CollectValues();
    } else if (status && !thread.HasError()) {  // an error of the thread is raised by the interpreter
        orxError error(status);
        error.trappable = status > 0;
        throw error;
    }
    return DialogResult{dialog->result, dialog->isCancelled, dialog->enteredText};
}
