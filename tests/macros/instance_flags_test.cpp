/*
 * Sets an instance flag, then compiles and runs a module whose output depends on it.
 */
#include "macros.h"

// What a host may change about the language.

TEST_F(Macros, CallWithParenthesesOnlyWhereTheHostWantsIt) {
    OrxSetInstanceFlags(instance, ORX_INSTANCE_PARENTHESES);
    // With the flag, Show(1, 2) passes two arguments, just as Show 3, 4 does.
    Compile("main", R"(
        Function Five
            Five = 5
        End Function
        Sub Show(a, b)
            Print a; b;
        End Sub
        Sub Main
            Print Five(); Date$ > ""; Time >= 0; Err
            Show(1, 2)
            Show 3, 4
        End Sub)");
    EXPECT_EQ(Run("main"), " 5 -1 -1  0  1  2  3  4 ");
}

TEST_F(Macros, TellProceduresApartByCaseWhereTheHostWantsIt) {
    OrxSetInstanceFlags(instance, ORX_INSTANCE_CASE);
    // The flag separates f from F, but Run still starts MAIN, and YEAR:= and day:= still name
    // their arguments.
    Compile("main", R"(
        Sub f
            Print "small";
        End Sub
        Sub F
            Print "capital";
        End Sub
        Sub MAIN
            f
            F
            Print Day(DateSerial(YEAR:=2020, Month:=2, day:=3))
        End Sub)");
    EXPECT_EQ(Run("main"), "smallcapital 3 ");
}
