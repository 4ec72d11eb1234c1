/*
 * Sends the assigning statements to the part that writes their code: general assignments, text
 * assignments or a builtin call. Where a value arrives as a plain operand and goes to a general
 * assignment, it is materialized first and then wrapped as an argument.
 */
#include "compiler/rules/rule_actions.h"

// Let, Set, LSet, RSet, the Mid statement, Date and Time as targets, and calls.

void assign(Parser& parser, Operand& target, const Operand& value, const Operand& arguments,
            AssignmentMode mode) {
    // The value comes as a finished argument here, so it needs no materializing, unlike in the
    // rules for Set and LSet.
    parser.assignments.CompileAssignment(target, value.Argument(), arguments.Arguments(), mode);
}

void assignObject(Parser& parser, const Operand& keyword, Operand& target, Operand& value) {
    parser.CheckEnabled(keyword.keywordId);
    // The flag has to be on the target before the assignment is compiled, since it marks the
    // target as an object one.
    target.flags |= operandObject;
    parser.operands.MaterializeOperand(value);
    parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                         AssignmentMode::Keyword);
}

void assignLeft(Parser& parser, const Operand& keyword, Operand& target, Operand& value) {
    parser.CheckEnabled(keyword.keywordId);
    parser.operands.MaterializeOperand(value);
    // The value's type alone chooses between copying a record and aligning text; the target isn't
    // looked at here.
    if (value.type & ORX_DATATYPE_STRUCTURE)
        parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                             AssignmentMode::RecordLSet);
    else
        parser.texts.CompileLSetRSet(true, target, value);
}

void assignRight(Parser& parser, const Operand& keyword, Operand& target, Operand& value) {
    parser.CheckEnabled(keyword.keywordId);
    parser.operands.MaterializeOperand(value);
    parser.texts.CompileLSetRSet(false, target, value);
}

void assignMid(Parser& parser, const Operand& countsBytes, Operand& target, const Operand& start,
               const Operand& length, Operand& value) {
    parser.texts.CompileMidAssign(countsBytes.number != 0, target, start.Argument(), length.Argument(),
                                  value);
}

void setClock(Parser& parser, const Operand& keyword, const Operand& value, BuiltinId ofString,
              BuiltinId ofVariant) {
    // The suffix on the keyword picks the builtin: Date$ = x calls the one for strings, Date = x
    // the one for variants.
    parser.builtins.CallBuiltinById(keyword.dollarSuffix ? ofString : ofVariant, {value.Argument()});
}

void callWithoutKeyword(Parser& parser, Operand& procedure, const Operand& arguments) {
    // Attaching the argument can fail, and then no call is compiled.
    if (parser.assignments.AttachParenthesisedArgument(procedure, arguments.Arguments()))
        parser.assignments.CompileCallStatement(procedure);
}
