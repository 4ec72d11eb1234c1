#include "compiler/rules/rule_actions.h"

// Input, Input # and Line Input. The rules count the variables.

void beginInputFromFile(Parser& parser, const Operand& file) {
    parser.builtins.CallBuiltinById(BuiltinId::FileInputInit, {parser.operands.MakeArgument(file)});
}

// Without a prompt the first item is a variable itself.
void beginInputFromUser(Parser& parser, const Operand& wholeLine, Operand& first) {
    bool isVariable = first.Is(operandName);
    Operand prompt = first;
    bool isNumber = !isVariable && isNumericType(typeCodeOf(parser.operands.ValueType(prompt)));
    if (isNumber) parser.errors.RaiseError(Message::InputSyntaxError);
    if (isVariable || isNumber) parser.operands.MakeStringOperand(prompt, {});
    parser.builtins.CallBuiltinById(BuiltinId::UserInputInit, {parser.operands.MakeArgument(prompt)});
    if (isVariable) parser.input.CompileInputTarget(first, wholeLine.number != 0);
    parser.result.number = isVariable;
}

void inputVariable(Parser& parser, const Operand& wholeLine, const Operand& earlier, Operand& target) {
    parser.input.CompileInputTarget(target, wholeLine.number != 0);
    parser.result.number = earlier.number + 1;
}

void endInput(Parser& parser, const Operand& wholeLine, int32_t variables) {
    if (variables == 0 || (wholeLine.number && variables != 1))
        parser.errors.RaiseError(Message::InputSyntaxError);
    parser.builtins.CallBuiltinById(BuiltinId::InputTerm);
}
