#include "macros.h"

// Offsets of texts that 16 bits can't hold have an instruction of their own.
TEST_F(Macros, HaveMoreTextThanShortOffsetsReach) {
    std::string statements = "Dim s As String, total As Long\n";
    for (int i = 1000; i < 1300; i++)
        statements += "s = \"" + std::to_string(i) + std::string(246, 'x') + "\": total = total + Val(s)\n";
    EXPECT_EQ(RunMain(statements + "Print total; Left(s, 5); Len(s)"), " 344850 1299x 250 ");
}
