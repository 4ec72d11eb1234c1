/*
 * Emits the calls to the output routines behind Print, Write # and Emit. The caller sends a start
 * code first, then one call for each item, and an end code last; the item calls carry no file of
 * their own and depend on that start. The type of an item's value selects its routine through
 * printRow or writeRow, and a type without a row is reported as a mismatch.
 */
#include "compiler/emit/print_code.h"

#include <optional>

#include "compiler/parser.h"
#include "core/codes/types.h"

using enum BuiltinId;

// Date shares the routine of Variant, and Condition that of Integer.
static std::optional<BuiltinId> printRow(TypeCode type) {
    switch (type) {
        case TypeCode::String: return PrintString;
        case TypeCode::Variant:
        case TypeCode::Date: return PrintVariant;
        case TypeCode::Integer:
        case TypeCode::Condition: return PrintInteger;
        case TypeCode::Long: return PrintLong;
        case TypeCode::Single: return PrintSingle;
        case TypeCode::Double: return PrintDouble;
        case TypeCode::Currency: return PrintCurrency;
        default: return std::nullopt;
    }
}

// Narrower than printRow: Date and Condition have no row here and end in WriteTypeMismatch.
static std::optional<BuiltinId> writeRow(TypeCode type) {
    switch (type) {
        case TypeCode::String: return WriteString;
        case TypeCode::Variant: return WriteVariant;
        case TypeCode::Integer: return WriteInteger;
        case TypeCode::Long: return WriteLong;
        case TypeCode::Single: return WriteSingle;
        case TypeCode::Double: return WriteDouble;
        case TypeCode::Currency: return WriteCurrency;
        default: return std::nullopt;
    }
}

void PrintCodeWriter::EmitPrintItem(SavedOperand* item, PrintCode code, int16_t endFlags) {
    BuiltinCalls& calls = compiler.builtins;
    auto integer = [this](int value) { return compiler.operands.MakeIntegerArgument(int16_t(value)); };
    switch (code) {
        case PrintCode::Start:
            // A start with an item hands it to OutputInit; without one the output goes to the
            // screen. EmitStart passes -1 in the item's place.
            if (item)
                calls.CallBuiltinById(OutputInit, {item});
            else
                calls.CallBuiltinById(ScreenOutputInit);
            return;
        case PrintCode::EmitStart: calls.CallBuiltinById(OutputInit, {integer(-1)}); return;
        case PrintCode::End:
            if (endFlags)
                calls.CallBuiltinById(OutputTermFlags, {integer(endFlags)});
            else
                calls.CallBuiltinById(OutputTerm);
            return;
        default: break;
    }
    // A separator can stand without a value. Its code then goes out alone, so a Comma passes 1 to
    // PrintDelimiter.
    if (!item) {
        calls.CallBuiltinById(PrintDelimiter, {integer(int(code))});
        return;
    }
    ORX_DATATYPE type = compiler.operands.ValueType(item->operand);
    // Arrays are sorted out before the lookup, so that an array of Integer isn't printed as an
    // Integer.
    std::optional<BuiltinId> row = type & ORX_DATATYPE_ARRAY ? std::nullopt : printRow(typeCodeOf(type));
    if (row)
        calls.CallBuiltinById(*row, {item, integer(int(code))});
    else
        compiler.errors.RaiseError(Message::PrintTypeMismatch);
}

// Apart from End, the item must not be null here. The code isn't passed on to the routine, unlike
// in EmitPrintItem.
void PrintCodeWriter::EmitWriteItem(SavedOperand* item, PrintCode code) {
    if (code == PrintCode::Start) return compiler.builtins.CallBuiltinById(OutputInit, {item});
    if (code == PrintCode::End) return compiler.builtins.CallBuiltinById(OutputTerm);
    ORX_DATATYPE type = compiler.operands.ValueType(item->operand);
    std::optional<BuiltinId> row = type & ORX_DATATYPE_ARRAY ? std::nullopt : writeRow(typeCodeOf(type));
    if (row)
        compiler.builtins.CallBuiltinById(*row, {item});
    else
        compiler.errors.RaiseError(Message::WriteTypeMismatch);
}
