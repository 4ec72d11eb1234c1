#pragma once

#include <string>
#include <string_view>
#include <vector>

struct HelpPage {
    std::vector<std::string> keywords;  // whoever asks for the page names it by one of these
    std::string title;
    std::string text;  // Markdown, in UTF-8; links lead to keywords, and have no text where they show a title
};

// A book is a text that begins with "# title" and goes on with pages: "## keyword, keyword...: title", lines
// of syntax that begin with "> ", what there is to say, and "@ keyword, keyword..." for more pages, after
// another beginning than "See also" in "@ beginning: keyword...". Without a title, a page has that of its
// keywords. It can also be asked for the members of an object that its tables explain, as ".Refresh", and for
// constants where its first keyword ends with that word.
class HelpBook {
public:
    using SyntaxOf = std::string (*)(std::string_view keyword);  // for pages that give none
    explicit HelpBook(std::string_view written, SyntaxOf syntax = nullptr);

    const std::string& Title() const { return title; }
    const std::vector<HelpPage>& Pages() const { return pages; }
    // Null: none. A word of a macro may have a last character for its type.
    const HelpPage* Find(std::string_view keyword) const;

private:
    static HelpPage Read(std::string_view written, SyntaxOf syntax);

    std::string title;
    std::vector<HelpPage> pages;
};

const HelpPage* findHelpPage(const std::vector<HelpBook>& books, std::string_view keyword);

// The text of a page whose links show the titles of the pages that they lead to.
std::string withLinkTitles(const HelpPage& page, const std::vector<HelpBook>& books);

// The pages that have all these words: first the one that is called so, then those with the words in their
// titles and keywords, then the others.
std::vector<const HelpPage*> searchHelp(const std::vector<HelpBook>& books, std::string_view searched);
