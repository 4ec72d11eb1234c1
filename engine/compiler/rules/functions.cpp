#include "compiler/rules/rule_actions.h"

// Built-in functions whose names are reserved words.

// Puts a value behind the arguments that were read before it.
void AddValue(orxParser& parser, orxArgumentList* earlier, orxOperand& value) {
    parser.operands.MaterializeOperand(value);
    parser.result.item = parser.operands.NewArgumentCell(parser.operands.MakeArgument(value), earlier);
}

void AddOptionalValue(orxParser& parser, orxArgumentList* earlier, orxOperand& value) {
    if (value.number == orxArgumentNotGiven)
        parser.result.item = earlier;
    else
        AddValue(parser, earlier, value);
}

// InStr and StrComp always say how they compare.
void DefaultComparison(orxParser& parser) {
    parser.operands.MakeIntegerOperand(parser.result, parser.options.compare == orxOptionCompare::Text);
}

void CallFunction(orxParser& parser, const char* name, const orxOperand& keyword,
                  const orxOperand& arguments) {
    parser.builtins.CallBuiltinByName(name, keyword.dollarSuffix, parser.result, arguments.Arguments());
}

void ConversionFunction(orxParser& parser, const orxOperator& conversion) {
    parser.CheckEnabled(parser.result.keywordId);
    parser.result.item = const_cast<orxOperator*>(&conversion);
}

void ArrayBound(orxParser& parser, const orxOperand& function, orxOperand& array,
                const orxOperand& dimension) {
    parser.builtins.ArrayBoundCall(orxBuiltinId(function.number), array, parser.result, dimension.Argument());
}
