/*
 * Compares two texts by how often each word occurs in them, whatever its case and place. Line ends
 * separate words just as blanks do, so lines that are broken elsewhere don't matter.
 */
#include "editor/text/rewording.h"

#include <algorithm>
#include <string>
#include <unordered_map>

#include "editor/text/text_words.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

// Where a dialog is drawn anew, all of its numbers change.
static const std::string anyNumber = "0";

static std::unordered_map<std::string, std::size_t> countWords(const TextLines& lines) {
    std::unordered_map<std::string, std::size_t> counts;
    std::string word;
    auto endWord = [&] {
        // Words that begin with a digit share one entry, so "12" and "340" are equal and weigh one
        // letter each.
        if (!word.empty()) counts[platform::isDigit(word.front()) ? anyNumber : word]++;
        word.clear();
    };
    for (std::size_t line = 0; line < lines.Count(); line++) {
        for (char letter : lines[line].text)
            isWordDelimiter(letter) ? endWord() : word.push_back(platform::toLower(letter));
        endWord();
    }
    return counts;
}

bool isRewording(const TextLines& former, const TextLines& present) {
    auto left = countWords(present);
    std::size_t all = 0, kept = 0;  // letters
    for (const auto& [word, count] : countWords(former)) {
        all += word.size() * count;
        // Long words weigh more. A word that the present text lacks counts as 0.
        kept += word.size() * std::min(count, left[word]);
    }
    // Of 10 letters 8 must be kept, as 10 / 4 is rounded down to 2. An empty former text passes.
    return kept >= all - all / 4;
}
