#include "services/automation/object_calls.h"

#include <chrono>
#include <thread>

#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"

namespace {

ORX_ERROR errorOf(ORX_MEMBER_RESULT answer) {
    switch (answer) {
        case ORX_MEMBER_UNKNOWN: return Message::NoSuchMember;
        case ORX_MEMBER_UNKNOWN_ARGUMENT:
        case ORX_MEMBER_WRONG_TYPE: return Message::ArgumentTypeMismatch;
        case ORX_MEMBER_BAD_VARIANT:
        case ORX_MEMBER_WRONG_COUNT:
        case ORX_MEMBER_NO_NAMES: return Message::ObjectError;
        case ORX_MEMBER_OVERFLOW: return Message::Overflow;
        default: return 0;
    }
}

}  // namespace

bool oleRetryRejected(orxContext& context) {
    constexpr auto pause = std::chrono::milliseconds(5);
    orxThread* thread = context.Thread();
    auto mustStop = [thread] { return thread->haltRequested || thread->suspendState & orxThread::Suspended; };
    if (!thread || mustStop()) return false;
    thread->interpreter->CallHost(
        [&] { context.Instance()->callbacks.desktop.dispatch(context.Instance()); });
    if (mustStop()) return false;
    std::this_thread::sleep_for(pause);
    return true;
}

bool oleInvoke(orxContext& context, OrxAutomationObject& object, const ORX_MEMBER_CALL& call,
               const char* separator) {
    ORX_MEMBER_RESULT answer;
    try {
        do answer = object.Invoke(call);
        while (answer == ORX_MEMBER_BUSY && oleRetryRejected(context));
    } catch (const OrxObjectError& failure) {
        oleReportFailure(context, failure.number, failure, separator);
        return false;
    }
    if (ORX_ERROR error = errorOf(answer)) oleReportError(context, error);
    return answer == ORX_MEMBER_DONE;
}

OrxAutomationObject* automationObjectAt(void* address) {
    return dynamic_cast<OrxAutomationObject*>(static_cast<OrxObject*>(address));
}

void oleReportFailure(orxContext& context, ORX_ERROR code, const OrxObjectError& failure,
                      const char* separator) {
    if (context.HasError()) return;
    bool hasBoth = !failure.source.empty() && !failure.text.empty();
    context.SetErrorInfo(
        {.code = code,
         .text = platform::engineTextOf(failure.source + (hasBoth ? separator : "") + failure.text)});
}

void oleReportError(orxContext& context, ORX_ERROR code, int32_t text) {
    if (context.HasError()) return;
    context.SetErrorInfo({.code = code, .text = text ? context.Instance()->Text(text) : ""});
}
