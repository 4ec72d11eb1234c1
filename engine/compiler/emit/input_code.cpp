/*
 * Compiles the targets of input statements, one value or a whole line at a time.
 * CompileInputTarget binds the target and picks one of two ways: the input routine writes straight
 * to the variable's address, or it fills a temporary that is then assigned like any other value.
 * EmitInputItem chooses the routine by type for both ways and expects the address on the stack
 * already.
 */
#include "compiler/emit/input_code.h"

#include <optional>

#include "compiler/parser.h"
#include "core/codes/types.h"

static std::optional<BuiltinId> inputRow(TypeCode type) {
    using enum BuiltinId;
    switch (type) {
        case TypeCode::String: return InputString;
        case TypeCode::Variant: return InputVariantValue;
        case TypeCode::Integer: return InputInteger;
        case TypeCode::Long: return InputLong;
        case TypeCode::Single: return InputSingle;
        case TypeCode::Double: return InputDouble;
        case TypeCode::Currency: return InputCurrency;
        default: return std::nullopt;
    }
}

// The target's address is on the stack.
bool InputCode::EmitInputItem(ORX_DATATYPE type, bool wholeLine) {
    TypeCode code = typeCodeOf(type);
    std::optional<BuiltinId> row = inputRow(code);
    // A whole line can be read only into a String; other types, Variant included, give the type
    // error.
    if (wholeLine) row = code == TypeCode::String ? std::optional(BuiltinId::LineInput) : std::nullopt;
    if (!row) {
        compiler.errors.RaiseError(Message::InputTypeMismatch);
        return false;
    }
    compiler.code.Emit(Opcode::PUSH_CONTEXT);
    compiler.builtins.EmitBuiltin(uint16_t(*row));
    return true;
}

void InputCode::CompileInputTarget(Operand& target, bool wholeLine) {
    if (!compiler.assignments.BindTarget(target, ORX_DATATYPE_VARIANT)) return;
    const Symbol& first = *target.path->symbol;
    // Judged by the first name of the path, so a constant or a procedure is refused even when more
    // names follow.
    bool isVariable = first.kind == SymbolKind::Variable || first.kind == SymbolKind::Parameter ||
                      first.kind == SymbolKind::FunctionResult;
    if (!isVariable || (target.type & ORX_DATATYPE_ARRAY)) {
        compiler.errors.RaiseError(Message::InputSyntaxError);
        return;
    }
    const NamePart& last = NameResolver::LastPart(*target.path);
    // Bound only at run time, so the type isn't known here and the value is read as a Variant.
    if (target.Is(operandLateBound)) {
        ReadThroughTemporary(target, ORX_DATATYPE_VARIANT, wholeLine);
    } else if (last.member) {
        // A member is reached through an assignment and not by an address, so the temporary gets
        // the type that the member takes.
        ReadThroughTemporary(target, compiler.access.BuildAccessChain(target.path).assignedType, wholeLine);
    } else if (typeCodeOf(target.type) == TypeCode::FixedString) {
        // inputRow has no routine for a fixed String. The text is read as a plain String, and the
        // assignment brings it into the target.
        ReadThroughTemporary(target, ORX_DATATYPE_STRING, wholeLine);
    } else if (target.Is(operandNeedsLock) && target.lockLevel) {
        ReadThroughTemporary(target, target.type, wholeLine);  // so that no lock is held during input
    } else if (ORX_DATATYPE type = compiler.access.EmitNameAddress(target)) {
        EmitInputItem(type, wholeLine);
    }
}

void InputCode::ReadThroughTemporary(Operand& target, ORX_DATATYPE type, bool wholeLine) {
    uint16_t slot = compiler.storage.TemporaryOfType(type);
    compiler.variables.PushLocalAddress(type, slot);
    if (!EmitInputItem(type, wholeLine)) return;
    Operand value{};
    value.type = type;
    // Noted before the push, so that the operand's code includes it when MakeArgument takes the
    // value over for the assignment.
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(type, slot);
    compiler.assignments.EmitAssignment(target, *compiler.operands.MakeArgument(value), false);
}
