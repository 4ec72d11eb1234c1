#include "compiler/rules/rule_actions.h"

// Built-in functions whose names are reserved words.

// Puts a value behind the arguments that were read before it.
void addValue(Parser& parser, ArgumentList* earlier, Operand& value) {
    parser.operands.MaterializeOperand(value);
    parser.result.item = parser.operands.NewArgumentCell(parser.operands.MakeArgument(value), earlier);
}

void addOptionalValue(Parser& parser, ArgumentList* earlier, Operand& value) {
    if (value.number == argumentNotGiven)
        parser.result.item = earlier;
    else
        addValue(parser, earlier, value);
}

// InStr and StrComp always say how they compare.
void defaultComparison(Parser& parser) {
    parser.operands.MakeIntegerOperand(parser.result, parser.options.compare == OptionCompare::Text);
}

void callFunction(Parser& parser, const char* name, const Operand& keyword, const Operand& arguments) {
    parser.builtins.CallBuiltinByName(name, keyword.dollarSuffix, parser.result, arguments.Arguments());
}

void conversionFunction(Parser& parser, const Operator& conversion) {
    parser.CheckEnabled(parser.result.keywordId);
    parser.result.item = const_cast<Operator*>(&conversion);
}

void arrayBound(Parser& parser, const Operand& function, Operand& array, const Operand& dimension) {
    parser.builtins.ArrayBoundCall(BuiltinId(function.number), array, parser.result, dimension.Argument());
}
