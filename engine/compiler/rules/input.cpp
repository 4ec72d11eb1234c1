#include "compiler/rules/rule_actions.h"

// Input, Input # and Line Input. The rules count the variables.

void BeginInputFromFile(orxParser& parser, const orxOperand& file) {
    parser.builtins.CallBuiltinById(orxBuiltinId::FileInputInit, {parser.operands.MakeArgument(file)});
}

// Without a prompt the first item is a variable itself.
void BeginInputFromUser(orxParser& parser, const orxOperand& wholeLine, orxOperand& first) {
    bool isVariable = first.Is(orxOperandName);
    orxOperand prompt = first;
    if (isVariable) parser.operands.MakeStringOperand(prompt, {});
    parser.builtins.CallBuiltinById(orxBuiltinId::UserInputInit, {parser.operands.MakeArgument(prompt)});
    if (isVariable) parser.input.CompileInputTarget(first, wholeLine.number != 0);
    parser.result.number = isVariable;
}

void InputVariable(orxParser& parser, const orxOperand& wholeLine, const orxOperand& earlier,
                   orxOperand& target) {
    parser.input.CompileInputTarget(target, wholeLine.number != 0);
    parser.result.number = earlier.number + 1;
}

void EndInput(orxParser& parser, const orxOperand& wholeLine, int32_t variables) {
    if (variables == 0 || (wholeLine.number && variables != 1))
        parser.errors.RaiseError(Message::InputSyntaxError);
    parser.builtins.CallBuiltinById(orxBuiltinId::InputTerm);
}
