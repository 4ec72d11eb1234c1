/*
 * Puts places for line breaks into names and wide words, and takes addresses apart behind their
 * marks.
 */
#include "reporting/documents/exports/word_breaks.h"

#include <algorithm>
#include <span>

#include "reporting/documents/exports/text_width.h"

namespace reporting {

std::string nameWithBreaks(std::string_view name, std::string_view atBreak) {
    std::string text;
    for (std::size_t i = 0; i < name.size(); i++) {
        text += name[i];
        // Only the last of several "_" gets a break, and one at the end gets none: "a__b_" has a
        // single break, before "b".
        if (name[i] == '_' && i + 1 < name.size() && name[i + 1] != '_') text += atBreak;
    }
    return text;
}

namespace {

constexpr std::string_view marksInAddresses = "@/\\";

// The piece keeps the whole run of marks behind it, so "a//b" gives "a//". It is never empty for a
// word that isn't, so the loops over pieces end.
std::size_t endOfPiece(std::string_view word, std::string_view marks) {
    const std::size_t mark = std::min(word.find_first_of(marks), word.size());
    return std::min(word.find_first_not_of(marks, mark), word.size());
}

// Splits at the first set of marks, and only pieces that are still too wide at the next one. When
// no set is left, a piece stays as wide as it is.
void addWord(std::string& text, std::string_view word, double room, bool isBold,
             std::span<const std::string_view> marks) {
    if (marks.empty() || textWidth(word, isBold) <= room) {
        text += word;
        return;
    }
    while (!word.empty()) {
        const std::size_t end = endOfPiece(word, marks.front());
        addWord(text, word.substr(0, end), room, isBold, marks.subspan(1));
        word.remove_prefix(end);
        if (!word.empty()) text += zeroWidthBlank;
    }
}

}  // namespace

bool isLongAddress(std::string_view word) {
    constexpr std::size_t shortest = 24;
    return word.size() >= shortest && word.find_first_of(marksInAddresses) != word.npos;
}

std::string_view takePieceOfAddress(std::string_view& word) {
    const std::string_view piece = word.substr(0, endOfPiece(word, marksInAddresses));
    word.remove_prefix(piece.size());
    return piece;
}

std::string textWithBreaks(std::string_view text, double room, bool isBold) {
    constexpr std::string_view blanks = " \t\n", marks[] = {marksInAddresses, "._-?&=:;,"};
    std::string withBreaks;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of(blanks), text.size());
        addWord(withBreaks, text.substr(0, end), room, isBold, marks);
        // Blanks are copied unchanged, so the text differs only by the added breaks.
        const std::size_t next = std::min(text.find_first_not_of(blanks, end), text.size());
        withBreaks += text.substr(end, next - end);
        text.remove_prefix(next);
    }
    return withBreaks;
}

}  // namespace reporting
