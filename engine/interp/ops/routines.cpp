#include "interp/ops/routines.h"

#include "interp/interpreter.h"

orxRoutines::orxRoutines(std::initializer_list<orxRoutine> family) {
    for (const orxRoutine& routine : family) table[uint16_t(routine.opcode)] = routine;
}

ORX_DESCR& orxStack::Descriptor(int operandOffset) const {
    return *Frame<ORX_DESCR>(interpreter.activation->code->descriptorsStart + Word(operandOffset));
}

const orxInstruction* orxStack::GoOnBehind(int operandBytes) const {
    orxPreparedCode& code = *interpreter.activation->code;
    int cells = int(top - frame - code.localBytes) / orxCellSize;
    return code.At(uint32_t(OperandsOffset() + operandBytes), cells);
}
