#include "editor/text/line_matching.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace {

constexpr std::size_t nowhere = std::size_t(-1);

struct Occurrence {
    std::size_t before = 0, after = 0;  // how often the line stands there
    std::size_t newPlace = nowhere;
};

// The longest row of pairs in which both places grow.
std::vector<std::pair<std::size_t, std::size_t>> inOrder(
    const std::vector<std::pair<std::size_t, std::size_t>>& pairs) {
    std::vector<std::size_t> ends,
        previous(pairs.size(), nowhere);  // by length: the pair with the lowest place
    for (std::size_t i = 0; i < pairs.size(); i++) {
        auto end = std::ranges::lower_bound(ends, pairs[i].second, {},
                                            [&](std::size_t pair) { return pairs[pair].second; });
        if (end != ends.begin()) previous[i] = *(end - 1);
        if (end == ends.end()) {
            ends.push_back(i);
        } else {
            *end = i;
        }
    }
    std::vector<std::pair<std::size_t, std::size_t>> row;
    for (std::size_t i = ends.empty() ? nowhere : ends.back(); i != nowhere; i = previous[i])
        row.push_back(pairs[i]);
    std::ranges::reverse(row);
    return row;
}

}  // namespace

// Lines that stand only once in both texts are known for sure. The others go with their neighbours, as long
// as they say the same.
LineMatching::LineMatching(const std::vector<std::string>& before, const std::vector<std::string>& after)
    : places(before.size(), nowhere), count(after.size()) {
    std::unordered_map<std::string_view, Occurrence> known;
    for (const std::string& line : before) known[line].before++;
    for (std::size_t i = 0; i < after.size(); i++) {
        Occurrence& line = known[after[i]];
        line.after++;
        line.newPlace = i;
    }
    std::vector<std::pair<std::size_t, std::size_t>> pairs;
    for (std::size_t i = 0; i < before.size(); i++) {
        const Occurrence& line = known[before[i]];
        if (line.before == 1 && line.after == 1) pairs.emplace_back(i, line.newPlace);
    }
    for (const auto& [oldPlace, newPlace] : inOrder(pairs)) places[oldPlace] = newPlace;

    std::vector<bool> isTaken(count);
    for (std::size_t place : places)
        if (place != nowhere) isTaken[place] = true;
    auto follow = [&](std::size_t i, std::size_t next) {
        if (places[i] != nowhere || next >= count || isTaken[next] || before[i] != after[next]) return;
        places[i] = next;
        isTaken[next] = true;
    };
    for (std::size_t i = 0; i < places.size(); i++)
        if (i == 0 || places[i - 1] != nowhere) follow(i, i == 0 ? 0 : places[i - 1] + 1);
    for (std::size_t i = places.size(); i-- > 0;) {
        const std::size_t next = i + 1 == places.size() ? count : places[i + 1];
        if (next != nowhere && next > 0) follow(i, next - 1);
    }
}

std::size_t LineMatching::PlaceOf(std::size_t line) const {
    std::size_t known = std::min(line, places.size() - 1), behind = line - known;
    for (; places[known] == nowhere; known--, behind++)
        if (known == 0) return std::min(behind, count - 1);
    return std::min(places[known] + behind, count - 1);
}
