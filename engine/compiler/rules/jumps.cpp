#include "compiler/rules/rule_actions.h"

// Labels, On ... GoTo and Exit.

void ExitFor(orxParser& parser) {
    if (parser.loops.innermost)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.loops.innermost->exitLabel);
    else
        parser.errors.RaiseError(Message::ExitForWithoutFor);
}

void ExitDo(orxParser& parser) {
    if (parser.state.loopExitLabel)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.loopExitLabel);
    else
        parser.errors.RaiseError(Message::ExitDoWithoutDo);
}

void ExitProcedure(orxParser& parser, const orxOperand& kind) {
    if (kind.number != parser.state.procedureKind)
        parser.errors.RaiseError(Message::ProcedureKindMismatch, "EXIT");
    parser.code.Emit(orxOpcode::CLEAR_ERROR);
    parser.jumps.EmitJumpToLabel(nullptr, orxOpcode::JUMP, "_exit");
}

void JumpTableEntry(orxParser& parser, const orxOperand& label) {
    parser.jumps.JumpToLabel(parser.code.EmitWord(0), label.name);
}

void BeginJumpTable(orxParser& parser) {
    parser.code.OptimizeStatement();  // the table must not move
    parser.result.number = parser.code.Emit(orxOpcode::ON_GOTO, 0) + 2;
}

void EndJumpTable(orxParser& parser, const orxOperand& table, const orxOperand& labels) {
    parser.code.PutWord(uint16_t(table.number), uint16_t(2 * labels.number + 2));
}

void JumpIndex(orxParser& parser, orxOperand& index) {
    parser.operands.Coerce(index, ORX_DATATYPE_INTEGER);
    parser.operands.MaterializeOperand(index);
}

void DefineLabel(orxParser& parser, const orxOperand& label) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineLabel(label.name, parser.code.Offset());
}
