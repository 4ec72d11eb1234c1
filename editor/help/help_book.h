#pragma once

#include <string>
#include <string_view>
#include <vector>

struct HelpPage {
    std::string keyword;  // as OrxHelpContext() knows it, for pages about the language
    std::string title;
    std::string text;  // Markdown, in UTF-8; links lead to keywords
};

// A book is a text of pages: "## keyword: title", lines of syntax that begin with "> ", what there is to say,
// and
// "@ keyword..." for more pages. Functions without syntax get theirs from the engine's tables.
class HelpBook {
public:
    explicit HelpBook(std::string_view written);

    const std::vector<HelpPage>& Pages() const { return pages; }
    // Null: none. A word of a macro may have a last character for its type. "date(" is the function Date.
    const HelpPage* Find(std::string_view keyword) const;

private:
    void Read(HelpPage& page, std::string_view written);

    std::vector<HelpPage> pages;
};

// "Left(string, length)": each form on a line. Empty: no function of the language.
std::string functionSyntax(std::string_view name);
