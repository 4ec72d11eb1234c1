/*
 * Checks three helpers that work on plain text: file names made from universe names, the search
 * for a text, and window placements kept as four numbers.
 */
#include <gtest/gtest.h>

#include "designeragent/document/file_names.h"
#include "designeragent/document/window_placement.h"
#include "designeragent/find/match_text.h"

TEST(FileNames, ProposalsAreShortAndKeepDigits) {
    // A proposal has at most eight characters, and letters give way to digits: "Customers 2000"
    // keeps 2000 and has room for Cust. É counts as one character.
    for (auto [name, proposed] : {std::pair{"Sales Q1", "Sales_Q1"},
                                  {"A-B-C-D-E", "A_B_C_DE"},
                                  {"Customers 2000", "Cust2000"},
                                  {"123456789012", "12345678"},
                                  {"Sales & Costs (1999)", "Sale1999"},
                                  {"2000-2001 Budget 12", "20002001"},
                                  {"  ", ""},
                                  {"Éléments d'été 99", "Élémen99"}})
        EXPECT_EQ(proposedFileName(name), proposed);
}

TEST(MatchText, CountsCharactersAndKnowsWords) {
    std::string garden = "Jardins d'Été";
    // The first switch makes capitals count, the second finds whole words only. An underscore
    // belongs to a word, so the id at 7 in region_id is passed over for the one at 10.
    EXPECT_EQ(matchText({"ÉTÉ", false, true}, garden), 10u);
    EXPECT_EQ(matchText({"ÉTÉ", true, true}, garden), std::nullopt);
    EXPECT_EQ(matchText({"id", true, true}, "region_id id"), 10u);
    EXPECT_EQ(matchText({"id", true, false}, "region_id id"), 7u);
    EXPECT_EQ(matchText({"id", true, false}, "region_id id", 8), 10u);
    // A start behind the end of the text finds nothing.
    EXPECT_EQ(matchText({"id", true, false}, "id", 3), std::nullopt);
}

TEST(WindowPlacement, IsStoredWithItsStateAndStaysInSight) {
    // The state is kept in the signs: a negative width means minimised, a negative height
    // maximised. The place itself gets the positive size.
    WindowPlacement minimised = WindowPlacement::FromText("10 10 -300 200");
    EXPECT_EQ(minimised, (WindowPlacement{{10, 10, 300, 200}, WindowState::minimised}));
    EXPECT_EQ(minimised.ToText(), "10 10 -300 200");
    EXPECT_EQ(WindowPlacement::FromText("0 0 300 -200").state, WindowState::maximised);

    for (const char* damaged : {"", "12000 0 15000 9000", "1 2 3"})  // nothing of it would be seen
        EXPECT_TRUE(WindowPlacement::FromText(damaged).place.IsEmpty()) << damaged;
}
