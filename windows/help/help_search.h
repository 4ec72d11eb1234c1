#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "windows/help/help_book.h"

struct HelpMatches {
    std::vector<const HelpPage*> pages;
    std::string knownWords;  // what they are about, where the search has words that no page has; else empty
};

// The pages that a text or question is about, the best first: the one that is called so, then those that have
// its telling words in their titles and keywords, then the others. Words count in all their forms, and so do
// others that mean the same. Where no page has all of them, these are the pages with the most telling ones.
HelpMatches searchHelp(const std::vector<HelpBook>& books, std::string_view searched);
