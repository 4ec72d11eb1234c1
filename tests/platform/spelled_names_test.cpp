/*
 * Checks names in a one-byte character set, where characters that it lacks are spelled as
 * sequences of bytes. nameFromUtf8 makes such names and toUtf8 reads them, while beginningOfName
 * and readableName take a whole sequence as one character.
 */
#include "platform/spelled_names.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/text.h"

TEST(SpelledNames, LeadBackToAnyNameInAnyCase) {
    for (const char* name : {"\u03bb", "\u0395 \u03a9.\u03b2", "\u4e0a\u6d77 2026.\u0416",
                             "\u0141\u4e0a\u03a9", "\U0001f600\U000e0067!"}) {
        std::string spelled = platform::nameFromUtf8(name);
        EXPECT_EQ(platform::toUtf8(spelled), name);
        EXPECT_EQ(spelled.find_first_of("/\\:*?;\""), spelled.npos) << "which mean something in names";
        // The spelling can't rely on letter case: even in capitals it must lead back to the small
        // λ.
        std::ranges::transform(spelled, spelled.begin(), platform::toUpper);
        EXPECT_EQ(platform::toUtf8(spelled), name);
    }
    // Characters that the set has take one byte, such as 0x80 for €, and a question mark stays.
    EXPECT_EQ(platform::nameFromUtf8("\u00c9t\u00e9 \u20ac?.orx"), "\xc9t\xe9 \x80?.orx");
}

// Broken sequences count as ordinary bytes, so that going to UTF-8 and back changes none of them.
TEST(SpelledNames, AreNothingElse) {
    // Without an end, a slash, a digit too much, and no digits.
    for (const char* text : {"\201gh", "\2010\254\235", "\2150hh\235", "\201\235", "\235"})
        EXPECT_EQ(platform::fromUtf8(platform::toUtf8(text)), text);
}

TEST(SpelledNames, AreCutBetweenCharacters) {
    const std::string name = platform::nameFromUtf8("/\u0395\u03b9 \u4e0a\u6d77.orx");
    // Lengths count characters, not bytes: 5 takes the slash, two Greek letters, the space and one
    // Chinese character.
    EXPECT_EQ(platform::toUtf8(platform::beginningOfName(name, 2)), "/\u0395");
    EXPECT_EQ(platform::toUtf8(platform::beginningOfName(name, 5)), "/\u0395\u03b9 \u4e0a");
    EXPECT_EQ(platform::readableName(name), "/?? ??.orx");
}
