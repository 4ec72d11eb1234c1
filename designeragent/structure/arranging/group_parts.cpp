/*
 * Divides a group by uniting its tables step by step, beginning with each table as a part of its
 * own. Rounds alternate between attaching parts that have a single neighbour and uniting the pairs
 * with the most joins for their size. They stop when no joined pair fits within the limit of 40
 * tables. Both steps work on the same Parts, where a part is known by the number of its head
 * table.
 */
#include "designeragent/structure/arranging/group_parts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace {

// Single tables at the end of a join may take a part beyond this.
constexpr std::size_t mostTables = 40;

// Parts that begin as single tables and are united.
class Parts {
public:
    explicit Parts(std::size_t count) : heads(count), sizes(count, 1) {
        std::iota(heads.begin(), heads.end(), 0);
    }

    // Shortens the way on each call by pointing tables at their head's head, which is why even
    // callers that merely look need a Parts they can change.
    std::size_t HeadOf(std::size_t table) {
        while (heads[table] != table) table = heads[table] = heads[heads[table]];
        return table;
    }
    std::size_t SizeOf(std::size_t head) const { return sizes[head]; }
    // The head of `one` stays the head, and sizes are kept up to date for heads alone, so SizeOf
    // needs a head.
    void Unite(std::size_t one, std::size_t other) {
        one = HeadOf(one), other = HeadOf(other);
        if (one == other) return;
        heads[other] = one;
        sizes[one] += sizes[other];
    }

private:
    std::vector<std::size_t> heads, sizes;
};

using Pair = std::pair<std::size_t, std::size_t>;

std::map<Pair, int> joinsBetween(const JoinedTables& group, Parts& parts) {
    std::map<Pair, int> counts;
    for (const JoinedTables::Join& join : group.joins) {
        std::size_t one = parts.HeadOf(join.tables[0]), other = parts.HeadOf(join.tables[1]);
        // The smaller head comes first, so that joins in both directions count for the same pair.
        if (one != other) counts[std::minmax(one, other)]++;
    }
    return counts;
}

// Whatever hangs on one other part only belongs to it.
void uniteEnds(const JoinedTables& group, Parts& parts) {
    std::map<std::size_t, std::vector<std::size_t>> neighbours;
    for (const auto& [pair, count] : joinsBetween(group, parts)) {
        neighbours[pair.first].push_back(pair.second);
        neighbours[pair.second].push_back(pair.first);
    }
    for (const auto& [part, others] : neighbours) {
        // The lists are from before this loop, so the neighbour may have been united since. Of two
        // parts that have just each other, the second finds itself here and Unite does nothing.
        std::size_t other = parts.HeadOf(others.front());
        bool isSingle = parts.SizeOf(part) == 1;
        if (others.size() == 1 && (isSingle || parts.SizeOf(part) + parts.SizeOf(other) <= mostTables))
            parts.Unite(other, part);
    }
}

// Unites those that have the most joins for their size. False: there are none left.
bool uniteClosest(const JoinedTables& group, Parts& parts) {
    std::vector<std::pair<double, Pair>> candidates;
    for (const auto& [pair, count] : joinsBetween(group, parts)) {
        std::size_t one = parts.SizeOf(pair.first), other = parts.SizeOf(pair.second);
        // Negative, so that the closest sort first: 2 joins between sizes 1 and 4 give -1, 3 joins
        // between 4 and 9 give -0.5.
        if (one + other <= mostTables) candidates.push_back({-count / std::sqrt(double(one * other)), pair});
    }
    std::ranges::sort(candidates);
    std::vector<bool> isUnited(group.tables.size());
    for (const auto& [closeness, pair] : candidates) {
        // Once a part has grown, its counts and sizes here are out of date. Three parts of 20
        // could otherwise become one of 60.
        if (isUnited[pair.first] || isUnited[pair.second]) continue;
        isUnited[pair.first] = isUnited[pair.second] = true;
        parts.Unite(pair.first, pair.second);
    }
    // The first candidate is always united, so each true means fewer parts and the rounds come to
    // an end.
    return !candidates.empty();
}

}  // namespace

std::vector<std::vector<std::size_t>> partsOf(const JoinedTables& group) {
    Parts parts(group.tables.size());
    do uniteEnds(group, parts);
    while (uniteClosest(group, parts));
    std::map<std::size_t, std::vector<std::size_t>> tables;
    for (std::size_t i = 0; i < group.tables.size(); i++) tables[parts.HeadOf(i)].push_back(i);
    std::vector<std::vector<std::size_t>> divided;
    for (auto& [head, part] : tables) divided.push_back(std::move(part));
    return divided;
}
