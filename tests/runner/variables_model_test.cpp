/*
 * Checks how the variables of a paused macro are listed, changed and described. The values exist
 * only while the macro stands still, so the work is done inside an answer to a pause.
 * VariablesModel turns them into indented lines that open and close; a line leads to its variable,
 * and changeValue writes a new value from text. findVariable takes the other way, from a name at a
 * source line to the variable.
 */
#include "runner/variables_model.h"

#include "platform/spelled_names.h"
#include "platform/text.h"
#include "runner/debugging_host.h"
#include "runner/variable_lookup.h"
#include "runner/variable_value.h"

// The tests count on line numbers here: 9 lies in Main, 17 is its last statement and 20 belongs to
// Idle. Adding or removing a line means changing those numbers too.
static constexpr const char* source = R"(Type Item
    product As String
    price As Currency
End Type
Global rate As Integer
Sub Main
    Dim i As Integer, s As String, a(1 To 25) As Integer, grid(1, 1) As Long
    Dim orders(1 To 2) As Item, v, none, one As Item
    i = 5: rate = 3
    s = "ab"
    a(3) = 7
    grid(1, 0) = 9
    orders(2).product = "Spade" & Chr$(13) & Chr$(10)
    orders(2).price = 24.9: one.price = 9.5
    v = 1.5
    none = Null
    i = i + 1
End Sub
Sub Idle
    Dim s As String
    s = "idle"
End Sub
)";

namespace {

class VariablesTest : public HostTest {
protected:
    // At the last statement of Main.
    void PauseAndDo(std::function<void()> work) {
        Edit("v.orx", source).breakpoints = {17};
        host.answers = {std::move(work)};
        host.debugger.RunCommand();
        EXPECT_EQ(host.pauses, (std::vector<int>{17, 17})) << host.console;
    }
    // Serves as a check as well: a missing text fails the test and shows the whole list. The
    // number returned is then one past the last line. Texts must match in full, with indentation
    // and sign.
    std::size_t LineOf(const std::string& text) {
        auto line = std::ranges::find(model.Lines(), text, &VariableLine::text);
        if (line == model.Lines().end()) ADD_FAILURE() << "no line " << text << " in\n" << Text();
        return std::size_t(line - model.Lines().begin());
    }
    void Toggle(const std::string& text) { model.ToggleAtLine(LineOf(text)); }
    std::string Text(std::size_t first = 0, std::size_t count = 99) {
        std::string text;
        for (std::size_t i = first; i < std::min(first + count, model.Lines().size()); i++)
            text += model.Lines()[i].text + '\n';
        return text;
    }

    VariablesModel model{host};
};

}  // namespace

TEST_F(VariablesTest, ShowsTheVariablesOfTheCall) {
    // A plus marks a closed line and a minus an open one. Toggling changes the sign, so a line has
    // to be named as it looks at that moment.
    PauseAndDo([&] {
        EXPECT_EQ(
            Text(),
            "+Globals\n-Main\n  i%: 5\n  s$: \"ab\"\n  +a\n  +grid\n  +orders\n  +one (Item)\n  v: 1.5\n"
            "  none: \n");
        Toggle("  +a");
        // Elements come in groups of ten counted from the lower bound, so 25 of them make two full
        // groups and one of five.
        EXPECT_EQ(Text(4, 4), "  -a\n   +(1..10):\n   +(11..20):\n   +(21..25):\n");
        Toggle("   +(1..10):");
        EXPECT_EQ(Text(5, 4), "   -(1..10):\n     (1)%: 0\n     (2)%: 0\n     (3)%: 7\n");
        // Closing the array moves the lines below it back up, so grid stands at index 5 again.
        Toggle("  -a");
        Toggle("  +grid");
        Toggle("   +(0..1):");
        Toggle("     +(1)");
        Toggle("      +(0..1):");
        // The first index is opened before the second: the 9 stored in grid(1, 0) is found under
        // (1) and then (0).
        EXPECT_EQ(
            Text(5, 7),
            "  -grid\n   -(0..1):\n     +(0)\n     -(1)\n      -(0..1):\n        (0)&: 9\n        (1)&: 0\n");
        Toggle("  -grid");
        Toggle("  +orders");
        Toggle("   +(1..2):");
        Toggle("     +(2) (Item)");
        // The carriage return and the line feed each appear as one \x01, which keeps the value on
        // a single line.
        EXPECT_EQ(
            Text(8, 4),
            "     +(1) (Item)\n     -(2) (Item)\n       product$: \"Spade\x01\x01\"\n       price@: 24.9\n");
    });
    // The run is over, so there is no call left to list.
    EXPECT_EQ(Text(), "");
}

