#include "compiler/rules/rule_actions.h"

// Argument lists run from the last argument to the first.

orxSavedOperand* NamedArgument(const orxOperand& name, const orxOperand& argument, uint8_t flags) {
    argument.Argument()->name = name.name;
    argument.Argument()->flags |= flags;
    return argument.Argument();
}

void NamedBuiltinArgument(orxParser& parser, const orxOperand& name, const orxOperand& value) {
    orxSavedOperand* argument = parser.operands.MakeArgument(value);
    argument->name = name.name;
    parser.result.item = argument;
}

orxSavedOperand* PassedArgument(const orxOperand& mode, const orxOperand& argument) {
    if (mode.number == ORX_DATATYPE_BYVAL) argument.Argument()->flags |= orxArgumentByValue;
    return argument.Argument();
}

void BeginArguments(orxParser& parser, orxSavedOperand* first) {
    parser.result.item = parser.operands.NewArgumentCell(first, nullptr);
}

void AddArgument(orxParser& parser, const orxOperand& earlier, const orxOperand& argument) {
    parser.result.item = parser.operands.NewArgumentCell(argument.Argument(), earlier.Arguments());
}

static void BeginWithoutFirst(orxParser& parser, orxSavedOperand* second) {
    orxArgumentList* first = parser.operands.NewArgumentCell(parser.operands.MissingArgument(), nullptr);
    parser.result.item = parser.operands.NewArgumentCell(second, first);
}

void FirstArgumentLeftOut(orxParser& parser, const orxOperand& mode, const orxOperand& second) {
    BeginWithoutFirst(parser, PassedArgument(mode, second));
}

void TwoArgumentsLeftOut(orxParser& parser) {
    BeginWithoutFirst(parser, parser.operands.MissingArgument());
}

void JoinArguments(orxParser& parser, const orxOperand& earlier, const orxOperand& later) {
    orxArgumentList* end = later.Arguments();
    while (end->next) end = end->next;
    end->next = earlier.Arguments();
    parser.result.item = later.item;
}
