#include "windows/help/help_search.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/letter_case.h"

namespace {

// What people call things, and what the help calls them: any word of a row finds the others.
constexpr std::string_view sameMeaning[] = {
    "abort break cancel halt interrupt kill stop",
    "add append insert",
    "begin start launch",
    "bug error exception fault problem",
    "build create generate make",
    "change edit modify update",
    "chart diagram graph plot",
    "choose pick select",
    "column field",
    "condition criteria filter where",
    "copy duplicate",
    "credentials login password",
    "cron schedule scheduled",
    "cut substring",
    "delete drop erase remove",
    "dialog form popup window",
    "directory folder",
    "display show view",
    "email e-mail mail outlook",
    "excel spreadsheet workbook xls xlsx",
    "execute run",
    "export save write",
    "font letters",
    "import load read",
    "macro program script",
    "picture image",
    "relation relationship join",
    "shortcut key",
    "sort order",
    "string text",
    "sum total",
};

// They tell nothing of what somebody looks for, unless he looks for them alone.
constexpr std::string_view little[] = {
    "a",     "about",  "all",    "am",    "an",   "and",  "any",     "are",   "at",     "be",   "but",
    "by",    "can",    "can't",  "could", "do",   "does", "doesn't", "don't", "for",    "from", "get",
    "give",  "has",    "have",   "how",   "i",    "i'm",  "if",      "in",    "into",   "is",   "isn't",
    "it",    "its",    "me",     "mean",  "my",   "need", "of",      "on",    "one",    "or",   "out",
    "own",   "please", "should", "so",    "some", "that", "the",     "their", "them",   "then", "there",
    "this",  "to",     "use",    "using", "want", "was",  "way",     "what",  "what's", "when", "where",
    "which", "who",    "why",    "will",  "with", "work", "works",   "would", "you",    "your"};

using platform::equalNoCase;

bool isLetter(char c) {
    return platform::toLower(c) != platform::toUpper(c) || ('0' <= c && c <= '9') || c == '_';
}

// What the forms of a word have in common: "stop" of "stopping", "quer" of "queries".
std::string stemOf(std::string_view word) {
    constexpr std::string_view vowels = "aeiouy";
    constexpr std::string_view endings[] = {"'s", "ies", "ing", "ied", "es", "ed", "s", "y", "e"};
    std::string stem(word);
    std::ranges::transform(stem, stem.begin(), platform::toLower);
    for (std::string_view ending : endings) {
        const std::size_t rest = stem.size() - std::min(stem.size(), ending.size());
        const bool isWord = rest >= 3 && stem.find_first_of(vowels) < rest;
        if (!isWord || !stem.ends_with(ending) || stem.ends_with("ss")) continue;
        stem.resize(rest);
        const bool isDoubled = ending.size() > 1 && rest > 3 && stem[rest - 1] == stem[rest - 2];
        const bool isOwn = stem.ends_with('s') || (rest == 4 && stem.ends_with('l'));  // "passing", "calling"
        if (isDoubled && !isOwn) stem.pop_back();
        break;
    }
    return stem;
}

std::vector<std::string_view> wordsOf(std::string_view text) {
    std::vector<std::string_view> words;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        std::string_view word = text.substr(0, end);
        while (word.size() > 1 && std::string_view("?!.,:;\"").find(word.back()) != std::string_view::npos)
            word.remove_suffix(1);
        if (!word.empty()) words.push_back(word);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

// The words that tell what a question such as "how do I open a file?" is about, or all when none does.
std::vector<std::string_view> tellingWordsOf(std::string_view searched) {
    std::vector<std::string_view> words = wordsOf(searched);
    auto isLittle = [](std::string_view word) {
        return std::ranges::any_of(little, [&](std::string_view one) { return equalNoCase(word, one); });
    };
    if (!std::ranges::all_of(words, isLittle)) std::erase_if(words, isLittle);
    return words;
}

struct SearchedWord {
    std::string stem;
    std::vector<std::string> others;  // that mean the same
    double rarity = 1;                // in how few pages it stands
};

SearchedWord searchedWord(std::string_view word) {
    SearchedWord result{stemOf(word), {}};
    for (std::string_view row : sameMeaning) {
        std::vector<std::string> stems;
        for (std::string_view one : wordsOf(row)) stems.push_back(stemOf(one));
        if (std::erase(stems, result.stem))
            result.others.insert(result.others.end(), stems.begin(), stems.end());
    }
    return result;
}

// 0: nowhere; 1: inside of words; 2: at the beginning of one; 3: as a word, in any of its forms.
double presence(std::string_view text, std::string_view stem) {
    double best = 0;
    for (std::size_t found = text.find(stem); found != text.npos && best < 3;
         found = text.find(stem, found + 1)) {
        if (found > 0 && isLetter(text[found - 1])) {
            best = std::max(best, 1.);
            continue;
        }
        std::size_t end = found + stem.size();
        while (end < text.size() && (isLetter(text[end]) || text[end] == '\'')) end++;
        best = std::max(best, stemOf(text.substr(found, end - found)) == stem ? 3. : 2.);
    }
    return best;
}

struct SearchedPage {
    const HelpPage* page;
    std::string heading, text;                       // in small letters
    std::vector<std::vector<std::string>> keywords;  // the stems of their telling words

    explicit SearchedPage(const HelpPage& shown) : page(&shown), heading(shown.title), text(shown.text) {
        for (const std::string& keyword : shown.keywords) {
            heading += ' ' + keyword;
            std::vector<std::string>& stems = keywords.emplace_back();
            for (std::string_view word : tellingWordsOf(keyword)) stems.push_back(stemOf(word));
        }
        std::ranges::transform(heading, heading.begin(), platform::toLower);
        std::ranges::transform(text, text.begin(), platform::toLower);
    }

    // Keywords are also what people of other languages look for.
    double ValueOf(const std::string& stem) const {
        constexpr double headingCounts = 4;
        const double inHeading = presence(heading, stem);
        return inHeading > 0 ? headingCounts * inHeading : presence(text, stem) / 2;
    }
    double ValueOf(const SearchedWord& word) const {
        constexpr double otherCounts = 0.5;
        double value = ValueOf(word.stem);
        for (const std::string& other : word.others) value = std::max(value, otherCounts * ValueOf(other));
        return value;
    }
    // How many words the longest keyword has that the search contains as a whole.
    std::size_t LongestKeywordIn(const std::vector<SearchedWord>& words) const {
        auto isSearched = [&](const std::string& stem) {
            return std::ranges::any_of(words, [&](const SearchedWord& word) {
                return word.stem == stem || std::ranges::count(word.others, stem);
            });
        };
        std::size_t longest = 0;
        for (const std::vector<std::string>& keyword : keywords)
            if (std::ranges::all_of(keyword, isSearched)) longest = std::max(longest, keyword.size());
        return longest;
    }
};

struct Found {
    const HelpPage* page;
    std::size_t words = 0;  // how many of those searched it has
    bool isMeant = false;   // one of its keywords stands in the search
    double value = 0;
};

Found judged(const SearchedPage& page, const std::vector<SearchedWord>& words) {
    constexpr double keywordCounts = 12;
    const std::size_t keyword = page.LongestKeywordIn(words);
    Found found{.page = page.page, .isMeant = keyword > 0, .value = keywordCounts * double(keyword)};
    for (const SearchedWord& word : words) {
        const double value = page.ValueOf(word);
        found.words += value > 0;
        found.value += value * word.rarity;
    }
    const double part = double(found.words) / double(std::max<std::size_t>(words.size(), 1));
    found.value *= part * part;
    return found;
}

std::vector<SearchedWord> searchedWords(std::string_view searched, const std::vector<SearchedPage>& pages) {
    std::vector<SearchedWord> words;
    for (std::string_view text : tellingWordsOf(searched)) {
        SearchedWord& word = words.emplace_back(searchedWord(text));
        const auto count =
            std::ranges::count_if(pages, [&](const SearchedPage& page) { return page.ValueOf(word) > 0; });
        word.rarity = 1 + std::log(double(pages.size()) / double(std::max<std::ptrdiff_t>(count, 1)));
    }
    return words;
}

// In a longer question, one word may be missing.
void keepBest(std::vector<Found>& found, std::size_t wordCount) {
    std::size_t most = 1;
    for (const Found& one : found) most = std::max(most, one.words);
    const std::size_t least = wordCount > 2 && most > 1 ? most - 1 : most;
    std::erase_if(found, [&](const Found& one) { return one.words < least && !one.isMeant; });
    std::ranges::stable_sort(found, std::greater(), &Found::value);
}

}  // namespace

std::vector<const HelpPage*> searchHelp(const std::vector<HelpBook>& books, std::string_view searched) {
    std::vector<SearchedPage> pages;
    std::vector<const HelpPage*> result;
    for (const HelpBook& book : books) {
        for (const HelpPage& page : book.Pages()) pages.emplace_back(page);
        if (const HelpPage* called = book.Find(searched)) result.push_back(called);
    }
    const std::vector<SearchedWord> words = searchedWords(searched, pages);
    std::vector<Found> found;
    for (const SearchedPage& page : pages) found.push_back(judged(page, words));
    keepBest(found, words.size());
    for (const Found& one : found)
        if (std::ranges::find(result, one.page) == result.end()) result.push_back(one.page);
    return result;
}
