#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// On Error, Resume and Assert.

enum : uint16_t { noHandler = 0x7fff, resumeNext = 0x7ffe, failingStatement = 0xffff };

static bool isZero(const Operand& number) {
    return number.constant.type == ORX_VT_INTEGER && number.constant.asInteger == 0;
}

void assertCondition(Parser& parser, Operand& condition) {
    parser.operands.MaterializeOperand(condition);
    parser.code.Emit(Opcode::ASSERT);
}

void noErrorHandler(Parser& parser, const Operand& line) {
    if (isZero(line))
        parser.code.Emit(Opcode::ON_ERROR, noHandler);
    else
        parser.errors.RaiseError(Message::ErrorInStatement);
}

void resumeNextOnError(Parser& parser) {
    parser.code.Emit(Opcode::ON_ERROR, resumeNext);
}

void jumpOnError(Parser& parser, Opcode opcode, const Operand& label) {
    parser.jumps.JumpToLabel(parser.code.Emit(opcode, 0) + 2, label.name);
}

void resumeFailingStatement(Parser& parser) {
    parser.code.Emit(Opcode::RESUME, failingStatement);
}

void resumeNumber(Parser& parser, const Operand& line) {
    if (!isZero(line)) parser.errors.RaiseError(Message::InvalidResumeNumber);
}
