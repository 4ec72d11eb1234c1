/*
 * Ranks the pages of the help for a question in plain words. The search is reduced to its telling
 * words, each with a stem, words of the same meaning and a rarity counted over the pages. judged()
 * makes a value for each page from them, and keepBest() drops pages with too few of the words and
 * sorts the others. If a word is in no page, inKnownWords() first makes a new search from the
 * known and corrected words. Pages with the whole search as a keyword come before the ranked ones.
 */
#include "windows/help/help_search.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "windows/help/help_words.h"

namespace {

// What people call things, and what the help calls them: any word of a row finds the others.
constexpr std::string_view sameMeaning[] = {
    "abort break cancel halt interrupt kill stop",
    "add append insert",
    "autosave backup recovery",
    "begin start launch",
    "big bigger enlarge large larger zoom",
    "bug error exception fault problem",
    "blank space",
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
    "email e-mail mail outlook send",
    "excel spreadsheet workbook xls xlsx",
    "example sample",
    "execute run",
    "export save write",
    "find found look search",
    "font letters",
    "freeze frozen hang respond stuck",
    "guide manual tutorial",
    "hidden hide invisible",
    "import load read",
    "macro program script",
    "percent percentage",
    "picture image",
    "postgres postgresql",
    "publish share upload",
    "relation relationship join",
    "hotkey key keyboard shortcut",
    "sort order",
    "string text",
    "sum total",
    "internet online web website",
};

// They tell nothing of what somebody looks for, unless he looks for them alone. Apostrophes are left out.
constexpr std::string_view little[] = {
    "a",    "about", "again",  "all",  "am",         "an",     "and",    "any",   "anything",  "are",
    "as",   "at",    "be",     "but",  "by",         "can",    "cannot", "cant",  "could",     "didnt",
    "do",   "does",  "doesnt", "dont", "everything", "for",    "from",   "get",   "getting",   "give",
    "has",  "have",  "how",    "i",    "if",         "im",     "in",     "into",  "is",        "isnt",
    "it",   "its",   "just",   "me",   "mean",       "my",     "need",   "not",   "of",        "on",
    "one",  "or",    "out",    "own",  "please",     "should", "so",     "some",  "something", "that",
    "the",  "their", "them",   "then", "there",      "this",   "to",     "too",   "use",       "using",
    "very", "want",  "was",    "way",  "what",       "whats",  "when",   "where", "which",     "who",
    "why",  "will",  "with",   "wont", "work",       "works",  "would",  "you",   "your"};

// Messages name an error "R102", and the help lists its number.
std::vector<std::string_view> withErrorNumbers(const std::vector<std::string_view>& words) {
    std::vector<std::string_view> result;
    for (std::string_view word : words) {
        const bool isError = word.size() > 1 && platform::toLower(word.front()) == 'r' &&
                             std::ranges::all_of(word.substr(1), platform::isDigit);
        if (isError) result.insert(result.end(), {"error", "numbers"});
        // isError counts as 1 here and cuts off the letter: "R102" becomes "error", "numbers" and
        // "102". Other words stay whole.
        result.push_back(word.substr(isError));
    }
    return result;
}

// The words that tell what a question such as "how do I open a file?" is about, or all when none does.
std::vector<std::string_view> tellingWordsOf(std::string_view searched) {
    std::vector<std::string_view> words = withErrorNumbers(wordsOf(searched));
    // Works on a copy without apostrophes, so "don't" is found as "dont", while the word itself
    // keeps them.
    auto isLittle = [](std::string_view word) {
        std::string letters(word);
        std::erase(letters, '\'');
        return platform::isOneOfNoCase(letters, little);
    };
    if (!std::ranges::all_of(words, isLittle)) std::erase_if(words, isLittle);
    return words;
}

struct SearchedWord {
    std::string written, stem;
    std::vector<std::string> others;  // that mean the same
    double rarity = 1;                // in how few pages it stands
};

// The result owns its strings, so it may outlast the text that the word is a view of.
SearchedWord searchedWord(std::string_view word) {
    SearchedWord result{plainText(word), stemOf(word), {}};
    for (std::string_view row : sameMeaning) {
        std::vector<std::string> stems;
        for (std::string_view one : wordsOf(row)) stems.push_back(stemOf(one));
        // std::erase returns how many stems it removed. Zero means that the word isn't in this
        // row; otherwise the stems that are left are those of the other words. As stems are
        // compared, another form of a word finds its row too.
        if (std::erase(stems, result.stem))
            result.others.insert(result.others.end(), stems.begin(), stems.end());
    }
    return result;
}

// 0: nowhere; 1: inside of words, as it was written; 2: at the beginning of one; 3: as a word, in any of its
// forms.
double presence(std::string_view text, std::string_view stem, std::string_view written = {}) {
    double best = 0;
    for (std::size_t found = text.find(stem); found != text.npos && best < 3;
         found = text.find(stem, found + 1)) {
        // Inside of a word, a stem alone would fit by chance too often, so only the word as
        // written counts, and least: "form" gives 1 for "information". Without `written`, such
        // places count nothing.
        if (found > 0 && isLetterOfWord(text[found - 1])) {
            if (!written.empty() && text.substr(found).starts_with(written)) best = std::max(best, 1.);
            continue;
        }
        std::size_t end = found + stem.size();
        while (end < text.size() && (isLetterOfWord(text[end]) || text[end] == '\'')) end++;
        // Compares the stem of the whole word that begins here. The same stem means another form
        // of the searched word, 3; a different one means a longer word that only begins alike, 2.
        best = std::max(best, stemOf(text.substr(found, end - found)) == stem ? 3. : 2.);
    }
    return best;
}

// A page prepared once for all words of a search. It points to the page in its book, which has to
// outlast it.
struct SearchedPage {
    const HelpPage* page;
    std::string heading, text;                       // as plainText() has them
    std::vector<std::vector<std::string>> keywords;  // the stems of their telling words

