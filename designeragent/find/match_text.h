#pragma once

#include <cstddef>
#include <optional>
#include <string>

struct TextSearch {
    std::string text;
    bool matchesCase = true;
    bool matchesWord = true;  // no letter, digit or _ may stand beside it
};

// The position of the next match in characters, from a position on.
std::optional<std::size_t> matchText(const TextSearch& search, const std::string& text, std::size_t from = 0);

// The message that a text wasn't found: "YEAR" stands nowhere in the tree. Match case is on.
std::string textOfNothingFound(const TextSearch& search, const std::string& place);
