/*
 * Evaluates short p-code expressions on the interpreter and compares the outcome, as text, with an
 * expected value or error. A test hands its cases to the Check method for the result type, which
 * has Evaluate wrap each one in a procedure and run it. The value arrives in a field of the
 * fixture, from which it is printed unless an error came back. Cases of one test share a machine,
 * so a failed run has to be halted before the next.
 */
#include <gtest/gtest.h>

#include "core/values/variant.h"
#include "interp/machine.h"

// Expressions in p-code with their value as text, or "E" and the error that they raise.

namespace {

struct Case {
    const char* code;  // instructions between '|'
    const char* expected;
};

class Expressions : public testing::Test {
protected:
    // Leaves the expression's value in the result of a Function.
    std::string Evaluate(ORX_DATATYPE type, std::string code, const char* store) {
        std::replace(code.begin(), code.end(), '|', '\n');
        uint16_t function =
            machine.Add("ENTER 4 96 0 4\n STATEMENT 1\n" + code + "\n" + store + "\n LEAVE 0", {}, type);
        value = {};
        ORX_ERROR outcome = machine.Run(function, &value.asLong);
        if (outcome == 0) return "";
        std::string error = "E" + std::to_string(machine.Error().error);
        // A positive error comes out of the call as -1003, with its number only in the error info;
        // a negative one is returned as it is.
        EXPECT_EQ(outcome, machine.Error().error > 0 ? -1003 : machine.Error().error);
        // The failed procedure is still on the thread, which has to be cleared for the next case.
        OrxThreadHalt(machine.thread);
        return error;
    }

    template <typename Print>
    void Check(ORX_DATATYPE type, const char* store, std::initializer_list<Case> cases, Print print) {
        for (const Case& expression : cases) {
            std::string error = Evaluate(type, expression.code, store);
            EXPECT_EQ(error.empty() ? print() : error, expression.expected) << expression.code;
        }
    }
    void CheckIntegers(std::initializer_list<Case> cases) {
        Check(ORX_DATATYPE_INTEGER, "STORE_LOC2 -52", cases, [&] { return std::to_string(value.asInteger); });
    }
    void CheckLongs(std::initializer_list<Case> cases) {
        Check(ORX_DATATYPE_LONG, "STORE_LOC4 -52", cases, [&] { return std::to_string(value.asLong); });
    }
    void CheckDoubles(std::initializer_list<Case> cases) {
        // The Double's 8 bytes start at -56 and a Long's 4 bytes at -52, so both results end at
        // -48.
        Check(ORX_DATATYPE_DOUBLE, "PUSHA_LOC -56\n STORE8", cases, [&] {
            std::ostringstream text;
            text << value.asDouble;
            return text.str();
        });
    }

    Machine machine;
    ORX_VARIANT value{};
};

}  // namespace

