/*
 * Registers instruction functions by their opcode, and finds a running instruction's descriptor
 * and successor.
 */
#include "interp/ops/routines.h"

#include "interp/interpreter.h"

Routines::Routines(std::initializer_list<Routine> family) {
    for (const Routine& routine : family) table[uint16_t(routine.opcode)] = routine;
}

ORX_DESCR& Stack::Descriptor(int operandOffset) const {
    return *Frame<ORX_DESCR>(interpreter.activation->code->descriptorsStart + Word(operandOffset));
}

const Instruction* Stack::GoOnBehind(int operandBytes) const {
    PreparedCode& code = *interpreter.activation->code;
    // Counts only the working stack, which begins behind the local variables in the frame.
    int cells = int(top - frame - code.localBytes) / cellSize;
    return code.At(uint32_t(OperandsOffset() + operandBytes), cells);
}
