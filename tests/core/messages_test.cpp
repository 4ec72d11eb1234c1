/*
 * Pins down the tables of message texts, resource indexes and help contexts by sample entries. The
 * same message number leads to a text and to an index, and the list for hosts has to agree with
 * both.
 */
#include "core/errors/messages.h"

#include <gtest/gtest.h>

#include <set>

#include "core/orx.h"

TEST(Messages, AreFoundByEitherForm) {
    EXPECT_STREQ(messageText(7), "Out of memory");
    EXPECT_STREQ(messageText(-2110), "Variable '%.\?\?\?s' redefinition");
    // 65536 - 2110 is 63426, the unsigned 16-bit form of -2110.
    EXPECT_STREQ(messageText(65536 - 2110), "Variable '%.\?\?\?s' redefinition");
    EXPECT_EQ(messageText(8), nullptr);
    EXPECT_EQ(messageText(0), nullptr);
}

TEST(Messages, CanBeReplacedForATime) {
    {
        ReplacedMessage off(258, "");
        ReplacedMessage gone(7, nullptr);
        // The newest replacement of a number wins. A null text makes the message unknown, until
        // the end of the block undoes the replacements.
        ReplacedMessage again(258, "x");
        EXPECT_STREQ(messageText(258), "x");
        EXPECT_EQ(messageText(7), nullptr);
    }
    EXPECT_STREQ(messageText(7), "Out of memory");
}

// Hosts number their texts by these indexes: they must never change.
TEST(Messages, KeepTheirResourceIndexes) {
    EXPECT_EQ(resourceIndex(200), 1);
    EXPECT_EQ(resourceIndex(253), 12);
    EXPECT_EQ(resourceIndex(7), 19);
    EXPECT_EQ(resourceIndex(913), 925);
    EXPECT_EQ(resourceIndex(-1003), 1003);
    EXPECT_EQ(resourceIndex(-9008), 9008);
    // 0 means that a number has no index, which is why the list may not contain it.
    EXPECT_EQ(resourceIndex(-120), 0);
    EXPECT_EQ(resourceIndex(0), 0);
}

// A host that translates the texts finds all that its resource routine can be asked for.
TEST(Messages, AreListedForResourceRoutines) {
    std::set<uint16_t> indexes;
    const ORX_RESOURCE_TEXT* row = OrxResourceTexts();
    for (; row->text; row++) {
        EXPECT_TRUE(indexes.insert(row->index).second) << row->index;
        EXPECT_EQ(resourceIndex(row->number), row->index);
        if (row->number == 7) {
            EXPECT_STREQ(row->text, "Out of memory");
        }
    }
    // Changes with the number of listed texts, so adding one means adjusting this count.
    EXPECT_EQ(indexes.size(), 545u);
    EXPECT_FALSE(indexes.contains(0));
}

TEST(HelpContext, FindsFunctionsAndStatementsInAnyCase) {
    EXPECT_EQ(OrxHelpContext("MsgBox"), 13975);
    // The parenthesis matters: with it the name leads to another topic than the bare name above.
    EXPECT_EQ(OrxHelpContext("MSGBOX("), 13950);
    EXPECT_EQ(OrxHelpContext("Abs("), 10050);
    EXPECT_EQ(OrxHelpContext("year"), 15950);
    EXPECT_EQ(OrxHelpContext("nosuch"), 0);
    EXPECT_EQ(OrxHelpContext("("), 0);
    EXPECT_EQ(OrxHelpContext(nullptr), 0);
}
