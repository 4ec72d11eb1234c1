#include "compiler/emit/print_code.h"

#include <optional>

#include "compiler/parser.h"
#include "core/codes/types.h"

using enum orxBuiltinId;

static std::optional<orxBuiltinId> PrintRow(orxTypeCode type) {
    switch (type) {
        case orxTypeCode::String: return PrintString;
        case orxTypeCode::Variant:
        case orxTypeCode::Date: return PrintVariant;
        case orxTypeCode::Integer:
        case orxTypeCode::Condition: return PrintInteger;
        case orxTypeCode::Long: return PrintLong;
        case orxTypeCode::Single: return PrintSingle;
        case orxTypeCode::Double: return PrintDouble;
        case orxTypeCode::Currency: return PrintCurrency;
        default: return std::nullopt;
    }
}

static std::optional<orxBuiltinId> WriteRow(orxTypeCode type) {
    switch (type) {
        case orxTypeCode::String: return WriteString;
        case orxTypeCode::Variant: return WriteVariant;
        case orxTypeCode::Integer: return WriteInteger;
        case orxTypeCode::Long: return WriteLong;
        case orxTypeCode::Single: return WriteSingle;
        case orxTypeCode::Double: return WriteDouble;
        case orxTypeCode::Currency: return WriteCurrency;
        default: return std::nullopt;
    }
}

void orxPrintCodeWriter::EmitPrintItem(orxSavedOperand* item, orxPrintCode code, int16_t endFlags) {
    orxBuiltinCalls& calls = compiler.builtins;
    auto integer = [this](int value) { return compiler.operands.MakeIntegerArgument(int16_t(value)); };
    switch (code) {
        case orxPrintCode::Start:
            if (item)
                calls.CallBuiltinById(OutputInit, {item});
            else
                calls.CallBuiltinById(ScreenOutputInit);
            return;
        case orxPrintCode::EmitStart: calls.CallBuiltinById(OutputInit, {integer(-1)}); return;
        case orxPrintCode::End:
            if (endFlags)
                calls.CallBuiltinById(OutputTermFlags, {integer(endFlags)});
            else
                calls.CallBuiltinById(OutputTerm);
            return;
        default: break;
    }
    if (!item) {
        calls.CallBuiltinById(PrintDelimiter, {integer(int(code))});
        return;
    }
    ORX_DATATYPE type = compiler.operands.ValueType(item->operand);
    std::optional<orxBuiltinId> row =
        type & ORX_DATATYPE_ARRAY ? std::nullopt : PrintRow(orxTypeCodeOf(type));
    if (row)
        calls.CallBuiltinById(*row, {item, integer(int(code))});
    else
        compiler.errors.RaiseError(Message::PrintTypeMismatch);
}

void orxPrintCodeWriter::EmitWriteItem(orxSavedOperand* item, orxPrintCode code) {
    if (code == orxPrintCode::Start) return compiler.builtins.CallBuiltinById(OutputInit, {item});
    if (code == orxPrintCode::End) return compiler.builtins.CallBuiltinById(OutputTerm);
    ORX_DATATYPE type = compiler.operands.ValueType(item->operand);
    std::optional<orxBuiltinId> row =
        type & ORX_DATATYPE_ARRAY ? std::nullopt : WriteRow(orxTypeCodeOf(type));
    if (row)
        compiler.builtins.CallBuiltinById(*row, {item});
    else
        compiler.errors.RaiseError(Message::WriteTypeMismatch);
}
