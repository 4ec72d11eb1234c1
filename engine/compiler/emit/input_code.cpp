#include "compiler/emit/input_code.h"

#include <optional>

#include "compiler/parser.h"
#include "core/codes/types.h"

static std::optional<orxBuiltinId> InputRow(orxTypeCode type) {
    using enum orxBuiltinId;
    switch (type) {
        case orxTypeCode::String: return InputString;
        case orxTypeCode::Variant: return InputVariantValue;
        case orxTypeCode::Integer: return InputInteger;
        case orxTypeCode::Long: return InputLong;
        case orxTypeCode::Single: return InputSingle;
        case orxTypeCode::Double: return InputDouble;
        case orxTypeCode::Currency: return InputCurrency;
        default: return std::nullopt;
    }
}

// The target's address is on the stack.
bool orxInputCode::EmitInputItem(ORX_DATATYPE type, bool wholeLine) {
    orxTypeCode code = orxTypeCodeOf(type);
    std::optional<orxBuiltinId> row = InputRow(code);
    if (wholeLine) row = code == orxTypeCode::String ? std::optional(orxBuiltinId::LineInput) : std::nullopt;
    if (!row) {
        compiler.errors.RaiseError(Message::InputTypeMismatch);
        return false;
    }
    compiler.code.Emit(orxOpcode::PUSH_CONTEXT);
    compiler.builtins.EmitBuiltin(uint16_t(*row));
    return true;
}

void orxInputCode::CompileInputTarget(orxOperand& target, bool wholeLine) {
    if (!compiler.assignments.BindTarget(target, ORX_DATATYPE_VARIANT)) return;
    const orxSymbol& first = *target.path->symbol;
    bool isVariable = first.kind == orxSymbolKind::Variable || first.kind == orxSymbolKind::Parameter ||
                      first.kind == orxSymbolKind::FunctionResult;
    if (!isVariable || (target.type & ORX_DATATYPE_ARRAY)) {
        compiler.errors.RaiseError(Message::InputSyntaxError);
        return;
    }
    const orxNamePart& last = orxNameResolver::LastPart(*target.path);
    if (target.Is(orxOperandLateBound)) {
        ReadThroughTemporary(target, ORX_DATATYPE_VARIANT, wholeLine);
    } else if (last.member) {
        ReadThroughTemporary(target, compiler.access.BuildAccessChain(target.path).assignedType, wholeLine);
    } else if (orxTypeCodeOf(target.type) == orxTypeCode::FixedString) {
        ReadThroughTemporary(target, ORX_DATATYPE_STRING, wholeLine);
    } else if (target.Is(orxOperandNeedsLock) && target.lockLevel) {
        ReadThroughTemporary(target, target.type, wholeLine);  // nobody has to wait for what is read
    } else if (ORX_DATATYPE type = compiler.access.EmitNameAddress(target)) {
        EmitInputItem(type, wholeLine);
    }
}

void orxInputCode::ReadThroughTemporary(orxOperand& target, ORX_DATATYPE type, bool wholeLine) {
    uint16_t slot = compiler.storage.TemporaryOfType(type);
    compiler.variables.PushLocalAddress(type, slot);
    if (!EmitInputItem(type, wholeLine)) return;
    orxOperand value{};
    value.type = type;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(type, slot);
    compiler.assignments.EmitAssignment(target, *compiler.operands.MakeArgument(value), false);
}
