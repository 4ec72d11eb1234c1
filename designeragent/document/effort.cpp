/*
 * Measures typing by what is left of the present text without the beginning and the end that it
 * shares with the former one.
 */
#include "designeragent/document/effort.h"

#include <algorithm>

Effort effortOfTyping(std::string_view former, std::string_view present) {
    auto [formerRest, rest] = std::ranges::mismatch(former, present);
    former.remove_prefix(std::size_t(formerRest - former.begin()));
    present.remove_prefix(std::size_t(rest - present.begin()));
    // From "cat" to "cart" just "r" is left, which gives 1; removing letters alone gives 0.
    while (!former.empty() && !present.empty() && former.back() == present.back()) {
        former.remove_suffix(1);
        present.remove_suffix(1);
    }
    return present.size();
}
