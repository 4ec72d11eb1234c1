/*
 * Dumps a compiled module as a listing of its instructions and checks parts of it, with and
 * without the source at hand.
 */
#include "macros.h"

static constexpr const char* source =
    "Sub Main\nEnd Sub\n"
    "Sub Other(n As Integer)\nn = 5\nOn n GoTo here, there\nhere: Print n\nthere:\nEnd Sub\n";

// The number before an instruction is its byte offset. The opcode and its operands take two bytes
// each: ENTER with four operands fills 0 to 9, so STATEMENT stands at 10 and the next instruction
// at 14.
static constexpr const char* listing =
    "Sub Main\n"
    "              |     0  ENTER (121) 0 4 0 4\r\n"
    "End Sub\n"
    "              |     10  STATEMENT (6) 1\r\n"
    "              |     14  LEAVE (122) 0\r\n"
    "\r\n\r\n"
    "Sub Other(n As Integer)\n"
    "              |     0  ENTER (121) 0 4 4 4\r\n"
    "n = 5\n"
    "              |     10  STATEMENT (6) 1\r\n"
    "              |     14  PUSHI_5 (332)\r\n"
    "              |     16  PUSH_ADDR (132) -52\r\n"
    "              |     20  STORE2 (33)\r\n"
    "On n GoTo here, there\n";

TEST_F(Macros, AreListedWithTheirSource) {
    Compile("main", source);
    // Compile puts its text under "source", while the listing takes the lines from the module's
    // name with .orx.
    MemoryFiles::files["main.orx"] = source;
    ASSERT_EQ(OrxDumpModule(instance, "main"), 0);
    const std::string& text = MemoryFiles::files["main.orm"];
    EXPECT_NE(text.find(listing), std::string::npos) << text;
    for (const char* part :
         {"--- Resources ---\r\nMain\r\nOther\r\n", "ON_GOTO (221) 6 ( 2 ) ", "BUILTIN ", "] _PrintInt"})
        EXPECT_NE(text.find(part), std::string::npos) << part << " in " << text;
    ORX_MODULE module = 0;
    // Dumping does not leave the module loaded.
    EXPECT_EQ(OrxFindModule(instance, "main", &module), -1016);
}

TEST_F(Macros, NeedNoSourceToBeListed) {
    Compile("main", source);
    ASSERT_EQ(OrxDumpModule(instance, "main"), 0);
    EXPECT_NE(MemoryFiles::files["main.orm"].find("  LEAVE (122) 0\r\n"), std::string::npos);
    EXPECT_EQ(OrxDumpModule(instance, "missing"), 53);
}
