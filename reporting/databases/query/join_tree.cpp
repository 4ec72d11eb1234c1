#include "reporting/databases/query/join_tree.h"

#include <algorithm>
#include <cstdint>
#include <deque>
#include <map>
#include <queue>
#include <set>

namespace reporting {

namespace {

struct Way {
    std::size_t table, join;  // at the other end, and the join between them
    bool leadsThere = true, leadsBack = true;
};
using Ways = std::vector<std::vector<Way>>;         // from each table
using Wanted = std::map<std::size_t, std::size_t>;  // tables, and for how many each stands

Ways waysOf(std::size_t tableCount, const std::vector<JoinEnds>& joins) {
    Ways ways(tableCount);
    for (std::size_t join = 0; join < joins.size(); ++join) {
        auto [left, right, leadsLeft, leadsRight] = joins[join];
        if (left == right) continue;
        ways[left].push_back({right, join, leadsRight, leadsLeft});
        ways[right].push_back({left, join, leadsLeft, leadsRight});
    }
    return ways;
}

// Adds the way from these tables to the nearest wanted one that isn't reached so far. False: none can be.
bool reachNearest(const Ways& ways, const Wanted& wanted, const std::set<std::size_t>& from,
                  std::set<std::size_t>& reached, std::set<std::size_t>& joins) {
    std::vector<Way> cameFrom(ways.size());
    std::vector<bool> seen(ways.size());
    std::deque<std::size_t> next(from.begin(), from.end());
    for (std::size_t table : from) seen[table] = true;
    for (; !next.empty(); next.pop_front()) {
        std::size_t table = next.front();
        if (wanted.contains(table) && !reached.contains(table)) {
            for (; !reached.contains(table); table = cameFrom[table].table) {
                reached.insert(table);
                joins.insert(cameFrom[table].join);
            }
            return true;
        }
        for (const Way& way : ways[table]) {
            if (!way.leadsThere || seen[way.table]) continue;
            seen[way.table] = true;
            cameFrom[way.table] = {table, way.join};
            next.push_back(way.table);
        }
    }
    return false;
}

// Most universes have few loops. Whatever lies on none is decided by the only way there is: dead ends that
// nobody wants go, and a wanted one takes its join and makes the table behind it wanted, or the start.
void followOnlyWays(Ways& ways, Wanted& wanted, std::size_t& start, std::set<std::size_t>& joins) {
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
        if (auto node = wanted.extract(end)) {
            joins.insert(only.join);
            wanted[only.table] += node.mapped();
            if (end == start) start = only.table;
        }
        sortEnd(only.table);
    }
}

// Finds the smallest tree exactly: the best tree that leads from some table to a set of others either begins
// with one more join, or is made of the best trees for two parts of the set that meet there.
class SmallestTree {
public:
    SmallestTree(const Ways& allWays, const Wanted& wantedTables, std::size_t startTable, TreeOrder treeOrder)
        : ways(allWays), start(startTable), order(treeOrder) {
        std::ranges::copy_if(wantedTables, std::back_inserter(wanted),
                             [&](const auto& table) { return table.first != start; });
        trees.resize(std::size_t{1} << wanted.size(), std::vector<Tree>(ways.size()));
        for (std::size_t place = 0; place < wanted.size(); ++place) {
            trees[std::size_t{1} << place][wanted[place].first].cost = 0;
        }
        for (std::size_t set = 1; set < trees.size(); ++set) {
            MeetParts(set);
            ComeOverJoins(set);
        }
    }

    void AddJoins(std::set<std::size_t>& joins) const { AddJoins(trees.size() - 1, start, joins); }

private:
    struct Tree {
        std::uint64_t cost = UINT64_MAX / 4;  // what the order asks for first, and then the other
        std::uint32_t part = 0;               // of the set, when two trees meet here
        Way way{};                            // else the first join and where it leads
    };

