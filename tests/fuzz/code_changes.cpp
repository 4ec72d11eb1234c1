/*
 * Makes one random change to the p-code of a module, in place and without altering its size.
 * findInstructions() walks the module's records and lists the instructions of its procedures;
 * changeCode() picks two of them by the seed and applies one of four kinds of change. The list
 * points into the module, so the buffer must stay where it is meanwhile.
 */
#include "fuzz/code_changes.h"

#include <algorithm>
#include <random>
#include <vector>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "core/modules/module_format.h"

namespace {

struct Instruction {
    uint8_t* start;
    uint32_t length;
};

std::vector<Instruction> findInstructions(uint8_t* module, size_t size) {
    constexpr size_t codeHead = 6;  // the section's tag, the procedure's number and the code's length
    std::vector<Instruction> found;
    size_t record = moduleHeaderSize;
    while (record + recordFrameSize + codeHead < size) {
        uint8_t* payload = module + record + recordFrameSize;
        size_t length = readAt<uint32_t>(module + record + 2);
        record += recordFrameSize + length;
        // A record that claims to reach behind the module ends the search before its payload is
        // read.
        if (record > size) break;
        if (readAt<uint16_t>(payload) != uint16_t(ModuleSection::ProcedureCode) || length < codeHead)
            continue;
        for (uint8_t *code = payload + codeHead, *end = payload + length; end - code >= 2;) {
            uint32_t bytes = instructionLength(code, uint32_t(end - code));
            // Code that can't be split any further ends this procedure, and the search goes on
            // with the next record.
            if (bytes > uint32_t(end - code)) break;
            found.push_back({code, bytes});
            code += bytes;
        }
    }
    return found;
}

}  // namespace

void changeCode(uint8_t* module, size_t size, unsigned seed) {
    std::minstd_rand random(seed);
    std::vector<Instruction> instructions = findInstructions(module, size);
    if (instructions.empty()) return;
    auto any = [&]() -> Instruction& { return instructions[random() % instructions.size()]; };
    Instruction &changed = any(), &other = any();
    switch (random() % 4) {
        case 0:  // another opcode for the same operands
            for (int attempts = 0; attempts < 100; attempts++) {
                auto opcode = uint16_t(random() % opcodeCount);
                // The length must stay the same, or the instructions behind would be read from the
                // wrong place.
                if (opcodeLength(opcode) != changed.length) continue;
                writeAt<uint16_t>(changed.start, opcode);
                break;
            }
            break;
        case 1:  // an operand that stands elsewhere
            // Four bytes are an opcode and at least one operand of two bytes.
            if (changed.length >= 4 && other.length >= 4)
                std::copy_n(other.start + 2, 2, changed.start + changed.length - 2);
            break;
        case 2:  // one that is a little different
            // Adds -8 to 8 and wraps within the byte: 3 less 8 becomes 251.
            if (changed.length >= 4) changed.start[2] = uint8_t(changed.start[2] + random() % 17 - 8);
            break;
        default:  // two change places, or the one before comes again
            if (changed.length == other.length)
                std::swap_ranges(changed.start, changed.start + changed.length, other.start);
            else if (&changed != instructions.data() && (&changed)[-1].length == changed.length)
                std::copy_n((&changed)[-1].start, changed.length, changed.start);
    }
}
