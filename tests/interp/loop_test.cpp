/*
 * Runs a recursive p-code procedure on a Machine and checks its result and that the caller's
 * argument stays as it was.
 */
#include <gtest/gtest.h>

#include "interp/machine.h"

TEST(Interpreter, RunsRecursiveFunctions) {
    // CALL 0 inside the code reaches fib itself, because the first procedure added to a new
    // machine has number 0.
    Machine machine;
    // fib = n when n < 2, else fib(n - 1) + fib(n - 2)
    uint16_t fib = machine.Add(R"(
        ENTER 0 12 4 4
        STATEMENT 1
        PUSH_PARAM4 -52
        PUSHI4 2
        LT_L
        JUMPIF_FALSE else
        STATEMENT 2
        PUSH_PARAM4 -52
        STORE_LOC4 -56
        JUMP end
    else:
        STATEMENT 4
        PUSHZ4
        PUSH_PARAM4 -52
        PUSHI4 1
        SUB_L
        GENREF4 0
        CALL 0
        PUSHZ4
        PUSH_PARAM4 -52
        PUSHI4 2
        SUB_L
        GENREF4 4
        CALL 0
        ADD_L
        STORE_LOC4 -56
    end:
        STATEMENT 6
        LEAVE 0
    )",
                               {ORX_DATATYPE_LONG}, ORX_DATATYPE_LONG);
    int32_t n = 20, result = 0;
    EXPECT_EQ(machine.Run(fib, &result, {&n}), 0);
    EXPECT_EQ(result, 6765);
    EXPECT_EQ(n, 20);
}
