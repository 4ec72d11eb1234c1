/*
 * Checks the trees of joins that are found between the asked tables. Small random universes are
 * compared with a slow reference, which works out distances link by link and finds the fewest
 * joins by trying each subset of the links. A large net of tables then shows that the search also
 * copes with size.
 */
#include "reporting/universe/join_trees.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <random>

#include "reporting/universe/join_text.h"

namespace reporting {
namespace {

// Tables t0, t1 ..., and keys between them.
class Keys {
public:
    explicit Keys(std::size_t tableCount) {
        for (std::size_t table = 0; table < tableCount; ++table)
            ids.push_back(universe.Tables().Add({.name = "t" + std::to_string(table)}).Id());
    }
    void Add(std::size_t from, std::size_t to) {
        // A column for each join, so that none stands for another.
        std::string column = ".c" + std::to_string(universe.Joins().Count());
        std::string text = "t" + std::to_string(from) + column + "=t" + std::to_string(to) + column;
        // Many rows of `from` belong to one row of `to`, so going back from `to` is what spreads.
        // The ends name the column without the dot that the text needs: ".c3" becomes "c3".
        universe.Joins().Add({.text = text,
                              .ends = {{{ids[from], {column.substr(1)}}, {ids[to], {column.substr(1)}}}},
                              .cardinality = Cardinality::manyToOne});
    }
    std::vector<JoinTree> Find(const AskedTables& asked) const {
        return JoinTrees(universe, linksOf(universe)).Find(asked);
    }

    Universe universe;
    std::vector<ElementId> ids;
};

// How far the tables are from the start over these links alone, each and added up.
std::vector<JoinDistance> distancesBy(const std::vector<TableLink>& links, ElementId start,
                                      const std::vector<ElementId>& wanted) {
    // Stands for a table that can't be reached. It is far above what the few joins of a random
    // round can add up to.
    constexpr JoinDistance far{.spreads = 1000, .joins = 1000};
    std::map<ElementId, JoinDistance> known{{start, {}}};
    // A shortest chain takes no link twice, so as many rounds as there are links are enough to
    // settle the distances.
    for (std::size_t round = 0; round < links.size(); ++round) {
        for (const TableLink& link : links) {
            for (ElementId to : link.tables) {
                auto from = known.find(link.Beside(to));
                if (from == known.end()) continue;
                JoinDistance distance =
                    from->second + JoinDistance{.spreads = !link.LeadsToOne(to), .joins = 1};
                // A distance that is known already stays as it is here, and the next line lowers
                // it if this way is shorter.
                auto [there, isNew] = known.emplace(to, distance);
                there->second = std::min(there->second, distance);
            }
        }
    }
    // The first entry is the sum, and the others follow in the order of `wanted`. Comparing two
    // results therefore compares each table, not just the total.
    std::vector<JoinDistance> distances{{}};
    for (ElementId table : wanted) {
        distances.push_back(known.contains(table) ? known[table] : far);
        distances.front() = distances.front() + distances.back();
    }
    return distances;
}

TEST(JoinTrees, LeadToEachTableByItsShortestChainWithTheFewestJoins) {
    // The fixed seed makes each run the same, so a round named in a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        Keys keys(3 + random() % 5);
        for (std::size_t i = 0, count = 2 + random() % 8; i < count; ++i) {
            std::size_t from = random() % keys.ids.size(), to = random() % keys.ids.size();
            if (from != to) keys.Add(from, to);
        }
        AskedTables asked{keys.ids};
        std::ranges::shuffle(asked.all, random);
        // Two or three tables are asked for, out of at least three. In about half of the rounds
        // the first of them is also the counted one.
        asked.all.resize(2 + random() % 2);
        if (random() % 2) asked.counted = {asked.all[0]};
        std::vector<JoinTree> trees = keys.Find(asked);

        const std::vector<TableLink> links = linksOf(keys.universe);
        const std::vector<ElementId>& preferred = asked.counted.empty() ? asked.all : asked.counted;
        JoinDistance best{.spreads = 1000};
        auto rankOf = [&](ElementId start) {
            JoinDistance sum = distancesBy(links, start, asked.all).front();
            bool isPreferred = std::ranges::find(preferred, start) != preferred.end();
            // The joins of a preferred start are left out, so preferred starts with equal spreads
            // tie, and each of them may be the start of a tree. Other starts are ranked by their
            // joins too.
            return JoinDistance{.spreads = sum.spreads, .joins = isPreferred ? 0 : sum.joins};
        };
        for (ElementId start : keys.ids) best = std::min(best, rankOf(start));
        // A start that misses an asked table has 1000 spreads or more, so the best stays at 1000
        // only if no start reaches them all. Then there must be no tree.
        ASSERT_EQ(trees.empty(), best.spreads == 1000) << "round " << round;
        for (const JoinTree& tree : trees) {
            std::vector<JoinDistance> shortest = distancesBy(links, tree.start, asked.all);
            EXPECT_EQ(rankOf(tree.start), best) << "round " << round;
            // The links of the tree alone must give each table the distance that it has over all
            // links.
            EXPECT_EQ(distancesBy(tree.links, tree.start, asked.all), shortest) << "round " << round;
            std::size_t fewest = links.size();
            // Each bit of `choice` stands for one link. A round adds nine joins at most, which
            // keeps the number of subsets small.
            for (unsigned choice = 0; choice < 1u << links.size(); ++choice) {
                std::vector<TableLink> some;
                for (std::size_t link = 0; link < links.size(); ++link) {
                    if (choice >> link & 1) some.push_back(links[link]);
                }
                if (some.size() < fewest && distancesBy(some, tree.start, asked.all) == shortest)
                    fewest = some.size();
            }
            EXPECT_EQ(tree.links.size(), fewest) << "round " << round;
        }
    }
}

TEST(JoinTrees, CopeWithManyTables) {
    Keys keys(4900);  // a net of 70 by 70 tables, each with keys to the right and down
    for (std::size_t table = 0; table < 4900; ++table) {
        if (table % 70) keys.Add(table - 1, table);
        if (table >= 70) keys.Add(table - 70, table);
    }
    // The four corners of the net. From table 0 each key leads to one row, so nothing spreads, and
    // the corners are 69, 0, 138 and 69 joins away, which makes 4 * 69.
    std::vector<JoinTree> trees = keys.Find({{keys.ids[69], keys.ids[0], keys.ids[4899], keys.ids[4830]}});
    ASSERT_FALSE(trees.empty());
    EXPECT_EQ(trees.front().start, keys.ids[0]);
    EXPECT_EQ(trees.front().distance, (JoinDistance{.joins = 4 * 69}));
}

}  // namespace
}  // namespace reporting
