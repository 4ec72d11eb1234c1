/*
 * Checks the help against the language itself: the words come from the compiler's table and the
 * engine's list of functions, and each must lead to a page with an example. Links are followed in
 * both directions, so that none ends nowhere and no page is out of reach. The last tests use small
 * books written in place to show how links, syntax lines and the order of search results come
 * about. Files are read by relative paths, so the tests must run from the root of the sources.
 */
#include "windows/help/help_book.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>
#include <set>

#include "editor/help/function_syntax.h"
#include "editor/windows/macro_help.h"

namespace {

// From the compiler's own table. The last two are for programs that make code of their own.
std::set<std::string> reservedWords() {
    std::ifstream file("engine/compiler/source/reserved_words.cpp");
    // Matches a row that starts like {"word", T_ and keeps the word.
    const std::regex row(R"re(\{"(\w+)", T_)re");
    std::set<std::string> words;
    std::smatch found;
    for (std::string line; std::getline(file, line);)
        if (std::regex_search(line, found, row)) words.insert(found[1]);
    words.erase("emit");
    words.erase("crtemit");
    return words;
}

std::set<std::string> functions() {
    // The included rows expand to their third argument and a comma, which makes them the
    // initializer of this set.
    std::set<std::string> names = {
#define ORX_BUILTIN(id, identifier, name, ...) name,
#include "engine/core/codes/builtin_rows.inc"
    };
    std::erase_if(names, [](const std::string& name) { return name.find('_') != name.npos; });
    return names;  // those with "_" belong to statements
}

TEST(MacroHelpTest, HasAPageForEveryWordOfTheLanguage) {
    const std::vector<HelpBook> books = macroHelp();
    std::set<std::string> words = reservedWords();
    // A table that can't be opened gives no words, and the loop below would then pass without
    // checking any.
    EXPECT_GT(words.size(), 100u);
    words.merge(functions());
    for (const std::string& word : words) {
        const HelpPage* page = findHelpPage(books, word);
        ASSERT_TRUE(page) << word << " has no page: name it in a heading of editor/help/language.md";
        EXPECT_NE(page->text.find("\n    => "), std::string::npos) << page->title << " has no example";
    }
    // Neither case nor the $ of a function counts. A name with a dot is a member and leads to the
    // page of its type.
    EXPECT_EQ(findHelpPage(books, "LEFT$"), findHelpPage(books, "left"));
    EXPECT_FALSE(findHelpPage(books, "total"));
    EXPECT_EQ(findHelpPage(books, ".exportSheetsAsHtml"), findHelpPage(books, "ZuDocument"));
    EXPECT_EQ(findHelpPage(books, ".total"), nullptr);
    EXPECT_EQ(findHelpPage(books, ".Tuesday"), findHelpPage(books, "ZuDaily"));
    EXPECT_EQ(findHelpPage(books, "ExpExcel"), findHelpPage(books, "script constants"));
}

TEST(MacroHelpTest, LeadsToEveryPageOfTheLanguage) {
    const std::vector<HelpBook> books = macroHelp();
    std::set<const HelpPage*> linked;
    // Finds links such as [three](<three>) and keeps what is between the angle brackets.
    const std::regex link(R"(\]\(<(.*?)>\))");
    for (const HelpBook& book : books) {
        for (const HelpPage& page : book.Pages()) {
            std::sregex_iterator found(page.text.begin(), page.text.end(), link), end;
            for (; found != end; ++found) {
                std::string keyword = (*found)[1];
                if (keyword.starts_with("example:")) {
                    std::ifstream example("examples/" + keyword.substr(keyword.find(':') + 1));
                    EXPECT_TRUE(example) << page.title << " opens " << keyword << ", which isn't there";
                    continue;
                }
                const HelpPage* target = findHelpPage(books, keyword);
                EXPECT_TRUE(target) << page.title << " leads to " << keyword << ", which has no page";
                // A link from a page to itself is no way to reach it. The first page of a book
                // needs no link at all.
                if (target != &page) linked.insert(target);
            }
        }
    }
    for (const HelpBook& book : books)
        for (const HelpPage& page : book.Pages())
            EXPECT_TRUE(linked.contains(&page) || &page == &book.Pages().front())
                << "no page leads to " << page.title;
}

TEST(MacroHelpTest, TakesTheSyntaxOfFunctionsFromTheEngine) {
    EXPECT_EQ(functionSyntax("left"), "Left(string, length)\n");
    EXPECT_EQ(functionSyntax("kill"), "Kill pathname\n");
    EXPECT_EQ(functionSyntax("curdir"), "CurDir([drive])\n");
    EXPECT_EQ(functionSyntax("dir"), "Dir(pathname [, attributes])\nDir()\n");
    EXPECT_EQ(functionSyntax("nothing"), "");
}

TEST(HelpBookTest, ShowsTitlesOfPagesInOtherBooks) {
    std::vector<HelpBook> books{HelpBook("# First\n## one\nText\n@ Two words, three\n@ Next: one\n"),
                                HelpBook("# Second\n## two words: The second\n> Two\nMore\n")};
    // "Two words" takes its title from the second book, in spite of the capital. "three" has no
    // page and stands for itself.
    EXPECT_EQ(withLinkTitles(books[0].Pages()[0], books),
              "Text\n\nSee also: [The second](<Two words>), [three](<three>)\n\nNext: [one](<one>)");
    EXPECT_EQ(books[1].Pages()[0].text, "```\nTwo\n```\n\nMore");
}

TEST(HelpBookTest, FindsWordsInPagesWithTheBestFirst) {
    std::vector<HelpBook> books{
        HelpBook("# Book\n## a: Reading\nMid gives a part of a line\n## b: Amid\n-\n"
                 "## mid, substring: Parts\n-\n")};
    auto titles = [&](std::string_view searched) {
        std::string all;
        for (const HelpPage* page : searchHelp(books, searched)) all += page->title + ' ';
        return all;
    };
    // "mid" is a keyword of Parts, a piece of the title Amid and only in the text of Reading,
    // which gives this order.
    EXPECT_EQ(titles("MID"), "Parts Amid Reading ");
    // All words must occur in a page, but not side by side, and the extra blank doesn't matter.
    EXPECT_EQ(titles("line  part"), "Reading ");
    EXPECT_EQ(titles("string"), "Parts ");
    EXPECT_EQ(titles("parts nowhere"), "");
}

}  // namespace
