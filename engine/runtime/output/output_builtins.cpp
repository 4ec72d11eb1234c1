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

void BeginOutput(orxContext& context, int16_t fileNumber) {
    bool isEmit = fileNumber == orxOutputStatement::toEmit;
    if (isEmit ? !context.Instance()->callbacks.emit : fileNumber < 1)
        throw orxError(Message::BadFileNameOrNumber);
    orxOutputStatement::Begin(context, fileNumber);
}

void BeginScreenOutput(orxContext& context) {
    orxOutputStatement::Begin(context, orxOutputStatement::toScreen);
}

void EndEmit(orxContext& context, int16_t flags) {
    orxOutputStatement& statement = orxOutputStatement::Running(context);
    orxThread& thread = *context.Thread();
    // Whatever happens now, the procedure must not send the text once more when it ends.
    std::unique_ptr<orxPendingStatement> sent = std::move(thread.interpreter->activation->pending);
    ORX_ERROR answer = statement.Send(static_cast<uint16_t>(flags));
    if (orxIsInterrupted(thread, answer)) thread.interpreter->activation->pending = std::move(sent);
}
void EndOutput(orxContext& context) {
    EndEmit(context, 0);
}

template <typename Number, ORX_VARTYPE type>
void Print(orxContext& context, Number value, int16_t separator) {
    orxOutputStatement& statement = orxOutputStatement::Running(context);
    statement.Print(type, &value);
    statement.PrintSeparator(separator);
}
void PrintText(orxContext& context, const ORX_DESCR& value, int16_t separator) {
    orxOutputStatement& statement = orxOutputStatement::Running(context);
    statement.PrintText(orxTextOf(value));
    statement.PrintSeparator(separator);
}
void PrintVariant(orxContext& context, const ORX_VARIANT& value, int16_t separator) {
    orxOutputStatement& statement = orxOutputStatement::Running(context);
    statement.PrintVariant(value);
    statement.PrintSeparator(separator);
}
void PrintSeparator(orxContext& context, int16_t separator) {
    orxOutputStatement::Running(context).PrintSeparator(separator);
}
void Spc(orxContext& context, int16_t count) {
    orxOutputStatement::Running(context).Spc(count);
}
void Tab(orxContext& context, int16_t target) {
    orxOutputStatement::Running(context).Tab(target);
}

template <typename Number, ORX_VARTYPE type>
void Write(orxContext& context, Number value) {
    orxOutputStatement::Running(context).Write(type, &value);
}
void WriteText(orxContext& context, const ORX_DESCR& value) {
    orxOutputStatement::Running(context).WriteText(orxTextOf(value));
}
void WriteVariant(orxContext& context, const ORX_VARIANT& value) {
    orxOutputStatement::Running(context).WriteVariant(value);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::OutputInit, BeginOutput>,
    orxHandler<orxBuiltinId::ScreenOutputInit, BeginScreenOutput>,
    orxHandler<orxBuiltinId::OutputTerm, EndOutput>,
    orxHandler<orxBuiltinId::OutputTermFlags, EndEmit>,

    orxHandler<orxBuiltinId::PrintInteger, Print<int16_t, ORX_VT_INTEGER>>,
    orxHandler<orxBuiltinId::PrintLong, Print<int32_t, ORX_VT_LONG>>,
    orxHandler<orxBuiltinId::PrintSingle, Print<float, ORX_VT_SINGLE>>,
    orxHandler<orxBuiltinId::PrintDouble, Print<double, ORX_VT_DOUBLE>>,
    orxHandler<orxBuiltinId::PrintCurrency, Print<ORX_CURRENCY, ORX_VT_CURRENCY>>,
    orxHandler<orxBuiltinId::PrintString, PrintText>,
    orxHandler<orxBuiltinId::PrintVariant, PrintVariant>,
    orxHandler<orxBuiltinId::PrintDelimiter, PrintSeparator>,
    orxHandler<orxBuiltinId::Spc, Spc>,
    orxHandler<orxBuiltinId::Tab, Tab>,

    orxHandler<orxBuiltinId::WriteInteger, Write<int16_t, ORX_VT_INTEGER>>,
    orxHandler<orxBuiltinId::WriteLong, Write<int32_t, ORX_VT_LONG>>,
    orxHandler<orxBuiltinId::WriteSingle, Write<float, ORX_VT_SINGLE>>,
    orxHandler<orxBuiltinId::WriteDouble, Write<double, ORX_VT_DOUBLE>>,
    orxHandler<orxBuiltinId::WriteCurrency, Write<ORX_CURRENCY, ORX_VT_CURRENCY>>,
    orxHandler<orxBuiltinId::WriteString, WriteText>,
    orxHandler<orxBuiltinId::WriteVariant, WriteVariant>,
};

}  // namespace
