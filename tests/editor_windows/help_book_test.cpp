#include "windows/help/help_book.h"

#include <gtest/gtest.h>

#include <set>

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
        EXPECT_TRUE(OrxHelpContext(page.keyword.c_str()) || !functionSyntax(page.keyword).empty())
            << page.keyword << " is no word of the language";
    EXPECT_EQ(book.Find("LEFT$"), book.Find("left"));
    EXPECT_FALSE(book.Find("total"));
}

TEST(HelpBookTest, LeadsToEveryFunctionOfTheEngine) {
    const HelpBook book = macroHelp().back();
    std::set<const HelpPage*> linked;
    for (const HelpPage& page : book.Pages()) {
        constexpr std::string_view beginning = "](<";
        std::size_t found = 0;
        while ((found = page.text.find(beginning, found)) != std::string::npos) {
            found += beginning.size();
            std::string keyword = page.text.substr(found, page.text.find(">)", found) - found);
            const HelpPage* target = book.Find(keyword);
            EXPECT_TRUE(target) << page.keyword << " leads to " << keyword << ", which has no page";
            linked.insert(target);
        }
    }
    const std::set<std::string_view> functions = {
#define ORX_BUILTIN(id, identifier, name, ...) name,
#include "engine/core/codes/builtin_rows.inc"
    };
    for (std::string_view name : functions) {
        if (name.find('_') != name.npos) continue;  // belongs to a statement
        const HelpPage* page = book.Find(name);
        EXPECT_TRUE(page) << name << " has no page: write one in editor/help/language.md";
        EXPECT_TRUE(!page || linked.contains(page))
            << "no page leads to " << name
            << ": name it on the page of its subject in editor/help/language.md";
    }
}

TEST(HelpBookTest, TakesTheSyntaxOfFunctionsFromTheEngine) {
    EXPECT_EQ(functionSyntax("left"), "Left(string, length)\n");
    EXPECT_EQ(functionSyntax("kill"), "Kill pathname\n");
    EXPECT_EQ(functionSyntax("curdir"), "CurDir([drive])\n");
    EXPECT_EQ(functionSyntax("dir"), "Dir(pathname [, attributes])\nDir()\n");
    EXPECT_EQ(functionSyntax("nothing"), "");
}

}  // namespace
