#include "compiler/rules/rule_actions.h"

// Labels, On ... GoTo and Exit.

void exitFor(Parser& parser) {
    if (parser.loops.innermost)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, Opcode::JUMP, parser.loops.innermost->exitLabel);
    else
        parser.errors.RaiseError(Message::ExitForWithoutFor);
}

void exitDo(Parser& parser) {
    if (parser.state.loopExitLabel)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, Opcode::JUMP, parser.state.loopExitLabel);
    else
        parser.errors.RaiseError(Message::ExitDoWithoutDo);
}

void exitProcedure(Parser& parser, const Operand& kind) {
    if (kind.number != parser.state.procedureKind)
        parser.errors.RaiseError(Message::ProcedureKindMismatch, "EXIT");
    parser.code.Emit(Opcode::CLEAR_ERROR);
    parser.jumps.EmitJumpToLabel(nullptr, Opcode::JUMP, "_exit");
}

void jumpTableEntry(Parser& parser, const Operand& label) {
    parser.jumps.JumpToLabel(parser.code.EmitWord(0), label.name);
}

void beginJumpTable(Parser& parser) {
    parser.code.OptimizeStatement();  // the table must not move
    parser.result.number = parser.code.Emit(Opcode::ON_GOTO, 0) + 2;
}

void endJumpTable(Parser& parser, const Operand& table, const Operand& labels) {
    parser.code.PutWord(uint16_t(table.number), uint16_t(2 * labels.number + 2));
}

void jumpIndex(Parser& parser, Operand& index) {
    parser.operands.Coerce(index, ORX_DATATYPE_INTEGER);
    parser.operands.MaterializeOperand(index);
}

void defineLabel(Parser& parser, const Operand& label) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineLabel(label.name, parser.code.Offset());
}
