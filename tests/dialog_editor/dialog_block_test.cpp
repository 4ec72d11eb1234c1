#include "editor/dialog_editor/dialog_block.h"

#include <gtest/gtest.h>

#include <functional>

#include "orx.h"
#include "temporary_folder.h"

namespace {

constexpr const char* written =
    "  Begin Dialog Order 10, 20, 200, 100, \"Order\", .Check ' the window\r\n"
    "' a comment\r\n"
    "\tText 8, top, 44, 8, \"&Say \"\"now\"\", please:\"  ' here\r\n"
    "  TextBox NoEcho 54 , 24, Width(1, 2), 12, .secret\r\n"
    "  ListBox 8, 40, _\r\n"
    "     80, 30, items, .chosen\r\n"
    "  Unknown 1, 2\r\n"
    "  OKButton 8,80,40,14\r\n"
    "  End Dialog\r\n";

std::string changedLines(const std::string& before, const std::string& after) {
    std::string changes;
    DialogBlock left(before), right(after);
    for (std::size_t i = 0; i < right.Lines().size(); i++)
        if (i >= left.Lines().size() || left.Lines()[i].Source() != right.Lines()[i].Source())
            changes += right.Lines()[i].Source();
    return changes;
}

TEST(DialogBlockTest, ReadsWhatStandsInItsLines) {
    DialogBlock block(written);
    EXPECT_EQ(block.Text(), written);
    ASSERT_EQ(block.Lines().size(), 8u);
    const DialogLine& dialog = block.Lines()[0];
    EXPECT_EQ(dialog.Name(), "Order");
    EXPECT_EQ(dialog.Number(Measure::width), 200);
    EXPECT_EQ(dialog.Text(), "Order");
    const DialogLine& text = block.Lines()[2];
    EXPECT_EQ(text.Text(), "&Say \"now\", please:");
    EXPECT_EQ(text.Number(Measure::y), std::nullopt);
    EXPECT_EQ(text.Number(Measure::width), 44);
    EXPECT_EQ(block.Lines()[3].Name(), "secret");
    EXPECT_EQ(block.Lines()[4].Number(Measure::height), 30);
    EXPECT_EQ(block.Lines()[4].Text(), std::nullopt);
    EXPECT_FALSE(block.Lines()[1].Kind() || block.Lines()[5].Kind());
}

TEST(DialogBlockTest, AChangeTouchesOnlyItsPlace) {
    struct Case {
        std::size_t line;
        std::function<bool(DialogLine&)> change;
        const char* expected;
    };
    const Case cases[] = {
        {6, [](DialogLine& line) { return line.SetNumber(Measure::x, 12); }, "  OKButton 12,80,40,14\r\n"},
        {6, [](DialogLine& line) { return line.SetName("fine"); }, "  OKButton 8,80,40,14, .fine\r\n"},
        {2, [](DialogLine& line) { return !line.SetNumber(Measure::y, 3); }, ""},
        {2, [](DialogLine& line) { return line.SetText("a \"b\""); },
         "\tText 8, top, 44, 8, \"a \"\"b\"\"\"  ' here\r\n"},
        {3, [](DialogLine& line) { return line.SetName(""); },
         "  TextBox NoEcho 54 , 24, Width(1, 2), 12\r\n"},
        {3, [](DialogLine& line) { return !line.SetName("two words"); }, ""},
        {3, [](DialogLine& line) { return line.SetKind(*findControlKind("CheckBox")); },
         "  CheckBox 54 , 24, Width(1, 2), 12, \"Check box\", .secret\r\n"},
        {4, [](DialogLine& line) { return line.SetNumber(Measure::width, 90); },
         "  ListBox 8, 40, _\r\n     90, 30, items, .chosen\r\n"},
        {0, [](DialogLine& line) { return line.SetNumber(Measure::height, 7) && line.SetText("New"); },
         "  Begin Dialog Order 10, 20, 200, 7, \"New\", .Check ' the window\r\n"},
    };
    for (const Case& expected : cases) {
        DialogBlock block(written);
        EXPECT_TRUE(expected.change(block.Lines()[expected.line])) << expected.expected;
        EXPECT_EQ(changedLines(written, block.Text()), expected.expected);
    }
}

TEST(DialogBlockTest, EveryKindThatIsAddedCompiles) {
    TemporaryFolder folder;
    DialogBlock block;
    for (const ControlKind& kind : controlKinds()) block.Add(kind, 4, 4);
    folder.Write("all.orx", "Sub Main\r\n" + block.Text() + "End Sub\r\n");
    orxInstance* instance = nullptr;
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    static std::string errors;
    errors.clear();
    ORX_COMPILE_CALLBACK addError = [](int16_t, ORX_ERROR, int32_t line, const char*, const char* text) {
        errors += std::to_string(line) + ": " + text + '\n';
        return ORX_ERROR{0};
    };
    OrxCompile(instance, folder.Path("all.orx").c_str(), folder.Path("all.orb").c_str(), addError, nullptr,
               nullptr, nullptr);
    EXPECT_EQ(errors, "") << block.Text();
    OrxTerminate(instance);
}

}  // namespace
