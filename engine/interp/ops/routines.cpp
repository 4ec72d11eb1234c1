#include "interp/ops/routines.h"

#include <array>
#include <string>

#include "core/errors/error.h"
#include "interp/interpreter.h"

static void refuse(orxStack& stack) {
    throw orxError(51, std::string("The instruction ") + orxOpcodeName(uint16_t(stack.instruction->a)) +
                           " is not implemented yet");
}

// Filled while the library loads, in whatever order its files come.
static std::array<orxRoutine, orxOpcodeCount>& routines() {
    static std::array<orxRoutine, orxOpcodeCount> table = [] {
        std::array<orxRoutine, orxOpcodeCount> empty;
        for (uint16_t number = 0; number < orxOpcodeCount; number++)
            empty[number] = {orxOpcode(number), 0, 0, refuse, nullptr, orxResultPlace::Unknown};
        return empty;
    }();
    return table;
}

orxRoutines::orxRoutines(std::initializer_list<orxRoutine> family) {
    for (const orxRoutine& routine : family) routines()[uint16_t(routine.opcode)] = routine;
}

const orxRoutine* orxFindRoutine(orxOpcode opcode) {
    static const auto& table = routines();
    return uint16_t(opcode) < orxOpcodeCount ? &table[uint16_t(opcode)] : nullptr;
}

ORX_DESCR& orxStack::Descriptor(int operandOffset) const {
    return *Frame<ORX_DESCR>(interpreter.activation->code->descriptorsStart + Word(operandOffset));
}

const orxInstruction* orxStack::GoOnBehind(int operandBytes) const {
    orxPreparedCode& code = *interpreter.activation->code;
    int cells = int(top - frame - code.localBytes) / orxCellSize;
    return code.At(uint32_t(OperandsOffset() + operandBytes), cells);
}
