/*
 * Fills the table of distances between all beginnings of both texts row by row, and keeps just the
 * three rows that a step can look back to.
 */
#include "platform/edit_distance.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "platform/letter_case.h"

std::size_t platform::editDistance(std::string_view left, std::string_view right,
                                   std::size_t replacementCost) {
    std::vector<std::size_t> older, last(right.size() + 1), row(right.size() + 1);
    std::iota(last.begin(), last.end(), 0);
    auto isSame = [&](std::size_t i, std::size_t j) { return toLower(left[i]) == toLower(right[j]); };
    for (std::size_t i = 0; i < left.size(); i++) {
        row[0] = i + 1;
        for (std::size_t j = 0; j < right.size(); j++) {
            row[j + 1] =
                std::min({last[j] + (isSame(i, j) ? 0 : replacementCost), row[j] + 1, last[j + 1] + 1});
            // From "ab" to "ba", older[0] + 1 gives 1, where the other ways give 2. `older` is
            // filled only from the second row on.
            if (i > 0 && j > 0 && isSame(i, j - 1) && isSame(i - 1, j))
                row[j + 1] = std::min(row[j + 1], older[j - 1] + 1);
        }
        older = last;
        last = row;
    }
    return last.back();
}
