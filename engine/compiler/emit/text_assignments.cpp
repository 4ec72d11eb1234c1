#include "compiler/emit/text_assignments.h"

#include "compiler/parser.h"
#include "core/codes/types.h"

void orxTextAssignments::CompileLSetRSet(bool isLSet, orxOperand& target, orxOperand& value) {
    using enum orxBuiltinId;
    constexpr Rows left{LSet, LSetFixed, LSetVariant}, right{RSet, RSetFixed, RSetVariant};
    EmitChange(isLSet ? left : right, target, {}, *compiler.operands.MakeArgument(value));
}

void orxTextAssignments::CompileMidAssign(bool bytes, orxOperand& target, orxSavedOperand* start,
                                          orxSavedOperand* length, orxOperand& value) {
    using enum orxBuiltinId;
    static constexpr Rows rows[2][2] = {{{MidAssignToEnd, MidAssignToEndFixed, MidAssignToEndVariant},
                                         {MidAssign, MidAssignFixed, MidAssignVariant}},
                                        {{MidBAssignToEnd, MidBAssignToEndFixed, MidBAssignToEndVariant},
                                         {MidBAssign, MidBAssignFixed, MidBAssignVariant}}};
    EmitChange(rows[bytes][length != nullptr], target, {start, length},
               *compiler.operands.MakeArgument(value));
}

void orxTextAssignments::EmitChange(const Rows& rows, orxOperand& target,
                                    std::initializer_list<orxSavedOperand*> numbers, orxSavedOperand& value) {
    target.flags |= orxOperandArgument;  // an object does not stand for its default member here
    if (compiler.names.ResolveName(target, orxResolveDeclare)) return;
    orxTypeCode code = orxTypeCodeOf(target.type);
    bool isText =
        code == orxTypeCode::String || code == orxTypeCode::FixedString || code == orxTypeCode::Variant;
    if (!isText || (target.type & ORX_DATATYPE_ARRAY) || !compiler.references.IsAddressable(target)) {
        compiler.errors.RaiseError(Message::ExpressionTypeMismatch);
        return;
    }
    bool isFixed = code == orxTypeCode::FixedString;
    if (!compiler.access.EmitNameAddress(target)) return;
    if (isFixed) compiler.operands.EmitInteger(int16_t(orxFixedLengthOf(target.type)));
    for (orxSavedOperand* number : numbers) {
        if (number) compiler.operands.EmitSaved(*number);
    }
    compiler.operands.EmitSaved(value, ORX_DATATYPE_STRING);
    compiler.code.Emit(orxOpcode::PUSH_CONTEXT);
    orxBuiltinId row = isFixed ? rows.ofFixed : code == orxTypeCode::Variant ? rows.ofVariant : rows.ofString;
    compiler.calls.EmitLocksOf({&target, &value.operand});
    compiler.builtins.EmitBuiltin(uint16_t(row));
}
