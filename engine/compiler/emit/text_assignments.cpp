/*
 * Emits the statements that change a text in place: LSet, RSet and the assignment forms of Mid and
 * MidB. Both public methods only pick a row of builtins and hand it to EmitChange, which checks
 * the target and then pushes its address, the numbers and the new value, in that order. The
 * target's type finally selects the builtin from the row.
 */
#include "compiler/emit/text_assignments.h"

#include "compiler/parser.h"
#include "core/codes/types.h"

void TextAssignments::CompileLSetRSet(bool isLSet, Operand& target, Operand& value) {
    using enum BuiltinId;
    constexpr Rows left{LSet, LSetFixed, LSetVariant}, right{RSet, RSetFixed, RSetVariant};
    EmitChange(isLSet ? left : right, target, {}, *compiler.operands.MakeArgument(value));
}

void TextAssignments::CompileMidAssign(bool bytes, Operand& target, SavedOperand* start, SavedOperand* length,
                                       Operand& value) {
    using enum BuiltinId;
    // The first index tells bytes from characters, the second whether a length was given: MidB
    // with a length takes rows[1][1], which begins with MidBAssign.
    static constexpr Rows rows[2][2] = {{{MidAssignToEnd, MidAssignToEndFixed, MidAssignToEndVariant},
                                         {MidAssign, MidAssignFixed, MidAssignVariant}},
                                        {{MidBAssignToEnd, MidBAssignToEndFixed, MidBAssignToEndVariant},
                                         {MidBAssign, MidBAssignFixed, MidBAssignVariant}}};
    EmitChange(rows[bytes][length != nullptr], target, {start, length},
               *compiler.operands.MakeArgument(value));
}

void TextAssignments::EmitChange(const Rows& rows, Operand& target,
                                 std::initializer_list<SavedOperand*> numbers, SavedOperand& value) {
    target.flags |= operandArgument;  // an object does not stand for its default member here
    if (compiler.names.ResolveName(target, resolveDeclare)) return;
    TypeCode code = typeCodeOf(target.type);
    bool isText = code == TypeCode::String || code == TypeCode::FixedString || code == TypeCode::Variant;
    if (!isText || (target.type & ORX_DATATYPE_ARRAY) || !compiler.references.IsAddressable(target)) {
        compiler.errors.RaiseError(Message::ExpressionTypeMismatch);
        return;
    }
    bool isFixed = code == TypeCode::FixedString;
    if (!compiler.access.EmitNameAddress(target)) return;
    // The fixed length goes behind the address, so the Fixed builtins take one value more than the
    // others.
    if (isFixed) compiler.operands.EmitInteger(int16_t(fixedLengthOf(target.type)));
    for (SavedOperand* number : numbers) {
        // A missing length is a null pointer and pushes nothing, which is why the ToEnd builtins
        // exist apart.
        if (number) compiler.operands.EmitSaved(*number);
    }
    compiler.operands.EmitSaved(value, ORX_DATATYPE_STRING);
    compiler.code.Emit(Opcode::PUSH_CONTEXT);
    BuiltinId row = isFixed ? rows.ofFixed : code == TypeCode::Variant ? rows.ofVariant : rows.ofString;
    // The locks come last, when all operands are on the stack, and directly before the builtin
    // that uses them.
    compiler.calls.EmitLocksOf({&target, &value.operand});
    compiler.builtins.EmitBuiltin(uint16_t(row));
}
