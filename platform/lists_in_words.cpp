/*
 * Builds short English phrases for messages: a count with its noun, and a list of names that is
 * cut off after a limit.
 */
#include "platform/lists_in_words.h"

#include <algorithm>

std::string platform::countText(std::size_t count, const char* one, const char* many) {
    return std::to_string(count) + ' ' + (count == 1 ? one : many);
}

std::string platform::namesText(const std::vector<std::string>& names, std::size_t mostNamed) {
    std::string text;
    for (std::size_t i = 0; i < std::min(names.size(), mostNamed); i++)
        text += (i > 0 ? ", " : "") + names[i];
    // With 10 names and a limit of 8, this appends " and 2 more".
    return names.size() > mostNamed ? text + " and " + std::to_string(names.size() - mostNamed) + " more"
                                    : text;
}
