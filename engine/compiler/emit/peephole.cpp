#include <cstring>
#include <optional>

#include "compiler/emit/code_buffer.h"
#include "compiler/parser.h"

namespace {

constexpr uint32_t longestResult = 100;

struct Replacement {
    Opcode opcode;
    bool keepsOperand;  // of the first instruction
};

std::optional<Replacement> replacementOf(uint16_t first, uint16_t second) {
    if (first == uint16_t(Opcode::PUSHA_LOC) && second == uint16_t(Opcode::STORE4))
        return Replacement{Opcode::STORE_LOC4, true};
    if (first == uint16_t(Opcode::PUSHA_LOC) && second == uint16_t(Opcode::STORE2))
        return Replacement{Opcode::STORE_LOC2, true};
    if (first == uint16_t(Opcode::PUSHI_1) && second == uint16_t(Opcode::ADD_I))
        return Replacement{Opcode::INC_I, false};
    return std::nullopt;
}

// To a place behind code that may get shorter. Jumps of conditions are still open.
bool leadsOn(const uint8_t* instruction) {
    return readAt<uint16_t>(instruction) == uint16_t(Opcode::JUMPIF_TRUE) &&
           readAt<int16_t>(instruction + 2) > 0;
}

}  // namespace

// Rewrites PUSHA_LOC STORE2/STORE4 and PUSHI_1 ADD_I of one statement into single instructions, in place.
// Gives the new length; a statement whose result would pass 100 bytes stays as it is.
static uint32_t optimizeCode(uint8_t* code, uint32_t length) {
    uint8_t result[longestResult];
    uint32_t written = 0;
    bool changed = false;
    for (uint32_t at = 0; at < length;) {
        uint32_t size = instructionLength(code + at, length - at);
        uint32_t next = at + size;
        if (next > length || leadsOn(code + at)) return length;
        std::optional<Replacement> shorter;
        if (next + 2 <= length)
            shorter = replacementOf(readAt<uint16_t>(code + at), readAt<uint16_t>(code + next));
        uint32_t newSize = !shorter ? size : shorter->keepsOperand ? 4 : 2;
        if (written + newSize > longestResult) return length;
        std::memcpy(result + written, code + at, newSize);
        if (shorter) {
            writeAt<uint16_t>(result + written, uint16_t(shorter->opcode));
            next += 2;
            changed = true;
        }
        written += newSize;
        at = next;
    }
    if (!changed) return length;
    std::memcpy(code, result, written);
    return written;
}

void CodeBuffer::OptimizeStatement() {
    if (compiler.options.optimize && statementStart >= 0 && statementHasPattern)
        length = uint32_t(statementStart) +
                 optimizeCode(bytes.get() + statementStart, length - uint32_t(statementStart));
    statementHasPattern = false;
}
