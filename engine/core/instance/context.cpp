#include "core/instance/context.h"

#include <utility>

#include "core/errors/error.h"
#include "core/errors/error_text.h"

namespace {

class LockedContext {
public:
    explicit LockedContext(orxContext& lockedContext) : context(lockedContext) { context.Lock(); }
    ~LockedContext() { context.Unlock(); }

private:
    orxContext& context;
};

}  // namespace

ORX_ERROR orxContext::GetStatementOffset(uint16_t&) {
    return Message::RequestNotApplicable;
}
ORX_ERROR orxContext::SetStatementOffset(uint16_t) {
    return Message::RequestNotApplicable;
}
ORX_ERROR orxContext::GetObjectData(void*&) {
    return Message::RequestNotApplicable;
}
ORX_ERROR orxContext::GetModule(ORX_MODULE&) {
    return Message::RequestNotApplicable;
}
ORX_ERROR orxContext::GetClassOfMe(ORX_DATATYPE&) {
    return Message::RequestNotApplicable;
}
ORX_ERROR orxContext::GetClassName(const char*&) {
    return Message::RequestNotApplicable;
}

void orxContext::Store(StoredError error) {
    stored = std::move(error);
    hasError.store(stored.code != 0, std::memory_order_relaxed);
}

ORX_ERROR orxContext::SetError(int16_t code, bool keepText) {
    LockedContext lock(*this);
    if (stored.priority > 0) return Message::EarlierErrorKept;
    if (readOnly) return Message::ContextIsReadOnly;
    Store({code, 0, 0, keepText ? std::move(stored.text) : std::string()});
    return 0;
}

ORX_ERROR orxContext::SetText(const char* text) {
    LockedContext lock(*this);
    if (stored.priority > 0) return Message::EarlierErrorKept;
    stored.text = std::string_view(text ? text : "").substr(0, storedTextLimit);
    stored.priority = 0;
    return 0;
}

ORX_ERROR orxContext::SetErrorInfo(StoredError error) {
    LockedContext lock(*this);
    if (error.priority < stored.priority) return Message::EarlierErrorKept;
    if (error.text.size() > storedTextLimit) error.text.resize(storedTextLimit);
    Store(std::move(error));
    ErrorStored();
    return 0;
}

int16_t orxContext::ErrorCode() {
    if (!HasError()) return 0;
    LockedContext lock(*this);
    return stored.code;
}

StoredError orxContext::TakeError() {
    LockedContext lock(*this);
    StoredError taken = std::move(stored);
    Store({});
    return taken;
}

template <typename Value>
static ORX_ERROR giveUnlessNull(Value* value, void* argument) {
    if (!value) return Message::RequestNotApplicable;
    *static_cast<Value**>(argument) = value;
    return 0;
}

static ORX_ERROR setErrorInfo(orxContext& context, const ORX_CONTEXT_ERROR& error) {
    return context.SetErrorInfo({error.code, error.priority, error.extra, error.text ? error.text : ""});
}

static ORX_ERROR answerRequest(orxContext& context, int16_t request, void* argument) {
    switch (request) {
        case ORX_CONTEXT_INSTANCE: return giveUnlessNull(context.Instance(), argument);
        case ORX_CONTEXT_THREAD: return giveUnlessNull(context.Thread(), argument);
        case ORX_CONTEXT_SETERROR: return context.SetError(*static_cast<ORX_ERROR*>(argument));
        case ORX_CONTEXT_SETTEXT: return context.SetText(static_cast<const char*>(argument));
        case ORX_CONTEXT_SETERRORKEEPTEXT: return context.SetError(*static_cast<ORX_ERROR*>(argument), true);
        case ORX_CONTEXT_MODULE: return context.GetModule(*static_cast<ORX_MODULE*>(argument));
        case ORX_CONTEXT_CLASS: return context.GetClassOfMe(*static_cast<ORX_DATATYPE*>(argument));
        case ORX_CONTEXT_CLASSNAME: return context.GetClassName(*static_cast<const char**>(argument));
        case ORX_CONTEXT_GETERROR: *static_cast<ORX_ERROR*>(argument) = context.ErrorCode(); return 0;
        case ORX_CONTEXT_GETSTATEMENT: return context.GetStatementOffset(*static_cast<uint16_t*>(argument));
        case ORX_CONTEXT_SETSTATEMENT: return context.SetStatementOffset(*static_cast<uint16_t*>(argument));
        case ORX_CONTEXT_OBJECTDATA: return context.GetObjectData(*static_cast<void**>(argument));
        case ORX_CONTEXT_SETERRORINFO:
            return setErrorInfo(context, *static_cast<const ORX_CONTEXT_ERROR*>(argument));
        default: return Message::IllegalRequest;
    }
}

ORX_ERROR OrxContext(orxContext* context, int16_t request, void* argument) {
    if (!context) return Message::BadContext;
    return resultOf([&] { return answerRequest(*context, request, argument); });
}
