#include "core/values/like.h"

#include <gtest/gtest.h>

#include "core/instance/instance.h"
#include "core/values/variant.h"

TEST(like, MatchesPatterns) {
    struct {
        const char* text;
        const char* pattern;
        ORX_ERROR binary;
        ORX_ERROR ignoringCase;
    } cases[] = {
        {"abc", "a?c", -1, -1},
        {"abc", "a*", -1, -1},
        {"abc", "*c", -1, -1},
        {"abc", "[a-c]bc", -1, -1},
        {"abc", "[!x]bc", -1, -1},
        {"abc", "###", 0, 0},
        {"a1", "?#", -1, -1},
        {"", "*", -1, -1},
        {"", "", -1, -1},
        {"a", "", 0, 0},
        {"", "?", 0, 0},
        {"abcbc", "*bc", -1, -1},
        {"a.txt.txt", "*.txt", -1, -1},
        {"abcd", "*b*", -1, -1},
        {"ABC", "abc", 0, -1},
        {"B", "[a-c]", 0, 0},
        {"B", "[b]", 0, -1},
        {"\xc4", "\xe4", 0, -1},
        {"-", "[a-]", -1, -1},
        {"x", "[!]", -1, -1},
        {"x", "[]", 0, 0},
        {"ab", "a[b", 93, 93},
        {"xb", "a[b", 0, 0},
        {"[", "[[]", -1, -1},
        {"\x80", "[!0-9]", -1, -1},
    };
    orxInstance* instance = nullptr;
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    for (const auto& c : cases) {
        ScopedVariant text(*instance), pattern(*instance);
        text.variant.type = pattern.variant.type = ORX_VT_STRING;
        text.variant.asString = OrxAllocString(c.text);
        pattern.variant.asString = OrxAllocString(c.pattern);
        EXPECT_EQ(likeBinary(*instance, text.variant, pattern.variant), c.binary)
            << c.text << " " << c.pattern;
        EXPECT_EQ(likeText(*instance, text.variant, pattern.variant), c.ignoringCase)
            << c.text << " " << c.pattern;
    }
    ORX_VARIANT number{}, pattern{};
    number.type = ORX_VT_INTEGER;
    number.asInteger = 15;
    pattern.type = ORX_VT_STRING;
    pattern.asString = OrxAllocString("1#");
    EXPECT_EQ(likeText(*instance, number, pattern), -1);
    clearVariant(*instance, number);
    clearVariant(*instance, pattern);
    OrxTerminate(instance);
}
