#include "windows/help/help_book.h"

#include <gtest/gtest.h>

#include "editor/help/function_syntax.h"
#include "editor/windows/macro_help.h"
#include "orx.h"

namespace {

TEST(HelpBookTest, KnowsEveryTopicOfTheEngine) {
    const HelpBook book = macroHelp().back();
    constexpr struct {
        const char* word;
        uint32_t topic;
    } topics[] = {
#define ORX_HELP_CONTEXT(word, topic) {word, topic},
#include "engine/core/host/help_contexts.inc"
#undef ORX_HELP_CONTEXT
    };
    for (auto [word, topic] : topics) {
        const HelpPage* page = book.Find(word);
        ASSERT_TRUE(page) << word;
        EXPECT_EQ(OrxHelpContext(page->keyword.c_str()), topic);
        EXPECT_FALSE(page->text.empty()) << word;
    }
    for (const HelpPage& page : book.Pages())
        EXPECT_NE(OrxHelpContext(page.keyword.c_str()), 0u) << page.keyword;
    EXPECT_EQ(book.Find("LEFT$"), book.Find("left"));
    EXPECT_FALSE(book.Find("total"));
}

TEST(HelpBookTest, TakesTheSyntaxOfFunctionsFromTheEngine) {
    EXPECT_EQ(functionSyntax("left"), "Left(string, length)\n");
    EXPECT_EQ(functionSyntax("kill"), "Kill pathname\n");
    EXPECT_EQ(functionSyntax("curdir"), "CurDir([drive])\n");
    EXPECT_EQ(functionSyntax("dir"), "Dir(pathname [, attributes])\nDir()\n");
    EXPECT_EQ(functionSyntax("nothing"), "");
}

}  // namespace
