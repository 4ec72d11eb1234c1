#include <string>

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

// Err, Erl and Error.

namespace {

int16_t err(orxContext& context) {
    return context.Thread()->error.code;
}

void setErr(orxContext& context, int16_t number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    context.Thread()->error.code = number;
}

int32_t erl(orxContext& context) {
    return context.Thread()->error.line;
}

// The text of the current error has the names that it was raised with.
std::string textOf(orxContext& context, int16_t number) {
    if (number == 0) return "";
    const orxThread::ErrorState& current = context.Thread()->error;
    if (number == current.code && current.text[0]) return current.text;
    return plainErrorText(context, number);
}

std::string lastText(orxContext& context) {
    return textOf(context, context.Thread()->error.code);
}

ORX_DESCR errorText(orxContext& context, int16_t number) {
    return newStringDescr(context, textOf(context, number));
}
ORX_VARIANT errorTextVariant(orxContext& context, int16_t number) {
    return stringVariant(textOf(context, number));
}
ORX_DESCR lastErrorText(orxContext& context) {
    return newStringDescr(context, lastText(context));
}
ORX_VARIANT lastErrorTextVariant(orxContext& context) {
    return stringVariant(lastText(context));
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::Err, err>,
    builtinHandler<Id::SetErr, setErr>,
    builtinHandler<Id::Erl, erl>,
    builtinHandler<Id::ErrorText, errorText>,
    builtinHandler<Id::ErrorTextVariant, errorTextVariant>,
    builtinHandler<Id::LastErrorText, lastErrorText>,
    builtinHandler<Id::LastErrorTextVariant, lastErrorTextVariant>,
};

}  // namespace
