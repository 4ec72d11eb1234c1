/*
 * Changes and reads the formats of several objects of the shop universe through one selection.
 * Change goes through the document, so Undo takes it back, and Common gives what the selected
 * objects share. The settings folder is redirected for each test, because number formats that were
 * used are offered again later.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "designeragent/format/format_selection.h"
#include "reporting/universe/universe_text.h"
#include "tests/temporary_folder.h"

using namespace reporting;

namespace {

class FormatSelectionTest : public testing::Test {
protected:
    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    ElementId Object(const char* className, const char* name) {
        return document.Universe().FindObject(className, name)->Id();
    }
    const ObjectFormat& FormatOf(ElementId id) { return (*document.Universe().Objects().Find(id))->format; }

    // Members are initialised in the order they are declared: the ids are looked up in the
    // document, and the selection needs both.
    UniverseDocument document{"examples/shop/Shop.universe"};
    ElementId quantity = Object("Measures", "Quantity"), city = Object("Customers", "City");
    FormatSelection both{document, {quantity, city}};
    TemporaryFolder folder;
};

}  // namespace

TEST_F(FormatSelectionTest, HasInCommonWhatAllAgreeOn) {
    std::string before = describeUniverse(document.Universe());
    EXPECT_TRUE(FormatSelection(document, {city}).Common().IsEmpty());
    EXPECT_TRUE(FormatSelection(document, {}).Common().IsEmpty());

    // City alone gets a format, so the two objects have nothing in common yet.
    FormatSelection(document, {city}).Change({.isBold = true, .topBorder = BorderStyle::thick});
    EXPECT_TRUE(both.Common().IsEmpty());
    both.Change({.isBold = true, .textColour = Colour{1, 2, 3}});
    ObjectFormat common = both.Common();
    EXPECT_EQ(common.isBold, true);
    EXPECT_EQ(common.textColour, (Colour{1, 2, 3}));
    // Change sets just the fields it is given. City keeps its thick border, Quantity has none, so
    // there is no common value.
    EXPECT_EQ(common.topBorder, std::nullopt);
    EXPECT_EQ(common.wrapsWords, false);  // of those that have a format
    EXPECT_EQ(FormatOf(city).topBorder, BorderStyle::thick);

    // One Undo takes the last change back from both objects, while City keeps the format it got
    // before.
    document.Undo();
    EXPECT_TRUE(FormatOf(quantity).IsEmpty());
    both.Clear();
    EXPECT_TRUE(FormatOf(city).IsEmpty());
    EXPECT_TRUE(describeUniverse(document.Universe()) == before);
}

TEST_F(FormatSelectionTest, LeavesLinkedObjectsAlone) {
    // The shift binds more tightly than the or, so this is 65536 + 1 = 65537.
    constexpr ElementId linked = 1 << 16 | 1;
    document.Run("Link", [](Universe& universe) {
        universe.Classes().Add({.name = "Linked", .objects = {linked}}, linked);
        universe.Objects().Add({.name = "Far", .classId = linked}, linked);
    });
    // A linked object in the selection is passed over. It doesn't keep City from being changed.
    FormatSelection(document, {linked, city}).Change({.isItalic = true});
    EXPECT_EQ(FormatOf(city).isItalic, true);
    EXPECT_TRUE(FormatOf(linked).IsEmpty());
}

TEST_F(FormatSelectionTest, OffersNumberFormatsThatWereUsed) {
    auto isOffered = [&](const char* format) {
        std::vector<std::string> formats = FormatSelection(document, {city}).NumberFormats();
        return std::ranges::count(formats, format);
    };
    const char* own = "0.0;(0.0) \"x=1\"";
    EXPECT_EQ(isOffered(own), 0);
    both.Change({.numberFormat = own});
    // Two objects use the format, yet it is listed once.
    EXPECT_EQ(isOffered(own), 1);
    both.Clear();
    // No object has the format any more, so the list can't come from the universe alone.
    EXPECT_EQ(isOffered(own), 1);
}
