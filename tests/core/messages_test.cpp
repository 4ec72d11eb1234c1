#include "core/errors/messages.h"

#include <gtest/gtest.h>

#include <set>

#include "core/orx.h"

TEST(Messages, AreFoundByEitherForm) {
    EXPECT_STREQ(orxMessageText(7), "Out of memory");
    EXPECT_STREQ(orxMessageText(-2110), "Variable '%.\?\?\?s' redefinition");
    EXPECT_STREQ(orxMessageText(65536 - 2110), "Variable '%.\?\?\?s' redefinition");
    EXPECT_EQ(orxMessageText(8), nullptr);
    EXPECT_EQ(orxMessageText(0), nullptr);
}

TEST(Messages, CanBeReplacedForATime) {
    {
        orxReplacedMessage off(258, "");
        orxReplacedMessage gone(7, nullptr);
        orxReplacedMessage again(258, "x");
        EXPECT_STREQ(orxMessageText(258), "x");
        EXPECT_EQ(orxMessageText(7), nullptr);
    }
    EXPECT_STREQ(orxMessageText(7), "Out of memory");
}

// Hosts number their texts by these indexes: they must never change.
TEST(Messages, KeepTheirResourceIndexes) {
    EXPECT_EQ(orxResourceIndex(200), 1);
    EXPECT_EQ(orxResourceIndex(253), 12);
    EXPECT_EQ(orxResourceIndex(7), 19);
    EXPECT_EQ(orxResourceIndex(913), 925);
    EXPECT_EQ(orxResourceIndex(-1003), 1003);
    EXPECT_EQ(orxResourceIndex(-9008), 9008);
    EXPECT_EQ(orxResourceIndex(-120), 0);
    EXPECT_EQ(orxResourceIndex(0), 0);
}

// A host that translates the texts finds all that its resource routine can be asked for.
TEST(Messages, AreListedForResourceRoutines) {
    std::set<uint16_t> indexes;
    const ORX_RESOURCE_TEXT* row = OrxResourceTexts();
    for (; row->text; row++) {
        EXPECT_TRUE(indexes.insert(row->index).second) << row->index;
        EXPECT_EQ(orxResourceIndex(row->number), row->index);
        if (row->number == 7) {
            EXPECT_STREQ(row->text, "Out of memory");
        }
    }
    EXPECT_EQ(indexes.size(), 545u);
    EXPECT_FALSE(indexes.contains(0));
}

TEST(HelpContext, FindsFunctionsAndStatementsInAnyCase) {
    EXPECT_EQ(OrxHelpContext("MsgBox"), 13975);
    EXPECT_EQ(OrxHelpContext("MSGBOX("), 13950);
    EXPECT_EQ(OrxHelpContext("Abs("), 10050);
    EXPECT_EQ(OrxHelpContext("year"), 15950);
    EXPECT_EQ(OrxHelpContext("nosuch"), 0);
    EXPECT_EQ(OrxHelpContext("("), 0);
    EXPECT_EQ(OrxHelpContext(nullptr), 0);
}