TEST_F(Expressions, Integers) {
    CheckIntegers({
        {"PUSHI2 32767|PUSHI_1|ADD_I", "E6"},
        {"PUSHI2 -32768|PUSHI_1|SUB_I", "E6"},
        {"PUSHI2 200|PUSHI2 200|MUL_I", "E6"},
        {"PUSHI2 -32768|MINUS_I", "E6"},
        {"PUSHI2 32767|INC_I", "E6"},
        {"PUSHI2 -32768|PUSHI2 -1|DIV_I", "E6"},
        {"PUSHI2 -32768|PUSHI_1|DIV_I", "-32768"},
        {"PUSHI_7|PUSHI_0|DIV_I", "E11"},
        {"PUSHI_7|PUSHI_0|MOD_I", "E11"},
        {"PUSHI_7|PUSHI2 -2|MOD_I", "1"},
        {"PUSHI2 -7|PUSHI_2|MOD_I", "-1"},
        {"PUSHI2 -7|PUSHI_2|DIV_I", "-3"},
        {"PUSHI_5|PUSHI_3|AND_I", "1"},
        {"PUSHI_5|PUSHI_3|XOR_I", "6"},
        {"PUSHI_0|PUSHI_0|EQV_I", "-1"},
        {"PUSHI2 -1|PUSHI_0|IMP_I", "0"},
        {"PUSHI_1|PUSHI_2|LT_I|NOT_I", "0"},
        {"PUSHI_9|PUSHI_2|PUSHI_3|MUL_I|SUB_I", "3"},
        {"PUSHI_2|STORE_LOC2 8|PUSH_LOC2 8|PUSHI_5|STORE_LOC2 8|PUSH_LOC2 8|SUB_I", "-3"},  // old value first
        {"PUSHI2 255|STORE_LOC2 8|PUSH_LOC1 8", "255"},
        {"PUSHI_4|DUP2|ADD_I", "8"},
        {"PUSHI2 511|PUSHA_LOC 8|STORE1|PUSH_LOC2 8", "255"},
        {"PUSHI2 511|GENREF1 8|DEREF1", "255"},
        {"PUSHI_7|NOPOP_2 8|PUSH_LOC2 8|ADD_I", "14"},
        {"PUSHI_7|PUSHI8 1|POP8|PUSHI_5|CVT_I_V|POP_V", "7"},
        {"PUSHI4 70000|CVT_L_I", "E6"},
        {"PUSHI8 2.5|CVT_D_I", "2"},
        {"PUSHI8 -3.5|CVT_D_I", "-4"},
        {"PUSHI8 32767.5|CVT_D_I", "E6"},
        {"PUSHI8 -32768.5|CVT_D_I", "-32768"},
        {"PUSHCY 25000|CVT_C_I", "2"},
        {"PUSHI8 1|PUSHZ8|DIV_D|PUSHZ8|LT_D", "E11"},
    });
}

// 65536 * -32768 is exactly the smallest Long and passes. Its remainder by -1 is 0, although the
// division overflows.
TEST_F(Expressions, Longs) {
    CheckLongs({
        {"PUSHI4 2147483647|PUSHI4 1|ADD_L", "E6"},
        {"PUSHI4 65536|PUSHI4 65536|MUL_L", "E6"},
        {"PUSHI4 65536|PUSHI4 -32768|MUL_L", "-2147483648"},
        {"PUSHI4 -2147483648|PUSHI4 -1|DIV_L", "E6"},
        {"PUSHI4 -2147483648|PUSHI4 -1|MOD_L", "0"},
        {"PUSHI4 -2147483648|MINUS_L", "E6"},
        {"PUSHI4 10|PUSHI4 3|SUB_L|STORE_LOC4 8|PUSHI4 100|PUSH_LOC4 8|SUB_L", "93"},
        {"PUSHA_LOC 8|CLEARA|PUSH_DEREFED|POP4|DEREF4", "0"},
        {"PUSHI4 70000|NOPOP_4 8|PUSH_LOC4 8|ADD_L", "140000"},
        {"PUSHI4 -70000|CVT_L_STR 0|CVT_STR_L", "-70000"},
        {"PUSHI4 77|STORE_LOC4 12|PUSHA_LOC 8|ADDL_CONST 4|DEREF4", "77"},
    });
}

// 1 / 0 is E11 but 0 / 0 is E6. A Currency counts ten-thousandths, so 15000 - 5000 is 1.
TEST_F(Expressions, FloatingPoint) {
    CheckDoubles({
        {"PUSHI8 1|PUSHZ8|DIV_D", "E11"},
        {"PUSHZ8|PUSHZ8|DIV_D", "E6"},
        {"PUSHI8 10|PUSHI8 309|POW_D", "E6"},
        {"PUSHZ8|PUSHZ8|POW_D", "1"},
        {"PUSHZ8|PUSHI8 -1|POW_D", "E5"},
        {"PUSHI8 -8|PUSHI8 0.5|POW_D", "E5"},
        {"PUSHI8 -2|PUSHI8 3|POW_D", "-8"},
        {"PUSHI4 16777217|CVT_L_F|CVT_F_D", "1.67772e+07"},
        {"PUSHI8 1000000|PUSHI8 1000000|MUL_D|PUSHI8 4|PUSHI8 8|DIV_D|ADD_D", "1e+12"},
        {"PUSHCY 15000|PUSHCY 5000|SUB_C|CVT_C_D", "1"},
        {"PUSHI8 1.5|NOPOP_8 8|PUSH_LOC8 8|ADD_D", "3"},
        {"PUSHI8 -1.25|CVT_D_STR 0|CVT_STR_D", "-1.25"},
        {"PUSHI8 2.5|CVT_D_F|CVT_F_STR 0|CVT_STR_F|CVT_F_D", "2.5"},
        {"PUSHCY 12500|CVT_C_STR 0|CVT_STR_C|CVT_C_D", "1.25"},
        {"PUSHI8 36160|CVT_DT_STR 0|CVT_STR_DT", "36160"},
        {"PUSHI_3|CVT_I_F|CVT_F_DT|CVT_DT_L|CVT_L_DT|CVT_DT_C|CVT_C_DT|CVT_DT_F|CVT_F_D|CVT_D_DT", "3"},
        {"PUSHI_3|CVT_I_V|CVT_V_DT|CVT_DT_D", "3"},
    });
}

