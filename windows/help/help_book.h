#pragma once

#include <string>
#include <string_view>
#include <vector>

struct HelpPage {
    std::vector<std::string> keywords;  // each of them finds the page
    std::string title;
    std::string text;  // Markdown in UTF-8; a link without a text shows the title of its page
};

// Help in a text that begins with "# title". Its pages begin with "## keyword, keyword...: title"; without a
// title, they show their keywords. In a page, "> " begins a line of syntax, and "@ keyword, keyword..." a
// line "See also" with links, or with another beginning in "@ beginning: keyword...".
// A page about an object is also found by its members, such as ".Refresh", and a page whose first keyword
// ends with "constants" by each constant in its tables.
class HelpBook {
public:
    using SyntaxOf = std::string (*)(std::string_view keyword);  // for pages without lines of syntax
    explicit HelpBook(std::string_view written, SyntaxOf syntax = nullptr);

    const std::string& Title() const { return title; }
    const std::vector<HelpPage>& Pages() const { return pages; }
    // Null: none. Ignores a type character at the end, such as "$", if there is no page with it.
    const HelpPage* Find(std::string_view keyword) const;

private:
    static HelpPage Read(std::string_view written, SyntaxOf syntax);

    std::string title;
    std::vector<HelpPage> pages;
};

const HelpPage* findHelpPage(const std::vector<HelpBook>& books, std::string_view keyword);

// The text of a page, with the titles of other pages in the links to them.
std::string withLinkTitles(const HelpPage& page, const std::vector<HelpBook>& books);

// The pages with all these words: first the one with this keyword, then those with the words in their titles
// and keywords, then those with the words in their texts.
std::vector<const HelpPage*> searchHelp(const std::vector<HelpBook>& books, std::string_view searched);