    void MeetParts(std::size_t set) {
        for (std::size_t part = (set - 1) & set; part > (set ^ part); part = (part - 1) & set) {
            for (std::size_t table = 0; table < ways.size(); ++table) {
                std::uint64_t cost = trees[part][table].cost + trees[set ^ part][table].cost;
                if (cost < trees[set][table].cost)
                    trees[set][table] = {cost, static_cast<std::uint32_t>(part), {}};
            }
        }
    }

    std::uint64_t CostOfJoinTo(std::size_t set) const {
        std::uint64_t distances = 0;  // that grow by one
        for (std::size_t place = 0; place < wanted.size(); ++place) {
            if (set >> place & 1) distances += wanted[place].second;
        }
        constexpr int first = 32;  // bits above the second
        return order == TreeOrder::fewestJoins ? (std::uint64_t{1} << first) + distances
                                               : (distances << first) + 1;
    }

    void ComeOverJoins(std::size_t set) {
        using Entry = std::pair<std::uint64_t, std::size_t>;  // cost, table
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> next;
        for (std::size_t table = 0; table < ways.size(); ++table) {
            if (trees[set][table].cost < Tree().cost) next.emplace(trees[set][table].cost, table);
        }
        const std::uint64_t costOfJoin = CostOfJoinTo(set);
        while (!next.empty()) {
            auto [cost, table] = next.top();
            next.pop();
            if (cost > trees[set][table].cost) continue;
            for (const Way& way : ways[table]) {
                if (!way.leadsBack || cost + costOfJoin >= trees[set][way.table].cost) continue;
                trees[set][way.table] = {cost + costOfJoin, 0, {table, way.join}};
                next.emplace(cost + costOfJoin, way.table);
            }
        }
    }

    void AddJoins(std::size_t set, std::size_t table, std::set<std::size_t>& joins) const {
        const Tree& tree = trees[set][table];
        if (tree.cost == 0) return;
        if (tree.part) {
            AddJoins(tree.part, table, joins);
            AddJoins(set ^ tree.part, table, joins);
        } else {
            joins.insert(tree.way.join);
            AddJoins(set, tree.way.table, joins);
        }
    }

    const Ways& ways;
    std::vector<Wanted::value_type> wanted;  // without the start
    std::size_t start;
    TreeOrder order;
    std::vector<std::vector<Tree>> trees;  // for each set of wanted tables, by the table where they begin
};

constexpr std::size_t mostForSmallestTree = 8;  // each further table triples the work

std::size_t distanceIn(const std::set<std::size_t>& tree, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables) {
    std::map<std::size_t, std::size_t> distances{{tables.front(), 0}};
    for (bool isGrowing = true; isGrowing;) {
        isGrowing = false;
        for (std::size_t join : tree) {
            for (auto [from, to] : {std::pair(joins[join].left, joins[join].right),
                                    std::pair(joins[join].right, joins[join].left)}) {
                auto known = distances.find(from);
                if (known != distances.end()) isGrowing |= distances.emplace(to, known->second + 1).second;
            }
        }
    }
    std::size_t sum = 0;
    for (std::size_t table : tables) sum += distances.at(table);
    return sum;
}

}  // namespace

JoinTree connectTables(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables, TreeOrder order) {
    if (tables.empty()) return {};
    Ways ways = waysOf(tableCount, joins);
    Wanted wanted;
    for (std::size_t table : tables) wanted[table] = 1;
    std::set<std::size_t> reached = {tables.front()}, used;
    const std::set<std::size_t> onlyStart = reached;
    while (
        reachNearest(ways, wanted, order == TreeOrder::nearestTables ? onlyStart : reached, reached, used)) {
    }
    for (std::size_t table : tables) {
        if (!reached.contains(table)) return {{}, 0, table};
    }
    std::set<std::size_t> fewest;
    std::size_t start = tables.front();
    followOnlyWays(ways, wanted, start, fewest);
    if (wanted.size() <= mostForSmallestTree) {
        if (wanted.size() > 1) SmallestTree(ways, wanted, start, order).AddJoins(fewest);
        used = std::move(fewest);
    }
    return {{used.begin(), used.end()}, distanceIn(used, joins, tables)};
}

}  // namespace reporting
