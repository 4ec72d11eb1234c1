#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// On Error, Resume and Assert.

enum : uint16_t { noHandler = 0x7fff, resumeNext = 0x7ffe, failingStatement = 0xffff };

static bool IsZero(const orxOperand& number) {
    return number.constant.type == ORX_VT_INTEGER && number.constant.asInteger == 0;
}

void AssertCondition(orxParser& parser, orxOperand& condition) {
    parser.operands.MaterializeOperand(condition);
    parser.code.Emit(orxOpcode::ASSERT);
}

void NoErrorHandler(orxParser& parser, const orxOperand& line) {
    if (IsZero(line))
        parser.code.Emit(orxOpcode::ON_ERROR, noHandler);
    else
        parser.errors.RaiseError(Message::ErrorInStatement);
}

void ResumeNextOnError(orxParser& parser) {
    parser.code.Emit(orxOpcode::ON_ERROR, resumeNext);
}

void JumpOnError(orxParser& parser, orxOpcode opcode, const orxOperand& label) {
    parser.jumps.JumpToLabel(parser.code.Emit(opcode, 0) + 2, label.name);
}

void ResumeFailingStatement(orxParser& parser) {
    parser.code.Emit(orxOpcode::RESUME, failingStatement);
}

void ResumeNumber(orxParser& parser, const orxOperand& line) {
    if (!IsZero(line)) parser.errors.RaiseError(Message::InvalidResumeNumber);
}