    explicit SearchedPage(const HelpPage& shown) : page(&shown), text(plainText(shown.text)) {
        heading = plainText(shown.title);
        for (const std::string& keyword : shown.keywords) {
            heading += ' ' + plainText(keyword);
            std::vector<std::string>& stems = keywords.emplace_back();
            // Keywords lose their little words just as the search does, so that they can still
            // match: "For Next" is kept as the stem of "next" alone.
            for (std::string_view word : tellingWordsOf(keyword)) stems.push_back(stemOf(word));
        }
    }

    // Keywords are also what people of other languages look for.
    double ValueOf(std::string_view stem, std::string_view written = {}) const {
        constexpr double headingCounts = 4;
        const double inHeading = presence(heading, stem, written);
        // A heading gives 4, 8 or 12, and the text 0.5, 1 or 1.5, so the weakest find in a heading
        // outweighs the best one in the text. The text isn't looked at if the heading has the
        // word.
        return inHeading > 0 ? headingCounts * inHeading : presence(text, stem, written) / 2;
    }
    double ValueOf(const SearchedWord& word) const {
        constexpr double otherCounts = 0.5;
        double value = ValueOf(word.stem, word.written);
        // The best value counts, not the sum, so a page gains nothing by using several words for
        // one thing. The others are passed without `written` and thus aren't found inside of
        // words.
        for (const std::string& other : word.others) value = std::max(value, otherCounts * ValueOf(other));
        return value;
    }
    // How many words the longest keyword has that the search contains as a whole.
    std::size_t LongestKeywordIn(const std::vector<SearchedWord>& words) const {
        // A word of the keyword may also be searched for by one of the same meaning: "remove"
        // finds the keyword "Delete".
        auto isSearched = [&](const std::string& stem) {
            return std::ranges::any_of(words, [&](const SearchedWord& word) {
                return word.stem == stem || std::ranges::count(word.others, stem);
            });
        };
        std::size_t longest = 0;
        // The order of the words doesn't matter. A keyword without any words matches as well, but
        // its size of 0 changes nothing.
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

// Adds 12 for each word of the longest matching keyword to the values of the searched words,
// weighted by rarity. The sum is then multiplied by the square of the share of words that the page
// has: with 2 of 3 words, 4/9 of it is left.
Found judged(const SearchedPage& page, const std::vector<SearchedWord>& words) {
    constexpr double keywordCounts = 12;
    const std::size_t keyword = page.LongestKeywordIn(words);
    Found found{.page = page.page, .isMeant = keyword > 0, .value = keywordCounts * double(keyword)};
    for (const SearchedWord& word : words) {
        const double value = page.ValueOf(word);
        found.words += value > 0;
        found.value += value * word.rarity;
    }
    // max() avoids a division by zero when no words are left to search for.
    const double part = double(found.words) / double(std::max<std::size_t>(words.size(), 1));
    found.value *= part * part;
    return found;
}

// A page with a word of the same meaning counts too, so a word is unknown only if none of these is
// in a page either.
std::ptrdiff_t countPagesWith(const SearchedWord& word, const std::vector<SearchedPage>& pages) {
    return std::ranges::count_if(pages, [&](const SearchedPage& page) { return page.ValueOf(word) > 0; });
}

// What was searched for, in words that the pages have: with those that were misspelt put right, and without
// the unknown ones.
std::string inKnownWords(std::string_view searched, const std::vector<SearchedPage>& pages) {
    KnownWords known;
    for (const SearchedPage& page : pages) known.Add(page.heading + ' ' + page.text);
    // These words may be what a misspelt one was meant to be, even if the pages use another word
    // of the row.
    for (std::string_view row : sameMeaning) known.Add(row);
    auto isKnown = [&](std::string_view word) { return countPagesWith(searchedWord(word), pages) > 0; };
    std::string result;
    auto add = [&](std::string_view word) {
        const std::string meant = isKnown(word) ? std::string(word) : known.MeantBy(plainText(word));
        // A correction can come from a row of sameMeaning without any page having it or its
        // others, so it is checked like a word that was typed.
        if (meant.empty() || !std::ranges::all_of(wordsOf(meant), isKnown)) return;
        result += (result.empty() ? "" : " ") + meant;
    };
    std::ranges::for_each(tellingWordsOf(searched), add);
    auto isKeyword = [&](std::string_view word) {
        return std::ranges::any_of(pages, [&](const SearchedPage& page) {
            return platform::isOneOfNoCase(word, page.page->keywords);
        });
    };
    // The little words were left out because another word seemed to tell more. If that one turns
    // out to be unknown, those that are keywords themselves, here "if", are searched for after
    // all.
    if (result.empty())  // "multiple if"
        for (std::string_view word : wordsOf(searched))
            if (isKeyword(word)) add(word);
    return result;
}

std::vector<SearchedWord> searchedWords(std::string_view searched, const std::vector<SearchedPage>& pages) {
    std::vector<SearchedWord> words;
    for (std::string_view text : tellingWordsOf(searched)) {
        SearchedWord& word = words.emplace_back(searchedWord(text));
        const std::ptrdiff_t count = countPagesWith(word, pages);
        // A word on every page gets 1 + ln 1 = 1, and one on 2 of 200 pages 1 + ln 100, about 5.6.
        // For a word on no page, max() avoids a division by zero.
        word.rarity = 1 + std::log(double(pages.size()) / double(std::max<std::ptrdiff_t>(count, 1)));
    }
    return words;
}

bool hasUnknownWord(const std::vector<SearchedWord>& words, const std::vector<SearchedPage>& pages) {
    return std::ranges::any_of(words, [&](const SearchedWord& word) { return !countPagesWith(word, pages); });
}

// In a longer question, one word may be missing.
void keepBest(std::vector<Found>& found, std::size_t wordCount) {
    std::size_t most = 1;
    for (const Found& one : found) most = std::max(most, one.words);
    // If the best page has 3 of 4 words, pages with 2 stay; in a search of two words, only those
    // with the most stay. The limit is at least 1, so pages without any of the words are dropped,
    // unless a keyword of theirs is meant.
    const std::size_t least = wordCount > 2 && most > 1 ? most - 1 : most;
    std::erase_if(found, [&](const Found& one) { return one.words < least && !one.isMeant; });
    // A stable sort leaves pages of equal value in the order of the books.
    std::ranges::stable_sort(found, std::greater(), &Found::value);
}

}  // namespace

HelpMatches searchHelp(const std::vector<HelpBook>& books, std::string_view searched) {
    std::vector<SearchedPage> pages;
    HelpMatches result;
    for (const HelpBook& book : books) {
        for (const HelpPage& page : book.Pages()) pages.emplace_back(page);
        if (const HelpPage* called = book.Find(searched)) result.pages.push_back(called);
    }
    // Needs the pages of all books, as the rarity is counted over them.
    std::vector<SearchedWord> words = searchedWords(searched, pages);
    if (hasUnknownWord(words, pages)) {
        result.knownWords = inKnownWords(searched, pages);
        // An unknown word would lower the share of found words for every page. If no known word is
        // left, keepBest() drops all pages, and only those found by the whole search as a keyword
        // remain.
        words = searchedWords(result.knownWords, pages);
    }
    std::vector<Found> found;
    for (const SearchedPage& page : pages) found.push_back(judged(page, words));
    keepBest(found, words.size());
    // Pages that were found by their keyword are in the result already and keep their place at the
    // front.
    for (const Found& one : found)
        if (std::ranges::find(result.pages, one.page) == result.pages.end()) result.pages.push_back(one.page);
    return result;
}
