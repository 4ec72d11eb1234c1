/*
 * Finds words in a line by walking from a column to the nearest delimiter on either side. The word
 * start and word end helpers carry all of the functions, which differ in what they do with blanks
 * and with a delimiter at the column itself. Columns may equal the length of the line but not
 * exceed it.
 */
#include "editor/text/text_words.h"

#include "platform/character_kinds.h"

namespace {

bool isBlank(char character) {
    return character == ' ' || character == '\t';
}

bool isWordDelimiter(char character) {
    // Only visible ASCII characters can be signs. Characters beyond ASCII fail one of the two
    // comparisons, whether char is signed or not.
    const bool isSign = character > ' ' && character <= '~' && !platform::isLetterOrDigit(character);
    return isBlank(character) || (isSign && character != '_');
}

// Gives the column itself if a delimiter stands right before it, so a column just behind a word
// still belongs to that word.
std::size_t wordStart(std::string_view line, std::size_t column) {
    while (column > 0 && !isWordDelimiter(line[column - 1])) column--;
    return column;
}

std::size_t wordEnd(std::string_view line, std::size_t column) {
    while (column < line.size() && !isWordDelimiter(line[column])) column++;
    return column;
}

std::size_t skipBlanks(std::string_view line, std::size_t column) {
    while (column < line.size() && isBlank(line[column])) column++;
    return column;
}

}  // namespace

std::string wordAt(const TextLines& lines, TextPosition position) {
    const std::string& line = lines[position.line].text;
    std::size_t start = wordStart(line, position.column);
    // Between the two signs of "a++b" there is no word, and the second sign is returned. At the
    // end of a line after a delimiter the result is empty.
    return line.substr(start, std::max<std::size_t>(wordEnd(line, start) - start, 1));
}

std::string memberAt(const TextLines& lines, TextPosition position) {
    const std::string& line = lines[position.line].text;
    std::size_t start = wordStart(line, position.column);
    std::string member = wordAt(lines, position);
    // Each round puts one more name in front: from "price" it goes over the dot to "order.price".
    // If no name stands before the dot, the member begins with the dot and the loop ends.
    while (start > 0 && line[start - 1] == '.' && !member.starts_with('.')) {
        const std::size_t dot = start - 1;
        start = wordStart(line, dot);
        member = line.substr(start, dot - start) + '.' + member;
    }
    return member;
}

TextRange wordRangeAt(const TextLines& lines, TextPosition position) {
    const std::string& line = lines[position.line].text;
    std::size_t start = wordStart(line, position.column);
    // The character at the start is always taken, even a delimiter, so the range is empty only at
    // the end of the line.
    std::size_t end = start < line.size() ? skipBlanks(line, wordEnd(line, start + 1)) : start;
    return {{position.line, start}, {position.line, end}};
}

std::size_t columnOfPreviousWord(std::string_view line, std::size_t column) {
    if (column == 0) return 0;
    if (column == line.size() || isBlank(line[column]) || isBlank(line[column - 1])) {
        while (column > 0 && isBlank(line[column - 1])) column--;
    }
    // Steps over at least one character, so repeated moves reach column 0. In "ab cd" column 5
    // leads to 3, and 3 leads to 0.
    return column == 0 ? 0 : wordStart(line, column - 1);
}

std::size_t columnOfNextWord(std::string_view line, std::size_t column) {
    if (column == line.size()) return column;
    // From a blank only blanks are skipped; otherwise at least one character is passed first. In
    // "ab cd" column 0 leads to 3, and 3 to the end.
    if (!isBlank(line[column])) column = wordEnd(line, column + 1);
    return skipBlanks(line, column);
}
