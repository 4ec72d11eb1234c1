/*
 * Finds the help topic of a keyword by binary search, without regard to letter case. The table
 * comes from an included list whose order is checked while compiling.
 */
#include "core/orx.h"

#include <algorithm>
#include <string_view>

#include "platform/letter_case.h"

namespace {

struct Topic {
    std::string_view keyword;
    uint32_t context;
};

constexpr Topic topics[] = {
#define ORX_HELP_CONTEXT(keyword, context) {keyword, context},
#include "core/host/help_contexts.inc"
};

constexpr bool precedes(std::string_view left, std::string_view right) {
    return platform::compareNoCase(left, right) < 0;
}

// The search needs the order that `precedes` defines, so a new entry in the wrong place stops the
// build.
static_assert(std::ranges::is_sorted(topics, precedes, &Topic::keyword));

uint32_t find(std::string_view keyword) {
    const Topic* found = std::ranges::lower_bound(topics, keyword, precedes, &Topic::keyword);
    // lower_bound gives the first entry that doesn't precede the keyword, which may be another
    // word or the end.
    return found != std::end(topics) && platform::equalNoCase(keyword, found->keyword) ? found->context : 0;
}

}  // namespace

uint32_t OrxHelpContext(const char* keyword) {
    std::string_view word = keyword ? keyword : "";
    uint32_t context = find(word);
    // The word is tried whole first, so an entry that itself ends in "(" wins over the one
    // without.
    if (!context && word.ends_with('(')) context = find(word.substr(0, word.size() - 1));
    return context;
}
