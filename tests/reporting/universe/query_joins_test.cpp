/*
 * Checks the search for joins between asked tables against a plain count of keys, on many small
 * random universes and on one large net. The fixture fills a universe with tables and many-to-one
 * keys; keysBetween then measures the way from one table to another, over all joins of the
 * universe and over those of a found tree. A tree passes where both agree for each asked table.
 */
#include "reporting/universe/query_joins.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace reporting {
namespace {

// Tables t0, t1 ..., and keys between them.
class QueryJoinsTest : public testing::Test {
protected:
    void AddTables(std::size_t count) {
        for (std::size_t table = 0; table < count; ++table)
            ids.push_back(universe.Tables().Add({.name = "t" + std::to_string(table)}).Id());
    }
    void AddKey(std::size_t from, std::size_t to) {
        // A column for each, so that none stands for another.
        const std::string column = "c" + std::to_string(universe.Joins().Count());
        universe.Joins().Add(
            {.text = "t" + std::to_string(from) + '.' + column + "=t" + std::to_string(to) + '.' + column,
             .ends = {{{ids[from], {column}}, {ids[to], {column}}}},
             .cardinality = Cardinality::manyToOne});
    }

    Universe universe;
    std::vector<ElementId> ids;
};

// How many joins lead from one table to another, each from many rows to one. Nothing: they don't.
std::optional<std::size_t> keysBetween(const std::vector<KeyJoin>& keyJoins, ElementId from, ElementId to) {
    std::vector<ElementId> reached{from};
    // Each round adds the tables one key further away, and end is how many were known before it.
    // With keys from t0 to t1 and from t1 to t2, t2 is found at distance 2. A round that adds
    // nothing leaves end at the size, which ends the loop even where keys run in a circle.
    for (std::size_t distance = 0, end = 0; end < reached.size(); ++distance) {
        if (std::ranges::find(reached, to) != reached.end()) return distance;
        end = reached.size();
        for (std::size_t i = 0; i < end; ++i) {
            for (const KeyJoin& keyJoin : keyJoins) {
                if (!keyJoin.Touches(reached[i]) || !keyJoin.LeadsToOne(keyJoin.Beside(reached[i]))) continue;
                if (std::ranges::find(reached, keyJoin.Beside(reached[i])) == reached.end())
                    reached.push_back(keyJoin.Beside(reached[i]));
            }
        }
    }
    return std::nullopt;
}

TEST_F(QueryJoinsTest, LeadToEachTableByTheFewestKeys) {
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        universe.Restore(Universe().TakeSnapshot());
        ids.clear();
        // Three to seven tables, so that the cut to two or three asked ones below never makes the
        // list longer.
        AddTables(3 + random() % 5);
        for (std::size_t i = 0, count = 2 + random() % 8; i < count; ++i) {
            const std::size_t from = random() % ids.size(), to = random() % ids.size();
            if (from != to) AddKey(from, to);
        }
        AskedTables asked{ids};
        std::ranges::shuffle(asked.all, random);
        asked.all.resize(2 + random() % 2);
        const std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
        auto leadsToAll = [&](ElementId start) {
            return std::ranges::all_of(
                asked.all, [&](ElementId table) { return keysBetween(keyJoins, start, table).has_value(); });
        };
        const std::vector<JoinTree> trees = QueryJoins(universe).Find(asked);
        // Where no table leads to all asked ones by many-to-one keys, nothing is demanded of the
        // trees.
        if (std::ranges::none_of(ids, leadsToAll)) continue;
        ASSERT_FALSE(trees.empty()) << "round " << round;
        for (const JoinTree& tree : trees) {
            EXPECT_EQ(tree.distance.spreads, 0u) << "round " << round;
            // If one of the asked tables leads to all the others, the tree has to start at an
            // asked table.
            EXPECT_TRUE(std::ranges::none_of(asked.all, leadsToAll) ||
                        std::ranges::find(asked.all, tree.start) != asked.all.end())
                << "round " << round;
            for (ElementId table : asked.all)
                EXPECT_EQ(keysBetween(tree.keyJoins, tree.start, table),
                          keysBetween(keyJoins, tree.start, table))
                    << "round " << round;
        }
    }
}

TEST_F(QueryJoinsTest, CopeWithManyTables) {
    AddTables(4900);  // a net of 70 by 70 tables, each with keys to the right and down
    for (std::size_t table = 0; table < 4900; ++table) {
        if (table % 70) AddKey(table - 1, table);
        if (table >= 70) AddKey(table - 70, table);
    }
    // The four corners. Keys lead only to the right and down, so ids[0] alone reaches all of them,
    // by 69, 69 and 138 keys, which add up to the 276 expected below.
    const std::vector<JoinTree> trees = QueryJoins(universe).Find({{ids[69], ids[0], ids[4899], ids[4830]}});
    ASSERT_FALSE(trees.empty());
    EXPECT_EQ(trees.front().start, ids[0]);
    EXPECT_EQ(trees.front().distance.joins, 4u * 69);
}

}  // namespace
}  // namespace reporting
