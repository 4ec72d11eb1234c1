#pragma once

#include <cstddef>
#include <optional>
#include <string>

struct TextSearch {
    std::string text;
    bool matchesCase = true;
    bool matchesWord = true;  // no letter, digit or _ may stand beside it
};

// Where the text stands next, in characters from a place on. Upper and lower case are compared character by
// character, so that the place is also the one in the text as it is shown.
std::optional<std::size_t> matchText(const TextSearch& search, const std::string& text, std::size_t from = 0);

std::size_t charactersOf(const std::string& text);
