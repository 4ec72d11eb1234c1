/*
 * Runs P-code loops and computed jumps on a Screen and compares the text they show. That text ends
 * in E and the error's number when the run fails, so one string covers both the passes and the
 * failure. The loop cases stand in a table, and sourceOf turns them into source.
 */
#include "interp/screen.h"

// Loops and computed jumps.

struct Loop {
    const char* type;
    const char* from;
    const char* to;
    const char* step;
    const char* shown;  // the control variable in each pass, and at the end
};

// Builds a loop that shows its variable in each pass and once after the end. The variable lies at
// 40. The loop keeps its own values at 8 and 24, which FOR_ENTER and FOR_NEXT both have to name,
// 16 bytes apart so that a variant fits. The '|' and the `show` line aren't assembler syntax but
// are left for Screen::Show.
static std::string sourceOf(const Loop& loop) {
    std::string type = loop.type, name = type == "Currency" ? "C" : type.substr(0, 1);
    if (type == "Single") name = "F";
    std::string push = type == "Variant"                    ? "PUSHA_LOC 40"
                       : type == "Integer"                  ? "PUSH_LOC2 40"
                       : type == "Long" || type == "Single" ? "PUSH_LOC4 40"
                                                            : "PUSH_LOC8 40";
    std::string show = "show " + type + " " + push + "\n";
    return std::string("ENTER 1 88 0 4\n STATEMENT 1\n PUSHA_LOC 0\n PUSHA_LOC 40\n") + loop.from + "|" +
           loop.to + "|" + loop.step + "\n FOR_ENTER_" + name + " 8 24 253 end\n body:\n STATEMENT 2\n" +
           show + "STATEMENT 3\n FOR_NEXT_" + name + " 0 8 24 253 body\n end:\n STATEMENT 4\n" + show +
           "STATEMENT 5\n LEAVE 0";
}

// A loop ends when its variable has passed the limit, so 1 to 2 in halves leaves 2.5, and 1 to 0
// shows just the 1 at the end. Integer 32767 + 1 and Long 2147483646 + 2 overflow and give error
// 6. Currency counts in ten-thousandths: 10000 is 1.
TEST(Loops, CountInTheTypeOfTheirVariable) {
    Screen screen;
    for (const Loop& loop : std::initializer_list<Loop>{
             {"Integer", "PUSHI_1", "PUSHI_0", "PUSHI_1", " 1 "},
             {"Integer", "PUSHI_10", "PUSHI_1", "PUSHI2 -3", " 10  7  4  1 -2 "},
             {"Integer", "PUSHI2 32766", "PUSHI2 32767", "PUSHI_1", " 32766  32767 E6"},
             {"Long", "PUSHI4 2147483646", "PUSHI4 2147483647", "PUSHI4 2", " 2147483646 E6"},
             {"Single", "PUSHZ4", "PUSHI_1|CVT_I_F", "PUSHI8 0.5|CVT_D_F", " 0  .5  1  1.5 "},
             {"Double", "PUSHI8 1", "PUSHI8 0", "PUSHI8 -0.5", " 1  .5  0 -.5 "},
             {"Currency", "PUSHCY 10000", "PUSHCY 20000", "PUSHCY 5000", " 1  1.5  2  2.5 "},
             {"Variant", "PUSHI_1|CVT_I_V", "PUSHI_2|CVT_I_V", "PUSHI8 0.5|CVT_D_V", " 1  1.5  2  2.5 "},
             {"Variant", "PUSHI_2|CVT_I_V", "PUSHI_1|CVT_I_V", "PUSHI2 -1|CVT_I_V", " 2  1  0 "},
             {"Variant", "PUSHI_1|CVT_I_STR 0|CVT_STR_V 64", "PUSHI_2|CVT_I_V", "PUSHI_1|CVT_I_V",
              " 1  2  3 "},
             {"Variant", "PUSHI_0|CVT_I_DT|CVT_DT_V", "PUSHI_1|CVT_I_V", "PUSHI_1|CVT_I_V",
              "12:00:00 AM12/31/18991/1/00"},
         }) {
        bool isVariant = loop.type == std::string("Variant");
        // The eight bytes of a Double are enough for the other plain types too.
        screen.locals = {Machine::Local(isVariant ? ORX_DATATYPE_VARIANT : ORX_DATATYPE_DOUBLE, 40)};
        if (isVariant)
            for (uint16_t offset : {8, 24, 64})
                screen.locals.push_back(Machine::Local(ORX_DATATYPE_VARIANT, offset));
        EXPECT_EQ(screen.Show(sourceOf(loop)), loop.shown) << loop.type << " " << loop.from;
    }
}

// FOR_ENTER is jumped over, so nothing has set 8 and 12, and FOR_NEXT has to leave after one pass.
TEST(Loops, EndWhenTheyWereEnteredInTheMiddle) {
    Screen screen;
    EXPECT_EQ(screen.Show(R"(
        ENTER 0 16 0 4
        STATEMENT 1
        JUMP body
        PUSHA_LOC 0
        PUSHA_LOC 4
        PUSHI_1
        PUSHI_9
        PUSHI_1
        FOR_ENTER_I 8 12 253 end
    body:
        STATEMENT 2
        show Integer PUSH_LOC2 4
        FOR_NEXT_I 0 8 12 253 body
    end:
        STATEMENT 2
        LEAVE 0
    )"),
              " 0 ");
}

TEST(Jumps, GoWhereTheNumberSays) {
    Screen screen;
    std::string source = R"(
        ENTER 0 0 0 4
        STATEMENT 1
        PUSHI2 NUMBER
        ON_GOTO one two
        STATEMENT 2
        show Integer PUSHI_0
        JUMP end
    one:
        show Integer PUSHI_1
        JUMP end
    two:
        show Integer PUSHI_2
    end:
        LEAVE 0
    )";
    // With two labels, 0 and 3 fall through to the next statement and show 0, while -1 and 256 lie
    // outside 0 to 255 and give error 5.
    constexpr std::pair<const char*, const char*> cases[] = {{"-1", "E5"}, {"0", " 0 "}, {"1", " 1 "},
                                                             {"2", " 2 "}, {"3", " 0 "}, {"256", "E5"}};
    for (auto [number, shown] : cases)
        EXPECT_EQ(screen.Show(std::string(source).replace(source.find("NUMBER"), 6, number)), shown)
            << number;
}
