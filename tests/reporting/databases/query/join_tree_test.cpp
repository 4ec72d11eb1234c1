/*
 * Checks connectTables, which picks the joins that connect the wanted tables and returns their
 * places in the list, or names a table that stays apart. Small graphs with known answers come
 * first, then random ones compared with a search through every choice of joins, and last a net too
 * large for such a search, where the number of joins is checked instead.
 */
#include "reporting/databases/query/join_tree.h"

#include <gtest/gtest.h>

#include <bit>
#include <random>

namespace reporting {
namespace {

using Places = std::vector<std::size_t>;

TEST(JoinTree, TakesTheFewestJoins) {
    // 0-1-2-3 in a row, 4 beside 1, 5 alone
    std::vector<JoinEnds> row = {{0, 1}, {1, 2}, {2, 3}, {4, 1}};
    // A single table needs no join.
    EXPECT_EQ(connectTables(6, row, {2}).joins, Places());
    EXPECT_EQ(connectTables(6, row, {0, 4}).joins, Places({0, 3}));
    EXPECT_EQ(connectTables(6, row, {3, 0, 4}).joins, Places({0, 1, 2, 3}));
    // Nothing leads to table 5, so it is reported instead of a partial tree.
    EXPECT_EQ(connectTables(6, row, {3, 5, 0}).apart, 5u);

    // Both tables by two joins, and a table joined to itself
    EXPECT_EQ(connectTables(2, {{0, 0}, {0, 1}, {0, 1}}, {0, 1}).joins, Places({1}));

    // 0, 1 and 2 meet in 3; the ring 0-4-1-5-2-6-0 connects each pair as quickly, but not all three.
    std::vector<JoinEnds> star = {{0, 4}, {4, 1}, {1, 5}, {5, 2}, {2, 6}, {6, 0}, {0, 3}, {1, 3}, {2, 3}};
    // The three joins to 3 beat the ring, which needs four: 0-4-1-5-2.
    EXPECT_EQ(connectTables(7, star, {0, 1, 2}).joins, Places({6, 7, 8}));

    // From 0 to 2 over 1, which joins lead to alone, but back over 3; and of two ways the more direct one
    std::vector<JoinEnds> ring = {
        {0, 1, false, true}, {2, 1, true, false}, {2, 3, false, true}, {0, 3, true, false}};
    // The order of the wanted tables matters here, as the way starts at the first. Each join leads
    // to its marked end, which makes a ring of one direction: 0 to 1 to 2 to 3 to 0.
    EXPECT_EQ(connectTables(4, ring, {0, 2}).joins, Places({0, 1}));
    EXPECT_EQ(connectTables(4, ring, {2, 0}).joins, Places({2, 3}));
    EXPECT_EQ(connectTables(4, {{0, 1, false, true}, {0, 2}}, {1, 2}).apart, 2u);
    // Two of the three joins would do in each combination; those that lead directly from 0 are
    // taken.
    EXPECT_EQ(connectTables(3, {{0, 1}, {1, 2}, {0, 2}}, {0, 1, 2}).joins, Places({0, 2}));

    // 0-1-2-3, and to 3 also by 4
    std::vector<JoinEnds> ways = {{0, 1}, {1, 2}, {2, 3}, {0, 4}, {4, 3}};
    EXPECT_EQ(connectTables(5, ways, {0, 2, 3}).joins, Places({0, 1, 2}));
    // Now each table is reached from 0 as quickly as possible: 3 over 4 takes two joins, over 2 it
    // would take three. The price is four joins in all instead of three.
    EXPECT_EQ(connectTables(5, ways, {0, 2, 3}, TreeOrder::nearestTables).joins, Places({0, 1, 3, 4}));
}

// Whether the chosen joins of a small graph connect the tables, tried for every choice.
std::size_t fewestByTrying(std::size_t tableCount, const std::vector<JoinEnds>& joins, const Places& tables) {
    // One more than there are joins stands for tables that no choice connects.
    std::size_t fewest = joins.size() + 1;
    // Each bit of the number chooses a join, so the work doubles with every join. The caller has
    // at most 11, which makes 2048 choices.
    for (unsigned choice = 0; choice < 1u << joins.size(); ++choice) {
        Places group(tableCount);
        for (std::size_t table = 0; table < tableCount; ++table) group[table] = table;
        for (std::size_t join = 0; join < joins.size(); ++join) {
            if (!(choice >> join & 1)) continue;
            // Both numbers are copied first, since the loop below overwrites the places they come
            // from.
            std::size_t from = group[joins[join].left], to = group[joins[join].right];
            for (std::size_t& member : group) member = member == from ? to : member;
        }
        bool connects = true;
        for (std::size_t table : tables) connects = connects && group[table] == group[tables.front()];
        if (connects) fewest = std::min<std::size_t>(fewest, std::popcount(choice));
    }
    return fewest;
}

TEST(JoinTree, IsNeverLargerThanNeeded) {
    // The fixed seed gives the same graphs on each run, so a round that fails can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        std::size_t tableCount = 3 + random() % 6;
        std::vector<JoinEnds> joins(2 + random() % 10);
        for (JoinEnds& join : joins) join = {random() % tableCount, random() % tableCount};
        Places tables(2 + random() % 4);
        for (std::size_t& table : tables) table = random() % tableCount;
        JoinTree tree = connectTables(tableCount, joins, tables);
        std::size_t fewest = fewestByTrying(tableCount, joins, tables);
        EXPECT_EQ(tree.apart ? joins.size() + 1 : tree.joins.size(), fewest) << "round " << round;
        if (tree.apart) continue;
        // Searching among the chosen joins alone shows that they connect the tables and that none
        // can be spared. If they didn't connect them, the search would return one more than their
        // number.
        std::vector<JoinEnds> chosen;
        for (std::size_t join : tree.joins) chosen.push_back(joins[join]);
        EXPECT_EQ(fewestByTrying(tableCount, chosen, tables), chosen.size()) << "round " << round;
    }
}

TEST(JoinTree, CopesWithManyTables) {
    std::vector<JoinEnds> joins;  // a net of 70 by 70 tables
    // Each table is joined to its left neighbour and to the one above, unless it stands at that
    // edge.
    for (std::size_t table = 0; table < 4900; ++table) {
        if (table % 70) joins.push_back({table - 1, table});
        if (table >= 70) joins.push_back({table - 70, table});
    }
    // The four corners need three sides of 69 joins each, 207 in all.
    EXPECT_EQ(connectTables(4900, joins, {0, 69, 4830, 4899}).joins.size(), 3 * 69u);
    Places many;
    for (std::size_t table = 0; table < 4900; table += 98) many.push_back(table);
    // Here 50 tables are wanted, so the limit is 1500 joins; the exact minimum isn't claimed.
    EXPECT_LT(connectTables(4900, joins, many).joins.size(), 50 * 30u);
}

}  // namespace
}  // namespace reporting
