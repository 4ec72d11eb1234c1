/*
 * Carries out the calls that make up an output statement. A start call stores an OutputStatement
 * as the pending statement of the running procedure, and each item call finds it again through
 * OutputStatement::Running, so an item without a start raises an error there. Items only collect
 * text. The end call takes the statement out of the procedure and sends what was collected to the
 * file, the screen or the emit callback.
 */
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"
#include "runtime/console/user_io.h"
#include "runtime/output/output_statement.h"

// The compiler turns Print, Write and Emit into one call for the start, one for each item and one for the
// end.

namespace {

// Emit needs a callback in the instance, and every other number must be at least 1. The screen
// can't be chosen here; it has a start call of its own. The check comes before Begin, so a refused
// number leaves the pending statement untouched.
void beginOutput(orxContext& context, int16_t fileNumber) {
    bool isEmit = fileNumber == OutputStatement::toEmit;
    if (isEmit ? !context.Instance()->callbacks.emit : fileNumber < 1)
        throw orxError(Message::BadFileNameOrNumber);
    OutputStatement::Begin(context, fileNumber);
}

void beginScreenOutput(orxContext& context) {
    OutputStatement::Begin(context, OutputStatement::toScreen);
}

void endEmit(orxContext& context, int16_t flags) {
    // The reference stays valid after the move below, because `sent` then owns the same object
    // until this function returns.
    OutputStatement& statement = OutputStatement::Running(context);
    orxThread& thread = *context.Thread();
    // Removed first, so that the end of the procedure doesn't send the text again.
    std::unique_ptr<PendingStatement> sent = std::move(thread.interpreter->activation->pending);
    ORX_ERROR answer = statement.Send(static_cast<uint16_t>(flags));
    // An interrupted send makes the statement pending again instead of destroying it. For the
    // screen, Send has already marked it as shown, so a later End doesn't show the text twice.
    if (isInterrupted(thread, answer)) thread.interpreter->activation->pending = std::move(sent);
}
void endOutput(orxContext& context) {
    endEmit(context, 0);
}

// `Number` and `type` must agree, since Print receives only an address and reads the value
// according to `type`. The separator has to follow the item: a comma fills up to the next zone
// from the column where the item ended.
template <typename Number, ORX_VARTYPE type>
void print(orxContext& context, Number value, int16_t separator) {
    OutputStatement& statement = OutputStatement::Running(context);
    statement.Print(type, &value);
    statement.PrintSeparator(separator);
}
void printText(orxContext& context, const ORX_DESCR& value, int16_t separator) {
    OutputStatement& statement = OutputStatement::Running(context);
    statement.PrintText(textOf(value));
    statement.PrintSeparator(separator);
}
void printVariant(orxContext& context, const ORX_VARIANT& value, int16_t separator) {
    OutputStatement& statement = OutputStatement::Running(context);
    statement.PrintVariant(value);
    statement.PrintSeparator(separator);
}
// For a separator that doesn't follow an item, where there is only a code to pass on.
void printSeparator(orxContext& context, int16_t separator) {
    OutputStatement::Running(context).PrintSeparator(separator);
}
void spc(orxContext& context, int16_t count) {
    OutputStatement::Running(context).Spc(count);
}
void tab(orxContext& context, int16_t target) {
    OutputStatement::Running(context).Tab(target);
}

// Takes no separator, unlike `print`: the statement itself puts commas between Write items. As
// there, `Number` must be the type that `type` names.
template <typename Number, ORX_VARTYPE type>
void write(orxContext& context, Number value) {
    OutputStatement::Running(context).Write(type, &value);
}
void writeText(orxContext& context, const ORX_DESCR& value) {
    OutputStatement::Running(context).WriteText(textOf(value));
}
void writeVariant(orxContext& context, const ORX_VARIANT& value) {
    OutputStatement::Running(context).WriteVariant(value);
}

// The typed Print and Write entries share one template each. Strings and Variants have functions
// of their own, because they arrive as references and not as plain numbers.
const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::OutputInit, beginOutput>,
    builtinHandler<BuiltinId::ScreenOutputInit, beginScreenOutput>,
    builtinHandler<BuiltinId::OutputTerm, endOutput>,
    builtinHandler<BuiltinId::OutputTermFlags, endEmit>,

    builtinHandler<BuiltinId::PrintInteger, print<int16_t, ORX_VT_INTEGER>>,
    builtinHandler<BuiltinId::PrintLong, print<int32_t, ORX_VT_LONG>>,
    builtinHandler<BuiltinId::PrintSingle, print<float, ORX_VT_SINGLE>>,
    builtinHandler<BuiltinId::PrintDouble, print<double, ORX_VT_DOUBLE>>,
    builtinHandler<BuiltinId::PrintCurrency, print<ORX_CURRENCY, ORX_VT_CURRENCY>>,
    builtinHandler<BuiltinId::PrintString, printText>,
    builtinHandler<BuiltinId::PrintVariant, printVariant>,
    builtinHandler<BuiltinId::PrintDelimiter, printSeparator>,
    builtinHandler<BuiltinId::Spc, spc>,
    builtinHandler<BuiltinId::Tab, tab>,

    builtinHandler<BuiltinId::WriteInteger, write<int16_t, ORX_VT_INTEGER>>,
    builtinHandler<BuiltinId::WriteLong, write<int32_t, ORX_VT_LONG>>,
    builtinHandler<BuiltinId::WriteSingle, write<float, ORX_VT_SINGLE>>,
    builtinHandler<BuiltinId::WriteDouble, write<double, ORX_VT_DOUBLE>>,
    builtinHandler<BuiltinId::WriteCurrency, write<ORX_CURRENCY, ORX_VT_CURRENCY>>,
    builtinHandler<BuiltinId::WriteString, writeText>,
    builtinHandler<BuiltinId::WriteVariant, writeVariant>,
};

}  // namespace
