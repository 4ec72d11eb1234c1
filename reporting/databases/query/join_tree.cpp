#include "reporting/databases/query/join_tree.h"

#include <algorithm>
#include <cstdint>
#include <deque>
#include <queue>
#include <set>

namespace reporting {

namespace {

struct Way {
    std::size_t table, join;  // where it leads, and by which join
};
using Ways = std::vector<std::vector<Way>>;  // from each table

Ways waysOf(std::size_t tableCount, const std::vector<JoinEnds>& joins) {
    Ways ways(tableCount);
    for (std::size_t join = 0; join < joins.size(); ++join) {
        auto [left, right] = joins[join];
        if (left == right) continue;
        ways[left].push_back({right, join});
        ways[right].push_back({left, join});
    }
    return ways;
}

// Adds the way from the tables reached so far to the nearest wanted one that isn't. False: none can be
// reached.
bool reachNearest(const Ways& ways, const std::set<std::size_t>& wanted, std::set<std::size_t>& reached,
                  std::set<std::size_t>& joins) {
    std::vector<Way> cameFrom(ways.size());
    std::vector<bool> seen(ways.size());
    std::deque<std::size_t> next(reached.begin(), reached.end());
    for (std::size_t table : reached) seen[table] = true;
    for (; !next.empty(); next.pop_front()) {
        std::size_t table = next.front();
        if (wanted.contains(table) && !reached.contains(table)) {
            for (; !reached.contains(table); table = cameFrom[table].table) {
                reached.insert(table);
                joins.insert(cameFrom[table].join);
            }
            return true;
        }
        for (auto [other, join] : ways[table]) {
            if (seen[other]) continue;
            seen[other] = true;
            cameFrom[other] = {table, join};
            next.push_back(other);
        }
    }
    return false;
}

// Most universes have few loops. Whatever lies on none is decided by the only way there is: dead ends that
// nobody wants go, and a wanted one takes its join and makes the table behind it wanted.
void followOnlyWays(Ways& ways, std::set<std::size_t>& wanted, std::set<std::size_t>& joins) {
    std::deque<std::size_t> unwantedEnds, wantedEnds;
    auto sortEnd = [&](std::size_t table) {
        if (ways[table].size() == 1) (wanted.contains(table) ? wantedEnds : unwantedEnds).push_back(table);
    };
    for (std::size_t table = 0; table < ways.size(); ++table) sortEnd(table);
    while (!unwantedEnds.empty() || (!wantedEnds.empty() && wanted.size() > 1)) {
        auto& ends = unwantedEnds.empty() ? wantedEnds : unwantedEnds;
        std::size_t end = ends.front();
        ends.pop_front();
        if (ways[end].empty()) continue;
        Way only = ways[end].front();
        ways[end].clear();
        std::erase_if(ways[only.table], [&](const Way& way) { return way.join == only.join; });
        if (wanted.erase(end)) {
            joins.insert(only.join);
            wanted.insert(only.table);
        }
        sortEnd(only.table);
    }
}

// Finds the smallest tree exactly: the best tree for a set of tables that ends in some table either comes in
// over one more join, or is made of the best trees for two parts of the set that meet there.
class SmallestTree {
public:
    SmallestTree(const Ways& allWays, std::vector<std::size_t> wantedTables)
        : ways(allWays), wanted(std::move(wantedTables)), last(wanted.back()) {
        wanted.pop_back();
        trees.resize(std::size_t{1} << wanted.size(), std::vector<Tree>(ways.size()));
        for (std::size_t place = 0; place < wanted.size(); ++place) {
            trees[std::size_t{1} << place][wanted[place]].size = 0;
        }
        for (std::size_t set = 1; set < trees.size(); ++set) {
            MeetParts(set);
            ComeOverJoins(set);
        }
    }

    void AddJoins(std::set<std::size_t>& joins) const { AddJoins(trees.size() - 1, last, joins); }

private:
    struct Tree {
        std::uint32_t size = UINT32_MAX / 4;  // joins
        std::uint32_t part = 0;               // of the set, when two trees meet here
        Way way{};                            // else the last join and where it came from
    };

    void MeetParts(std::size_t set) {
        for (std::size_t part = (set - 1) & set; part > (set ^ part); part = (part - 1) & set) {
            for (std::size_t table = 0; table < ways.size(); ++table) {
                std::uint32_t size = trees[part][table].size + trees[set ^ part][table].size;
                if (size < trees[set][table].size)
                    trees[set][table] = {size, static_cast<std::uint32_t>(part), {}};
            }
        }
    }

    void ComeOverJoins(std::size_t set) {
        using Entry = std::pair<std::uint32_t, std::size_t>;  // size, table
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> next;
        for (std::size_t table = 0; table < ways.size(); ++table) {
            if (trees[set][table].size < Tree().size) next.emplace(trees[set][table].size, table);
        }
        while (!next.empty()) {
            auto [size, table] = next.top();
            next.pop();
            if (size > trees[set][table].size) continue;
            for (auto [other, join] : ways[table]) {
                if (size + 1 >= trees[set][other].size) continue;
                trees[set][other] = {size + 1, 0, {table, join}};
                next.emplace(size + 1, other);
            }
        }
    }

    void AddJoins(std::size_t set, std::size_t table, std::set<std::size_t>& joins) const {
        const Tree& tree = trees[set][table];
        if (tree.size == 0) return;
        if (tree.part) {
            AddJoins(tree.part, table, joins);
            AddJoins(set ^ tree.part, table, joins);
        } else {
            joins.insert(tree.way.join);
            AddJoins(set, tree.way.table, joins);
        }
    }

    const Ways& ways;
    std::vector<std::size_t> wanted;  // without the last one, where the whole tree ends
    std::size_t last;
    std::vector<std::vector<Tree>> trees;  // for each set of wanted tables, by the table where they end
};

constexpr std::size_t mostForSmallestTree = 8;  // each further table triples the work

}  // namespace

JoinTree connectTables(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables) {
    if (tables.empty()) return {};
    Ways ways = waysOf(tableCount, joins);
    std::set<std::size_t> wanted(tables.begin(), tables.end());
    std::set<std::size_t> reached = {tables.front()}, used;
    while (reachNearest(ways, wanted, reached, used)) {
    }
    for (std::size_t table : tables) {
        if (!reached.contains(table)) return {{}, std::pair(tables.front(), table)};
    }
    std::set<std::size_t> fewest;
    followOnlyWays(ways, wanted, fewest);
    if (wanted.size() <= mostForSmallestTree) {
        if (wanted.size() > 1) SmallestTree(ways, {wanted.begin(), wanted.end()}).AddJoins(fewest);
        used = std::move(fewest);
    }
    return {{used.begin(), used.end()}, std::nullopt};
}

}  // namespace reporting
