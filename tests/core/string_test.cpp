/*
 * Tests the counted strings that hosts and scripts exchange, then their comparison and the case
 * rules beneath it. Strings are allocated, copied and joined, with nul characters inside and null
 * pointers standing for empty text. Results are held by an owner that frees them through the
 * library, as they come from its own heap.
 */
#include "core/values/string.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "core/memory/heap.h"
#include "platform/letter_case.h"

using namespace std::literals;

namespace {

using String = std::unique_ptr<char, decltype(&OrxFreeString)>;

// A null result is fine here, as unique_ptr does not call its deleter for null.
String own(ORX_BSTR string) {
    return {string, OrxFreeString};
}

}  // namespace

TEST(String, KeepsItsLengthAndEndsWithNul) {
    // The length decides, not the first nul: three characters are taken, the plus sign is left out
    // and a closing nul is added.
    String text = own(OrxAllocStringLen("a\0b+", 3));
    EXPECT_EQ(textOf(text.get()), "a\0b"sv);
    EXPECT_EQ(text.get()[3], 0);
    String zeros = own(OrxAllocStringLen(nullptr, 10));
    EXPECT_EQ(textOf(zeros.get()), std::string(10, '\0'));
    EXPECT_EQ(orxHeap::OwnerOf(zeros.get()), OrxGetBstrHeap());

    EXPECT_EQ(OrxAllocString(nullptr), nullptr);
    EXPECT_EQ(OrxStringLen(nullptr), 0u);
    OrxFreeString(nullptr);
}

TEST(String, HoldsAtMost65000Characters) {
    std::string longText(65001, 'x');
    EXPECT_EQ(OrxAllocString(longText.c_str()), nullptr);
    EXPECT_EQ(OrxAllocStringLen(nullptr, 65001), nullptr);
    String longest = own(OrxAllocStringLen(longText.data(), 65000));
    EXPECT_EQ(OrxStringLen(longest.get()), 65000u);
    // 65000 characters and one more pass the limit, so joining returns null.
    EXPECT_EQ(concatStrings(longest.get(), own(OrxAllocString("y")).get()), nullptr);
}

TEST(String, CopiesAndJoins) {
    String left = own(OrxAllocString("ab"));
    String right = own(OrxAllocStringLen("\0c", 2));
    EXPECT_EQ(textOf(own(concatStrings(left.get(), right.get())).get()), "ab\0c"sv);
    EXPECT_EQ(textOf(own(concatStrings(nullptr, right.get())).get()), "\0c"sv);
    EXPECT_EQ(textOf(own(dupString(right.get())).get()), "\0c"sv);
    EXPECT_EQ(dupString(nullptr), nullptr);
}

TEST(String, Compares) {
    struct Case {
        std::string_view left, right;
        int text, binary;
    };
    // In the text comparison capitals count as small letters, which puts the underscore (0x5F)
    // before A (as 0x61), while the binary one sees 0x41 and puts it after. Bytes above 0x7F
    // compare as unsigned.
    const Case cases[] = {
        {"", "", 0, 0},
        {"ABC", "abc", 0, -1},
        {"a\0b"sv, "a\0c"sv, -1, -1},
        {"ab", "ab\0"sv, -1, -1},
        {"b", "a long one", 1, 1},
        {"_", "A", -1, 1},
        {"\xc9t\xe9", "\xe9T\xc9", 0, -1},
        {"\xe9", "z", 1, 1},
    };
    for (const Case& row : cases) {
        EXPECT_EQ(compareStringsText(row.left, row.right), row.text) << row.left;
        EXPECT_EQ(compareStringsText(row.right, row.left), -row.text) << row.left;
        EXPECT_EQ(compareStringsBinary(row.left, row.right), row.binary) << row.left;
    }
    std::string veryLong(40000, 'x');
    // The lengths differ by 39999, too much for a signed 16-bit number, and the result must still
    // be 1.
    EXPECT_EQ(compareStringsBinary(veryLong, "x"), 1);
}

TEST(LetterCase, FollowsCodePage1252) {
    EXPECT_EQ(platform::toUpper('\x9a'), '\x8a');
    EXPECT_EQ(platform::toUpper('\xff'), '\x9f');
    // 0xD7 and 0xF7 are 0x20 apart like a letter pair but are signs; @ and [ border the capitals.
    for (char unchanged : {'\xd7', '\xf7', '\xdf', '\xaa', '@', '['}) {
        EXPECT_EQ(platform::toLower(unchanged), unchanged);
        EXPECT_EQ(platform::toUpper(unchanged), unchanged);
    }
}
