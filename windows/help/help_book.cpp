#include "windows/help/help_book.h"

#include <algorithm>

#include "platform/letter_case.h"

static std::string_view takeUntil(std::string_view& text, char end) {
    std::string_view taken = text.substr(0, text.find(end));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

static std::string_view takeKeyword(std::string_view& list) {
    list.remove_prefix(std::min(list.find_first_not_of(' '), list.size()));
    return takeUntil(list, ',');
}

HelpBook::HelpBook(std::string_view written, SyntaxOf syntax) : syntaxOf(syntax) {
    constexpr std::string_view chapter = "# ", heading = "\n## ";
    std::string text(written);
    std::size_t start = text.find(heading);
    title = text.substr(chapter.size(), text.find('\n') - chapter.size());
    while (start != std::string::npos) {
        std::size_t end = text.find(heading, start + heading.size());
        start += heading.size();
        Read(pages.emplace_back(), std::string_view(text).substr(start, end - start));
        start = end;
    }
    // Links show the titles of pages that may stand further down.
    for (HelpPage& page : pages) {
        std::size_t links = ('\n' + page.text).find("\n@ ");
        if (links == std::string::npos) continue;
        std::string_view keywords = std::string_view(page.text).substr(links + 2);
        std::string shown = page.text.substr(0, links);
        const char* before = links ? "\nSee also: " : "";  // some pages are nothing but links
        for (std::string_view keyword = takeKeyword(keywords); !keyword.empty();
             keyword = takeKeyword(keywords)) {
            const HelpPage* other = Find(keyword);
            std::string linked = other ? other->title : std::string(keyword);
            shown += before + ('[' + linked + "](<") + std::string(keyword) + ">)";
            before = ", ";
        }
        page.text = shown;
    }
}

// Keywords are written in small letters, and syntax as macros usually are.
static std::string asWrittenIn(std::string_view syntax, const std::string& keyword) {
    for (std::size_t start = 0; start + keyword.size() <= syntax.size(); start++) {
        std::string_view part = syntax.substr(start, keyword.size());
        if (platform::equalNoCase(part, keyword)) return std::string(part);
    }
    return keyword;
}

void HelpBook::Read(HelpPage& page, std::string_view written) {
    std::string_view heading = takeUntil(written, '\n');
    page.keyword = takeUntil(heading, ':');
    heading.remove_prefix(std::min<std::size_t>(1, heading.size()));  // the blank behind the colon
    std::string syntax = syntaxOf ? syntaxOf(page.keyword.substr(0, page.keyword.find('('))) : "";
    std::string ownSyntax, text;
    while (!written.empty()) {
        std::string_view line = takeUntil(written, '\n');
        if (line.starts_with("> ")) {
            ownSyntax += std::string(line.substr(2)) + '\n';
        } else {
            text += std::string(line) + '\n';
        }
    }
    while (text.ends_with('\n')) text.pop_back();
    if (!ownSyntax.empty()) syntax = ownSyntax;
    page.title = heading.empty() ? asWrittenIn(syntax, page.keyword) : std::string(heading);
    if (!syntax.empty()) syntax = "```\n" + syntax + "```\n\n";
    page.text = syntax + text;
}

const HelpPage* HelpBook::Find(std::string_view keyword) const {
    auto find = [&](std::string_view wanted) {
        auto found = std::ranges::find_if(
            pages, [&](const HelpPage& page) { return platform::equalNoCase(page.keyword, wanted); });
        return found == pages.end() ? nullptr : &*found;
    };
    const HelpPage* page = find(keyword);
    if (!page && !keyword.empty() &&
        std::string_view("$%&!#@").find(keyword.back()) != std::string_view::npos)
        page = find(keyword.substr(0, keyword.size() - 1));
    return page;
}