// The cases build on each other: each line looked for is what the one before left. Integer i takes
// 2.5 as 2 but refuses 70000, 12x and &H10 and keeps its 2, while the variant v takes a number as
// well as a text.
TEST_F(VariablesTest, ChangesValues) {
    const struct {
        const char *line, *text, *after;
    } cases[] = {
        {"  i%: 5", "2.5", "  i%: 2"}, {"  i%: 2", "70000", "  i%: 2"},
        {"  i%: 2", "12x", "  i%: 2"}, {"  i%: 2", "&H10", "  i%: 2"},
        {"  i%: 2", "12", "  i%: 12"}, {"  v: 1.5", "12", "  v: 12"},
        {"  v: 12", "x", "  v: x"},    {"  s$: \"ab\"", "a\r\n", "  s$: \"a\x01\x01\""},
    };
    PauseAndDo([&] {
        for (const auto& [line, text, after] : cases) {
            std::string name;
            std::optional<ORX_VAR_INFO> variable = model.FindVariableAtLine(LineOf(line), name);
            ASSERT_TRUE(variable);
            changeValue(host, *variable, text);
            // Looks the new line up just to fail if it isn't there.
            LineOf(after);
        }
        Toggle("  +orders");
        Toggle("   +(1..2):");
        Toggle("     +(2) (Item)");
        std::string name;
        std::optional<ORX_VAR_INFO> price = model.FindVariableAtLine(LineOf("       price@: 24.9"), name);
        ASSERT_TRUE(price);
        // The name is put together from the lines above, not taken from the text of the line,
        // which is just "price@".
        EXPECT_EQ(name, "orders(2).price");
        EXPECT_STREQ(price->procedure, "Main");
        // The heading of a call is no variable, so nothing is returned.
        EXPECT_FALSE(model.FindVariableAtLine(LineOf("-Main"), name));
    });
}

// The printed sum reveals the type: a numeric v changed to 12 gives 13, while the text "7" changed
// to 12 stays a text and gives 121. An integer takes 2.5 and 1.5 takes 70000 unharmed, so a
// variant isn't bound to its former range.
TEST_F(VariablesTest, ChangedValuesOfVariantsStayNumbers) {
    const struct {
        const char *before, *text, *after;  // what Print shows of it + 1
    } cases[] = {{"7", "12", " 13"},   {"7", "2.5", " 3.5"},         {"1.5", "70000", " 70001"},
                 {"Empty", "3", " 4"}, {"CCur(1)", "2.25", " 3.25"}, {"\"7\"", "12", "121"},
                 {"7", "abc", "abc1"}};
    for (const auto& [before, text, after] : cases) {
        host.output.clear();
        Edit("typed.orx", "Sub Main\nDim v\nv = " + std::string(before) +
                              "\nIf VarType(v) = 8 Then Print v & 1 Else Print v + 1\nEnd Sub\n");
        host.breakpoints.SetBreakpointAtLine(*host.active, Breakpoints::Operation::set, 4);
        host.answers.push_back([&] {
            changeValue(host, *findVariable(host, host.active->path, 4, "v"), text);
            host.debugger.RunCommand();
        });
        host.debugger.RunCommand();
        host.debugger.Halt();  // the next start is meant
        // Print puts a blank before and after a positive number but none around a text, so a
        // leading blank in the expected value calls for one at the end.
        EXPECT_EQ(host.output, std::string(after) + (after[0] == ' ' ? " \r\n" : "\r\n"))
            << before << ' ' << text;
    }
}

