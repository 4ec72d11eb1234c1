/*
 * Builds the argument lists of calls out of linked cells while the grammar reads them. A new
 * argument goes in front of the earlier ones, and the list so far travels from rule to rule in
 * parser.result.item.
 */
#include "compiler/rules/rule_actions.h"

// Argument lists run from the last argument to the first.

SavedOperand* namedArgument(const Operand& name, const Operand& argument, uint8_t flags) {
    // The argument is changed in place, and its flags are added to those it already has.
    argument.Argument()->name = name.name;
    argument.Argument()->flags |= flags;
    return argument.Argument();
}

void namedBuiltinArgument(Parser& parser, const Operand& name, const Operand& value) {
    SavedOperand* argument = parser.operands.MakeArgument(value);
    argument->name = name.name;
    parser.result.item = argument;
}

SavedOperand* passedArgument(const Operand& mode, const Operand& argument) {
    if (mode.number == ORX_DATATYPE_BYVAL) argument.Argument()->flags |= argumentByValue;
    return argument.Argument();
}

void beginArguments(Parser& parser, SavedOperand* first) {
    parser.result.item = parser.operands.NewArgumentCell(first, nullptr);
}

void addArgument(Parser& parser, const Operand& earlier, const Operand& argument) {
    parser.result.item = parser.operands.NewArgumentCell(argument.Argument(), earlier.Arguments());
}

static void beginWithoutFirst(Parser& parser, SavedOperand* second) {
    // The placeholder keeps the first position taken, so in "f , b" the b remains the second
    // argument.
    ArgumentList* first = parser.operands.NewArgumentCell(parser.operands.MissingArgument(), nullptr);
    parser.result.item = parser.operands.NewArgumentCell(second, first);
}

void firstArgumentLeftOut(Parser& parser, const Operand& mode, const Operand& second) {
    beginWithoutFirst(parser, passedArgument(mode, second));
}

void twoArgumentsLeftOut(Parser& parser) {
    beginWithoutFirst(parser, parser.operands.MissingArgument());
}

void joinArguments(Parser& parser, const Operand& earlier, const Operand& later) {
    // The last cell of the later list is its earliest argument, so the earlier list belongs behind
    // it: d, c and b, a become d, c, b, a. The later list must not be empty; the earlier one may
    // be.
    ArgumentList* end = later.Arguments();
    while (end->next) end = end->next;
    end->next = earlier.Arguments();
    parser.result.item = later.item;
}
