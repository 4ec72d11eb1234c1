/*
 * Converts between characters of a line and the columns in which they are shown, where only tabs
 * take more than one column.
 */
#include "editor/text/text_columns.h"

static std::size_t behind(char character, std::size_t column) {
    // With a width of 3, a tab in column 4 ends at 6, and one in column 3 also at 6.
    return character == '\t' ? (column / tabWidth + 1) * tabWidth : column + 1;
}

std::size_t shownColumn(std::string_view line, std::size_t character) {
    std::size_t column = 0;
    for (char before : line.substr(0, character)) column = behind(before, column);
    return column;
}

std::size_t characterAt(std::string_view line, std::size_t shownColumn) {
    std::size_t character = 0;
    for (std::size_t column = 0; character < line.size(); character++) {
        column = behind(line[character], column);
        // A column within a tab gives the tab itself; one behind the text gives the line's length.
        if (column > shownColumn) break;
    }
    return character;
}

std::string withBlanksForTabs(std::string_view line) {
    std::string shown;
    for (char character : line) {
        const std::size_t end = behind(character, shown.size());
        if (character != '\t') shown += character;
        shown.resize(end, ' ');
    }
    return shown;
}

std::string_view indentOf(std::string_view line) {
    // A line of blanks alone is returned whole, as the search then gives npos.
    return line.substr(0, line.find_first_not_of(" \t"));
}
