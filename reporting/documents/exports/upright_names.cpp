#include "reporting/documents/exports/upright_names.h"

#include <algorithm>
#include <cmath>

namespace reporting {

// It is as wide as its lines are high.
ColumnNeed withUprightName(ColumnNeed need, double letterSize) {
    constexpr double lineHeight = 1.3;
    const double lines = std::ceil(need.name / (longestUprightLine * letterSize));
    need.whole = std::max(need.widestText, lines * lineHeight * letterSize) + need.margins;
    need.least = need.ofParts = need.withBrokenAddresses = need.whole;
    need.narrowest = std::min(need.narrowest, need.whole);
    need.name = 0;
    return need;
}

std::vector<bool> columnsOfUprightNames(const std::vector<ColumnNeed>& needs, double letterSize) {
    constexpr std::ptrdiff_t shortestSeries = 5;  // fewer look like a slip
    constexpr double narrow = 4;
    auto isNarrowBelowItsName = [&](const ColumnNeed& need) {
        return need.widestText <= narrow * letterSize && need.least > withUprightName(need, letterSize).least;
    };
    std::vector<bool> areUpright(needs.size());
    for (auto start = needs.begin(); start != needs.end();) {
        const auto end = std::find_if_not(start, needs.end(), isNarrowBelowItsName);
        if (end - start >= shortestSeries)
            std::fill(areUpright.begin() + (start - needs.begin()),
                      areUpright.begin() + (end - needs.begin()), true);
        start = end == needs.end() ? end : end + 1;
    }
    return areUpright;
}

}  // namespace reporting
