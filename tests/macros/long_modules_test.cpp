/*
 * Compiles modules with very many texts or constants and checks that the last ones are reached as
 * well as the first.
 */
#include "macros.h"

// Offsets of texts that 16 bits can't hold have an instruction of their own.
TEST_F(Macros, HaveMoreTextThanShortOffsetsReach) {
    std::string statements = "Dim s As String, total As Long\n";
    // 300 different texts of 250 bytes make 75000, more than 65535. Val reads up to the first x,
    // so the total is 300 * 1149.5 = 344850.
    for (int i = 1000; i < 1300; i++)
        statements += "s = \"" + std::to_string(i) + std::string(246, 'x') + "\": total = total + Val(s)\n";
    EXPECT_EQ(RunMain(statements + "Print total; Left(s, 5); Len(s)"), " 344850 1299x 250 ");
}

TEST_F(Macros, HaveThousandsOfGlobalConstants) {
    std::string source;
    for (int i = 1000; i < 6000; i++)
        source += "Global Const ConstantWithALongName" + std::to_string(i) + " = " + std::to_string(i) + "\n";
    Compile("main", source +
                        "Global behind As Integer\nSub Main\nbehind = ConstantWithALongName5999\n"
                        "Print behind; ConstantWithALongName1000\nEnd Sub\n");
    EXPECT_EQ(Run("main"), " 5999  1000 ");
}
