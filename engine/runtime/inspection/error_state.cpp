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

int16_t Err(orxContext& context) {
    return context.Thread()->error.code;
}

void SetErr(orxContext& context, int16_t number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    context.Thread()->error.code = number;
}

int32_t Erl(orxContext& context) {
    return context.Thread()->error.line;
}

// The current error keeps the names that its message was raised with, also when a macro has forgotten it.
std::string TextOf(orxContext& context, int16_t number) {
    if (number == 0) return "";
    const orxThread::ErrorState& current = context.Thread()->error;
    if (number == current.code && current.text[0]) return current.text;
    return orxPlainErrorText(context, number);
}

std::string LastText(orxContext& context) {
    return TextOf(context, context.Thread()->error.code);
}

ORX_DESCR ErrorText(orxContext& context, int16_t number) {
    return NewStringDescr(context, TextOf(context, number));
}
ORX_VARIANT ErrorTextVariant(orxContext& context, int16_t number) {
    return orxStringVariant(TextOf(context, number));
}
ORX_DESCR LastErrorText(orxContext& context) {
    return NewStringDescr(context, LastText(context));
}
ORX_VARIANT LastErrorTextVariant(orxContext& context) {
    return orxStringVariant(LastText(context));
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::Err, Err>,
    orxHandler<Id::SetErr, SetErr>,
    orxHandler<Id::Erl, Erl>,
    orxHandler<Id::ErrorText, ErrorText>,
    orxHandler<Id::ErrorTextVariant, ErrorTextVariant>,
    orxHandler<Id::LastErrorText, LastErrorText>,
    orxHandler<Id::LastErrorTextVariant, LastErrorTextVariant>,
};

}  // namespace
