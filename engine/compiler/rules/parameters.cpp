#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Parameters of procedures and of Declare statements. The lists run in source order.

void DeclareParameter(orxParser& parser, const orxOperand& modifier, const orxOperand& passMode,
                      const orxOperand& name, const orxOperand& arraySuffix, const orxOperand& declaredType) {
    ORX_DATATYPE array = arraySuffix.type, type = declaredType.type;
    auto flags = ORX_DATATYPE(modifier.number | passMode.number);
    if (orxTypeCodeOf(type) == orxTypeCode::FixedString) {
        parser.errors.RaiseError(Message::MissingParenthesisOrComma);
        type = ORX_DATATYPE_STRING;
    }
    if (type == ORX_DATATYPE_VOID) {  // the type's error is reported
        type = ORX_DATATYPE_VARIANT;
        array = 0;
    } else if (name.type) {
        if (type) parser.errors.RaiseError(Message::VariableTypeConflict, name.name);
        type = name.type;
    }
    parser.result.item = parser.procedures.MakeParameter(name.name, type | array, flags);
}

void BeginParameters(orxParser& parser, const orxOperand& last) {
    parser.result.item = parser.arena.New<orxParameterList>(last.Item<orxParameter>(), nullptr);
}

void AddParameter(orxParser& parser, const orxOperand& parameter, const orxOperand& later) {
    parser.result.item =
        parser.arena.New<orxParameterList>(parameter.Item<orxParameter>(), later.Item<orxParameterList>());
}
