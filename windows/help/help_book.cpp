/*
 * Splits a help text into pages and finds them by keywords or by words. The constructor cuts the
 * text at its headings, and Read() turns each part into a page with a title, Markdown and further
 * keywords from its tables. Links get no text there; withLinkTitles() adds it later, when all
 * books are at hand. Books are searched in their order, so the first one with a keyword wins.
 * Found pages are pointers into the books, which have to stay unchanged as long as those are used.
 */
#include "windows/help/help_book.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/text_parts.h"

using platform::equalNoCase;

// "If, End If" gives "If" and "End If": blanks before a keyword are dropped, those behind it stay.
static std::vector<std::string> keywordsIn(std::string_view list) {
    std::vector<std::string> keywords;
    while (!list.empty()) {
        std::string_view keyword = platform::takeUntil(list, ",");
        // For a keyword of blanks alone, find_first_not_of gives npos, and min() limits that to
        // the keyword's length.
        keyword.remove_prefix(std::min(keyword.find_first_not_of(' '), keyword.size()));
        keywords.emplace_back(keyword);
    }
    return keywords;
}

HelpBook::HelpBook(std::string_view written, SyntaxOf syntax) {
    constexpr std::string_view chapter = "# ", heading = "\n## ";
    std::size_t start = written.find(heading);
    // In "# Basics" the line ends at 8, so 8 - 2 = 6 letters are taken from position 2. The text
    // has to begin with "# ", as this isn't checked.
    title = written.substr(chapter.size(), written.find('\n') - chapter.size());
    while (start != std::string::npos) {
        // For the last page this is npos. The length end - start is then greater than what is
        // left, so substr() takes the rest, and start = end finishes the loop.
        std::size_t end = written.find(heading, start + heading.size());
        start += heading.size();
        pages.push_back(Read(written.substr(start, end - start), syntax));
        start = end;
    }
}

// The keyword in the case that it has in the syntax.
static std::string asWrittenIn(std::string_view syntax, const std::string& keyword) {
    // Takes the first place that fits, even inside of a longer word: "msgbox" becomes "MsgBox" if
    // the syntax has "MsgBox(text)". A keyword that isn't there stays as it is.
    for (std::size_t start = 0; start + keyword.size() <= syntax.size(); start++) {
        std::string_view part = syntax.substr(start, keyword.size());
        if (equalNoCase(part, keyword)) return std::string(part);
    }
    return keyword;
}

// "See also: " and the links of a line that begins with "@ ".
static std::string linksOf(std::string_view line) {
    std::string_view beginning = "See also";
    // takeUntil also removes the beginning from the line, so only the keywords are left for the
    // loop.
    if (line.find(':') != std::string_view::npos) beginning = platform::takeUntil(line, ":");
    std::string links(beginning), before = ": ";
    for (const std::string& keyword : keywordsIn(line)) {
        // The brackets stay empty for withLinkTitles(), as the linked page may not have been read
        // yet or may be in another book.
        links += before + "[](<" + keyword + ">)";
        before = ", ";
    }
    return '\n' + links + '\n';
}

// The names between backticks in the first column of tables.
static std::vector<std::string_view> namesInRows(std::string_view text) {
    std::vector<std::string_view> names;
    while (!text.empty()) {
        std::string_view line = platform::takeUntil(text, "\n");
        if (!line.starts_with("| `")) continue;
        // Without the first "|", the next one is the end of the first column.
        line.remove_prefix(2);
        std::string_view cell = platform::takeUntil(line, "|");
        while (!cell.empty()) {
            // Skips to behind the opening backtick; the next call takes the name up to the closing
            // one. A blank before the "|" gives an empty name at the end, which both callers
            // ignore, as it has no "(", " As " or " = ".
            platform::takeUntil(cell, "`");
            names.push_back(platform::takeUntil(cell, "`"));
        }
    }
    return names;
}

// Adds ".Refresh" for a row that begins with `Refresh()`, and ".Monday" for one with `Monday As Long`.
static void addMembers(std::vector<std::string>& keywords, const std::string& text) {
    for (std::string_view name : namesInRows(text)) {
        const std::size_t end = name.find_first_of(" (");
        // A blank ends a member's name only before "As", so `Normal = 1` adds nothing here.
        if (end != name.npos && (name[end] == '(' || name.substr(end).starts_with(" As ")))
            keywords.push_back('.' + std::string(name.substr(0, end)));
    }
}

// Adds "Normal" and "Minimized" for a row that begins with `Normal = 1`, `Minimized = 2`.
static void addConstants(std::vector<std::string>& keywords, const std::string& text) {
    for (std::string_view name : namesInRows(text))
        if (const std::size_t end = name.find(" = "); end != name.npos)
            keywords.emplace_back(name.substr(0, end));
}

