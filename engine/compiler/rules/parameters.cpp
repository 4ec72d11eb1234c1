#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Parameters of procedures and of Declare statements. The lists run in source order.

void declareParameter(Parser& parser, const Operand& modifier, const Operand& passMode, const Operand& name,
                      const Operand& arraySuffix, const Operand& declaredType) {
    ORX_DATATYPE array = arraySuffix.type, type = declaredType.type;
    auto flags = ORX_DATATYPE(modifier.number | passMode.number);
    if (typeCodeOf(type) == TypeCode::FixedString) {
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

void beginParameters(Parser& parser, const Operand& last) {
    parser.result.item = parser.arena.New<ParameterList>(last.Item<Parameter>(), nullptr);
}

void addParameter(Parser& parser, const Operand& parameter, const Operand& later) {
    parser.result.item =
        parser.arena.New<ParameterList>(parameter.Item<Parameter>(), later.Item<ParameterList>());
}
