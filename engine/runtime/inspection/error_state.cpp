/*
 * Reads and sets the error state of the context's thread, and finds the text for an error number,
 * either in that state or through plainErrorText.
 */
#include <string>

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "runtime/builtins/adapter.h"

// Err, Erl and Error.

namespace {

int16_t err(orxContext& context) {
    return context.Thread()->error.code;
}

void setErr(orxContext& context, int16_t number) {
    // Refused before anything is stored, so the current code stays.
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    context.Thread()->error.code = number;
}

int32_t erl(orxContext& context) {
    return context.Thread()->error.line;
}

// The text of the current error has the names that it was raised with.
std::string errorText(orxContext& context, int16_t number) {
    if (number == 0) return "";
    const orxThread::ErrorState& current = context.Thread()->error;
    // The stored text counts only for the current code and only if it isn't empty. Each other
    // number gets its plain text.
    if (number == current.code && current.text[0]) return current.text;
    return plainErrorText(context, number);
}

std::string lastErrorText(orxContext& context) {
    // Without a current error the code is 0, which gives empty text.
    return errorText(context, context.Thread()->error.code);
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::Err, err>,
    builtinHandler<Id::SetErr, setErr>,
    builtinHandler<Id::Erl, erl>,
    builtinHandler<Id::ErrorText, errorText>,
    builtinHandler<Id::ErrorTextVariant, errorText>,
    builtinHandler<Id::LastErrorText, lastErrorText>,
    builtinHandler<Id::LastErrorTextVariant, lastErrorText>,
};

}  // namespace