// The two letters are filled up with blanks to four, as the full stop after them shows. The eight
// characters of the second text are refused, not cut off, so "xy" remains.
TEST_F(VariablesTest, ChangesTextsOfAFixedLength) {
    Edit("fixed.orx", "Sub Main\nDim code As String * 4\ncode = \"abcd\"\nPrint code; \".\"\nEnd Sub\n");
    host.breakpoints.SetBreakpointAtLine(*host.active, Breakpoints::Operation::set, 4);
    host.answers.push_back([&] {
        for (const char* text : {"xy", "too long"})
            changeValue(host, *findVariable(host, host.active->path, 4, "code"), text);
        host.debugger.RunCommand();
    });
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "xy  .\r\n");
    EXPECT_EQ(host.message, "code takes texts of up to 4 characters.");
}

// Each text is refused for its own reason: beyond the range of an Integer, a comma instead of a
// point, an amount too large. The zeros printed at the end prove that nothing was written.
TEST_F(VariablesTest, SaysWhatAVariableTakes) {
    Edit("kinds.orx", "Sub Main\nDim i As Integer, d As Double, c As Currency\nPrint i; d; c\nEnd Sub\n");
    host.breakpoints.SetBreakpointAtLine(*host.active, Breakpoints::Operation::set, 3);
    host.answers.push_back([&] {
        for (const auto& [name, text, message] :
             {std::tuple{"i", "99999", "i takes whole numbers from -32768 to 32767."},
              std::tuple{"d", "46,5", "d takes numbers of up to 308 digits, such as 46.5."},
              std::tuple{"c", "1e20", "c takes amounts of up to 14 digits, such as 46.5."}}) {
            EXPECT_FALSE(changeValue(host, *findVariable(host, host.active->path, 3, name), text));
            EXPECT_EQ(host.message, message);
        }
        host.debugger.RunCommand();
    });
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, " 0  0  0 \r\n");
}

TEST_F(VariablesTest, DescribesTheVariableUnderANameInTheText) {
    using Lines = std::vector<std::string>;
    PauseAndDo([&] {
        auto describe = [&](int line, const char* name) {
            std::optional<ORX_VAR_INFO> variable = findVariable(host, host.active->path, line, name);
            return variable ? describeVariable(host, *variable, name).lines : Lines{};
        };
        EXPECT_EQ(describe(9, "i"), (Lines{"Name: i", "Scope: Main", "Type: Integer", "Value: 5"}));
        // The name is found whatever its case, but shown as it was asked for.
        EXPECT_EQ(describe(9, "GRID"), (Lines{"Name: GRID", "Scope: Main", "Type: array of Longs",
                                              "Value: ", "Bounds: [0..1][0..1]"}));
        EXPECT_EQ(describe(9, "One.Price"),
                  (Lines{"Name: One.Price", "Scope: Main", "Type: Currency", "Value: 9.5"}));
        // In turn: no such variable, no such field, a field of a plain value, a field of an
        // Integer, and a field with nothing before the point.
        for (const char* unknown : {"missing", "one.missing", "one.price.more", "i.price", ".price"})
            EXPECT_EQ(describe(9, unknown), Lines{}) << unknown;
        EXPECT_EQ(describe(20, "s"), Lines{});  // Idle isn't running
        // The length includes the two quotes, so 42 stands for 40 letters. Element 3 of the
        // description is the line with the value.
        auto valueOf = [&](std::size_t length, const char* letter) {
            std::string value;
            while (length-- > 2) value += letter;
            changeValue(host, *findVariable(host, host.active->path, 9, "s"), platform::nameFromUtf8(value));
            return platform::toUtf8(describe(9, "s")[3]);
        };
        EXPECT_EQ(valueOf(42, "x"), "Value: \"" + std::string(40, 'x') + '"');
        // One character more is too many: a quote, 38 letters and three dots make 42 again.
        EXPECT_EQ(valueOf(43, "x"), "Value: \"" + std::string(38, 'x') + "...");
        // The limit counts letters, not bytes: again 38 are shown, and each takes one byte more in
        // UTF-8 than an x.
        EXPECT_EQ(valueOf(43, "\u0436").size(), valueOf(43, "x").size() + 38) << "of two bytes each";
    });
}
