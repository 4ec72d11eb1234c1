/*
 * Makes a file name of at most eight characters from a universe's name, or a numbered one that
 * needs no name. Underscores are given up first, then other characters except digits, and a cut
 * ends what is still too long.
 */
#include "designeragent/document/file_names.h"

#include <cstddef>
#include <string_view>

#include "platform/character_kinds.h"
#include "reporting/universe/names.h"

using namespace reporting;

static constexpr std::size_t longestProposal = 8;
static constexpr std::string_view replaced = " \"\\'!()*+-,./:;<=>?[]`{|}";

// Removes matching characters, the last one first, until the name is short enough.
template <class Goes>
static void shorten(std::string& name, Goes goes) {
    std::size_t end = name.size();
    while (end > 0 && countCharacters(name) > longestProposal) {
        // Steps back over the continuation bytes of UTF-8, so that a character is removed whole.
        std::size_t start = end - 1;
        while (start > 0 && (name[start] & 0xc0) == 0x80) start--;
        if (goes(name[start])) name.erase(start, end - start);
        end = start;
    }
}

std::string proposedFileName(const std::string& universeName) {
    std::string name = withoutOuterBlanks(universeName);
    for (char& character : name) {
        if (replaced.find(character) != replaced.npos) character = '_';
    }
    // "Sales Area 12" is "Sales_Area_12" by now; this makes it "SalesArea12", and the next call
    // "SalesA12".
    shorten(name, [](char character) { return character == '_'; });
    shorten(name, [](char character) { return !platform::isDigit(character); });
    return std::string(firstCharacters(name, longestProposal));
}

std::string nextUnnamedFile() {
    // Counts on until the program ends: Unnamed1, then Unnamed2.
    static int count = 0;
    return "Unnamed" + std::to_string(++count);
}