TEST_F(Expressions, StringsAndVariants) {
    // Has to come before the cases, since Add gives a procedure the locals known at that moment.
    // The Variants lie 16 bytes apart, at 8 and 24.
    for (uint16_t offset : {8, 24}) machine.locals.push_back(Machine::Local(ORX_DATATYPE_VARIANT, offset));
    // 3 + 0.5 is 3.5 and rounds to 4. In the last case the variable becomes 9 after its value was
    // pushed, and the pushed 5 must stay.
    CheckIntegers({
        {"PUSHI_12|CVT_I_STR 0|PUSHI4 -7|CVT_L_STR 8|STRCAT 16|CVT_STR_I", "E13"},  // "12-7"
        {"PUSHI_12|CVT_I_STR 0|PUSHI_7|CVT_I_STR 8|STRCAT 16|CVT_STR_I", "127"},
        {"NULL_STRING|CVT_STR_I", "0"},
        {"NULL_STRING|NULL_STRING|EQ_STR_BIN", "-1"},
        {"PUSHI_1|CVT_I_STR 0|NULL_STRING|LT_STR_BIN", "0"},
        {"PUSHI_1|CVT_I_STR 0|NULL_STRING|GT_STR_BIN", "-1"},
        {"PUSHI_1|CVT_I_STR 0|PUSHI_1|CVT_I_STR 8|LE_STR_BIN", "-1"},
        {"PUSHI_1|CVT_I_STR 0|PUSHI_2|CVT_I_STR 8|GE_STR_BIN", "0"},
        {"PUSHI_5|CVT_I_V|PUSHI_5|CVT_I_V|LIKE_V_BIN|CVT_V_I", "-1"},
        {"PUSHI_3|CVT_I_V|PUSHI8 0.5|CVT_D_V|ADD_V 8|CVT_V_I", "4"},
        {"PUSHI2 32767|CVT_I_V|PUSHI_1|CVT_I_V|ADD_V 8|CVT_V_I", "E6"},  // the sum is the Long 32768
        {"NULL|CVT_V_I", "E94"},
        {"NULL|CVT_V_I_FORIF", "0"},
        {"PUSHI_3|CVT_I_STR 0|CVT_STR_V 8|PUSHI_4|CVT_I_V|CAT_V 24|CVT_V_I", "34"},
        {"PUSHI_5|CVT_I_V|PUSHI_5|CVT_I_STR 0|CVT_STR_V 8|EQ_V|CVT_V_I", "-1"},
        {"PUSHI_5|CVT_I_V|PUSHA_LOC 8|STORE_V|PUSH_LOC_V 8|PUSHI_9|CVT_I_V|PUSHA_LOC 8|STORE_V|CVT_V_I", "5"},
    });
}

TEST_F(Expressions, PassOverUnknownOpcodes) {
    // 5 and 1 have to meet on the stack, so whatever stands between them, PUSH_CON8 with its
    // operand included, must leave nothing there.
    CheckIntegers({{"PUSHI_5|325|413|65535|NOP|PUSH_CON8 9|PUSHI_1|ADD_I", "6"}});
}