HelpPage HelpBook::Read(std::string_view written, SyntaxOf syntaxOf) {
    HelpPage page;
    std::string_view heading = platform::takeUntil(written, "\n");
    // Leaves the title in `heading`, or nothing if there is no colon. The title is then made from
    // the keywords below.
    page.keywords = keywordsIn(platform::takeUntil(heading, ":"));
    heading.remove_prefix(std::min<std::size_t>(1, heading.size()));  // the blank behind the colon
    std::string syntax, ownSyntax;
    if (syntaxOf)
        for (const std::string& keyword : page.keywords) syntax += syntaxOf(keyword);
    while (!written.empty()) {
        std::string_view line = platform::takeUntil(written, "\n");
        if (line.starts_with("> ")) {
            ownSyntax += std::string(line.substr(2)) + '\n';
        } else {
            page.text += line.starts_with("@ ") ? linksOf(line.substr(2)) : std::string(line) + '\n';
        }
    }
    while (page.text.ends_with('\n')) page.text.pop_back();
    // Lines of syntax in the page replace those from syntaxOf. This comes before the title, which
    // takes the case of its keywords from the syntax.
    if (!ownSyntax.empty()) syntax = ownSyntax;
    page.title = heading;
    if (heading.empty())
        for (const std::string& keyword : page.keywords)
            page.title += (page.title.empty() ? "" : ", ") + asWrittenIn(syntax, keyword);
    // Members and constants are added only now that the title is finished, or a title made from
    // the keywords would list them too.
    const bool isAboutObject = !page.keywords.empty() && page.keywords.front().starts_with("Zu");
    if (isAboutObject) addMembers(page.keywords, page.text);
    const bool isAboutConstants = !page.keywords.empty() && page.keywords.front().ends_with(" constants");
    if (isAboutConstants) addConstants(page.keywords, page.text);
    if (!syntax.empty()) page.text = "```\n" + syntax + "```\n\n" + page.text;
    return page;
}

const HelpPage* HelpBook::Find(std::string_view keyword) const {
    auto find = [&](std::string_view wanted) {
        auto found = std::ranges::find_if(
            pages, [&](const HelpPage& page) { return platform::isOneOfNoCase(wanted, page.keywords); });
        return found == pages.end() ? nullptr : &*found;
    };
    const HelpPage* page = find(keyword);
    // "Left$" is looked up as it stands and then as "Left". back() needs at least one character,
    // so the empty keyword is ruled out first.
    if (!page && !keyword.empty() &&
        std::string_view("$%&!#@").find(keyword.back()) != std::string_view::npos)
        page = find(keyword.substr(0, keyword.size() - 1));
    return page;
}

const HelpPage* findHelpPage(const std::vector<HelpBook>& books, std::string_view keyword) {
    const HelpPage* page = nullptr;
    for (const HelpBook& book : books)
        if (!page) page = book.Find(keyword);
    return page;
}

std::string withLinkTitles(const HelpPage& page, const std::vector<HelpBook>& books) {
    constexpr std::string_view untitled = "[](<";
    std::string text = page.text;
    std::size_t link = 0;
    while ((link = text.find(untitled, link)) != std::string::npos) {
        std::size_t start = link + untitled.size();
        std::string keyword = text.substr(start, text.find('>', start) - start);
        const HelpPage* target = findHelpPage(books, keyword);
        // Goes behind the "[", so "[](<If>)" becomes "[title](<If>)". A keyword without a page is
        // shown itself.
        text.insert(link + 1, target ? target->title : keyword);
        // Without this step, a page with an empty title would be found at the same place for ever.
        link++;
    }
    return text;
}

static bool contains(std::string_view text, std::string_view word) {
    auto isSame = [](char one, char other) { return platform::toLower(one) == platform::toLower(other); };
    // Two blanks in a row give an empty word in searchHelp, which mustn't exclude any page.
    return word.empty() || !std::ranges::search(text, word, isSame).empty();
}

std::vector<const HelpPage*> searchHelp(const std::vector<HelpBook>& books, std::string_view searched) {
    // Has to come before the loop that splits `searched`, which leaves it empty.
    const HelpPage* called = findHelpPage(books, searched);
    std::vector<std::string_view> words;
    while (!searched.empty()) words.push_back(platform::takeUntil(searched, " "));
    auto hasAll = [&](std::string_view text) {
        return std::ranges::all_of(words, [&](std::string_view word) { return contains(text, word); });
    };
    std::vector<const HelpPage*> found, others;
    if (called) found.push_back(called);
    for (const HelpBook& book : books) {
        for (const HelpPage& page : book.Pages()) {
            std::string heading = page.title;
            for (const std::string& keyword : page.keywords) heading += ' ' + keyword;
            if (&page == called) continue;
            // A page with only some of the words in its heading can still have the rest in its
            // text. It then comes behind all pages whose headings have every word.
            if (hasAll(heading))
                found.push_back(&page);
            else if (hasAll(heading + ' ' + page.text))
                others.push_back(&page);
        }
    }
    found.insert(found.end(), others.begin(), others.end());
    return found;
}
