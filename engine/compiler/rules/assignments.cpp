#include "compiler/rules/rule_actions.h"

// Let, Set, LSet, RSet, the Mid statement, Date and Time as targets, and calls.

void Assign(orxParser& parser, orxOperand& target, const orxOperand& value, const orxOperand& arguments,
            orxAssignmentMode mode) {
    parser.assignments.CompileAssignment(target, value.Argument(), arguments.Arguments(), mode);
}

void AssignObject(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value) {
    parser.CheckEnabled(keyword.keywordId);
    target.flags |= orxOperandObject;
    parser.operands.MaterializeOperand(value);
    parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                         orxAssignmentMode::Keyword);
}

void AssignLeft(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value) {
    parser.CheckEnabled(keyword.keywordId);
    parser.operands.MaterializeOperand(value);
    if (value.type & ORX_DATATYPE_STRUCTURE)
        parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                             orxAssignmentMode::RecordLSet);
    else
        parser.texts.CompileLSetRSet(true, target, value);
}

void AssignRight(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value) {
    parser.CheckEnabled(keyword.keywordId);
    parser.operands.MaterializeOperand(value);
    parser.texts.CompileLSetRSet(false, target, value);
}

void AssignMid(orxParser& parser, const orxOperand& countsBytes, orxOperand& target, const orxOperand& start,
               const orxOperand& length, orxOperand& value) {
    parser.texts.CompileMidAssign(countsBytes.number != 0, target, start.Argument(), length.Argument(),
                                  value);
}

void SetClock(orxParser& parser, const orxOperand& keyword, const orxOperand& value, orxBuiltinId ofString,
              orxBuiltinId ofVariant) {
    parser.builtins.CallBuiltinById(keyword.dollarSuffix ? ofString : ofVariant, {value.Argument()});
}

void CallWithoutKeyword(orxParser& parser, orxOperand& procedure, const orxOperand& arguments) {
    if (parser.assignments.AttachParenthesisedArgument(procedure, arguments.Arguments()))
        parser.assignments.CompileCallStatement(procedure);
}
