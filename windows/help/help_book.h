#pragma once

#include <string>
#include <string_view>
#include <vector>

struct HelpPage {
    std::string keyword;  // whoever asks for the page names it so
    std::string title;
    std::string text;  // Markdown, in UTF-8; links lead to keywords
};

// A book is a text that begins with "# title" and goes on with pages: "## keyword: title", lines of syntax
// that begin with "> ", what there is to say, and "@ keyword, keyword..." for more pages.
class HelpBook {
public:
    using SyntaxOf = std::string (*)(std::string_view keyword);  // for pages that give none
    explicit HelpBook(std::string_view written, SyntaxOf syntax = nullptr);

    const std::string& Title() const { return title; }
    const std::vector<HelpPage>& Pages() const { return pages; }
    // Null: none. A word of a macro may have a last character for its type. "date(" is the function Date.
    const HelpPage* Find(std::string_view keyword) const;

private:
    void Read(HelpPage& page, std::string_view written);

    SyntaxOf syntaxOf;
    std::string title;
    std::vector<HelpPage> pages;
};
