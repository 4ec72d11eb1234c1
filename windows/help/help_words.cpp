/*
 * These functions bring words to a common form, so that different spellings and endings can be
 * compared, and guess which known word a mistyped one means. stemOf builds on plainText, and
 * KnownWords expects text that has been through plainText already. Add has to fill KnownWords
 * before MeantBy can find something.
 */
#include "windows/help/help_words.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/differing_letters.h"
#include "platform/letter_case.h"
#include "platform/text_parts.h"

// A letter is known by having two cases, so signs without them end a word, except digits and "_".
bool isLetterOfWord(char c) {
    return platform::toLower(c) != platform::toUpper(c) || platform::isDigit(c) || c == '_';
}

// Replaces an ending as soon as its last letter is appended, so it also works inside words:
// "favourite" turns into "favorite" at the "r". The result can be shorter than the text, so
// positions in one don't fit the other.
std::string plainText(std::string_view text) {
    struct Spelling {
        std::string_view written, plain;
    };
    constexpr Spelling spellings[] = {{"our", "or"},    {"iz", "is"},   {"yz", "ys"},
                                      {"ntre", "nter"}, {"ogue", "og"}, {"ense", "ence"}};
    constexpr std::size_t untouched = 2;  // letters at the beginning of a word, as in "four" and "size"
    std::string plain;
    std::size_t word = 0;
    for (char c : text) {
        plain += platform::toLower(c);
        // The next word starts after this character. "colour" has 6 letters, at least 2 + 3, and
        // becomes "color"; "four" has 4 and stays.
        if (!isLetterOfWord(c)) word = plain.size();
        for (const Spelling& one : spellings)
            if (plain.ends_with(one.written) && plain.size() >= word + untouched + one.written.size())
                plain.replace(plain.size() - one.written.size(), one.written.size(), one.plain);
    }
    return plain;
}

// The words are views of the text, which has to outlive them. Punctuation is cut down to one last
// character, so a lone "?" is still a word.
std::vector<std::string_view> wordsOf(std::string_view text) {
    std::vector<std::string_view> words;
    while (!text.empty()) {
        std::string_view word = platform::takeUntil(text, " ");
        while (word.size() > 1 && std::string_view("?!.,:;\"").find(word.back()) != std::string_view::npos)
            word.remove_suffix(1);
        while (word.size() > 1 && word.front() == '"') word.remove_prefix(1);
        if (!word.empty()) words.push_back(word);
    }
    return words;
}

// Takes off one ending, the first that fits, so longer ones have to precede those they end with.
// "stopping" loses "ing", then one "p" of "stopp".
std::string stemOf(std::string_view word) {
    constexpr std::string_view vowels = "aeiouy";
    constexpr std::string_view endings[] = {"'s", "ally", "ly", "ies", "ing", "ied",
                                            "es", "ed",   "s",  "y",   "e"};
    std::string stem = plainText(word);
    for (std::string_view ending : endings) {
        const std::size_t rest = stem.size() - std::min(stem.size(), ending.size());
        const std::size_t shortest = ending.ends_with("ly") ? 4 : 3;  // "apply"
        // A vowel has to remain before the ending: "string" keeps its "ing", as "str" has none.
        const bool isWord = rest >= shortest && stem.find_first_of(vowels) < rest;
        if (!isWord || !stem.ends_with(ending) || stem.ends_with("ss")) continue;
        stem.resize(rest);
        // Endings of one letter don't double the one before: "skills" gives "skill", not "skil".
        const bool isDoubled = ending.size() > 1 && rest > 3 && stem[rest - 1] == stem[rest - 2];
        const bool isOwn = stem.ends_with('s') || (rest == 4 && stem.ends_with('l'));  // "passing", "calling"
        if (isDoubled && !isOwn) stem.pop_back();
        break;
    }
    return stem;
}

// ---- Wrong letters

void KnownWords::Add(std::string_view plain) {
    // Counts words of three letters or more: "a for-loop" adds "for" and "loop".
    while (!plain.empty()) {
        const auto end = std::ranges::find_if_not(plain, isLetterOfWord);
        const auto length = std::size_t(end - plain.begin());
        if (length > 2) counts[std::string(plain.substr(0, length))]++;
        plain.remove_prefix(std::min(length + 1, plain.size()));
    }
}

// Tries splits from the left, with at least three letters on both sides, as shorter words aren't
// counted. "forloop" splits at 3.
std::string KnownWords::TwoIn(std::string_view word) const {
    constexpr std::size_t shortest = 7;  // "forgot" isn't "for got"
    for (std::size_t length = 3; word.size() >= shortest && length + 3 <= word.size(); length++)
        if (counts.contains(word.substr(0, length)) && counts.contains(word.substr(length)))
            return std::string(word.substr(0, length)) + ' ' + std::string(word.substr(length));
    return {};
}

// The word must not be empty. The fewest faults win, then the higher count; a full tie keeps the
// alphabetically first. Two words are tried when no single one is near enough.
std::string KnownWords::MeantBy(std::string_view word) const {
    constexpr std::size_t isLong = 8;       // people miss one letter, or two in a long word
    constexpr std::size_t wrongLetter = 2;  // it mostly makes another word: "slow" isn't "show"
    std::size_t least = word.size() < isLong ? 1 : 2;
    int most = 0;
    std::string_view best;
    for (const auto& [known, count] : counts) {
        const bool isShort = word.size() < 4 || known.size() < 4;  // these only have letters exchanged
        if (known.front() != word.front() || (isShort && known.size() != word.size())) continue;
        const std::size_t faults = platform::differingLetters(word, known, wrongLetter);
        if (faults > least || (faults == least && count <= most)) continue;
        least = faults, most = count, best = known;
    }
    return best.empty() ? TwoIn(word) : std::string(best);
}
