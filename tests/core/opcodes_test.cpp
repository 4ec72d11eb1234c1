/*
 * Checks the step from one instruction to the next and the names of opcodes. An opcode is two
 * bytes, low byte first: {0x45, 1} is 0x145, or 325, which has no name but still counts two bytes.
 */
#include "core/codes/opcodes.h"

#include <gtest/gtest.h>

#include <vector>

TEST(Opcodes, WalkOverAnyCode) {
    struct Case {
        const char* what;
        std::vector<uint8_t> code;
        uint32_t length;
    };
    // ON_GOTO's length leaves out the opcode: 8 gives 2 + 8 = 10. MAKE_LOCKLIST rounds 7 up to 8.
    // Cut code can give more than the bytes present.
    const Case cases[] = {
        {"STATEMENT", {6, 0, 1, 0}, 4},
        {"BREAKPT", {147, 0, 1, 0}, 4},
        {"BREAKPT_B", {146, 0, 1}, 3},
        {"ON_GOTO with three targets", {221, 0, 8, 0, 0, 0, 0, 0, 0, 0}, 10},
        {"MAKE_LOCKLIST with three locks", {0x72, 1, 8, 0, 1, 2, 3, 0xfd}, 8},
        {"MAKE_LOCKLIST with an odd length", {0x72, 1, 7, 0, 1, 2, 3, 0xfd}, 8},
        {"ON_GOTO without a length", {221, 0, 0, 0}, 4},
        {"unassigned", {0x45, 1}, 2},
        {"above the table", {0x97, 1}, 2},
        {"cut behind the opcode", {0x72, 1}, 4},
        {"cut inside the opcode", {6}, 2},
    };
    for (const Case& c : cases)
        EXPECT_EQ(instructionLength(c.code.data(), uint32_t(c.code.size())), c.length) << c.what;
}

TEST(Opcodes, HaveTheirListedNames) {
    EXPECT_STREQ(opcodeName(148), "ARRAY_INDEX&SAVE");
    EXPECT_STREQ(opcodeName(Opcode::PUSH_NULL), "NULL");
    EXPECT_STREQ(opcodeName(325), "Illegal OpCode");
    EXPECT_STREQ(opcodeName(413), "Illegal OpCode");
}
