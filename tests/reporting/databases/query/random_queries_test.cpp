/*
 * Checks the SQL answers to random queries against answers worked out in memory. Random tables
 * form a tree by their keys to a table above, and the same rows go into a database and into a
 * plain list. A random question is then asked of both, and the sorted lines must agree. The
 * generator has a fixed seed and its draws are reduced by a remainder, so a run repeats the same
 * tables and questions; adding or moving a draw changes what comes after it.
 */
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <random>
#include <set>

#include "reporting/databases/query/small_universe.h"

namespace reporting {
namespace {

using Kind = ConditionNode::Kind;

struct Row {
    std::size_t above;  // the row of the table that this one belongs to
    std::string name;
    int amount;
};

struct RandomTable {
    std::size_t above =
        0;  // each row belongs to one of this table, which stands before; the first one to none
    std::vector<Row> rows{};
};

// Some values of a table, or a total of it.
struct Asked {
    std::size_t table;
    bool isTotal;
};

struct Restricted {
    std::size_t table;
    std::string name;
};

// Answers questions without SQL: it looks at every combination of rows that belong together.
class RowsByHand {
public:
    explicit RowsByHand(const std::vector<RandomTable>& allTables) : tables(allTables) {}

    // Gathers the rows to be totalled for each group of shown names, with a pass of its own for
    // each totalled table, so the rows of one total aren't multiplied by those of another.
    // Alternatives are joined by "or": each has its own pass, in which the tables of the other
    // needn't have a matching row.
    Lines Answer(const std::vector<Asked>& results, const std::vector<Restricted>& alternatives) const {
        std::map<Lines, std::map<std::size_t, std::set<std::size_t>>> groups;  // rows by counted table
        std::set<std::size_t> counted, shown;
        for (const Asked& asked : results) (asked.isTotal ? counted : shown).insert(asked.table);
        // Without a total, the rows of the first shown table just make the groups appear. The
        // results must not be empty, or there would be no first one.
        if (counted.empty()) counted.insert(*shown.begin());
        for (std::size_t fact : counted) {
            for (std::size_t i = 0; i < std::max<std::size_t>(alternatives.size(), 1); ++i) {
                std::set<std::size_t> needed = shown;
                needed.insert(fact);
                if (!alternatives.empty()) needed.insert(alternatives[i].table);
                ForEachCombination(needed, [&](const std::map<std::size_t, std::size_t>& rows) {
                    if (!alternatives.empty() && NameIn(rows, alternatives[i].table) != alternatives[i].name)
                        return;
                    Lines values;
                    for (const Asked& asked : results) {
                        if (!asked.isTotal) values.push_back(NameIn(rows, asked.table));
                    }
                    // A set, since a row can turn up in several combinations and fulfil both
                    // alternatives, but counts once: a row with amount 4 that is met three times
                    // adds 4 and not 12.
                    groups[values][fact].insert(rows.at(fact));
                });
            }
        }
        Lines lines;
        for (const auto& [values, rows] : groups) lines.push_back(LineOf(results, values, rows));
        // The groups are in order of their names, the lines in order of their whole text: "9 a"
        // comes before "10 b" as a group, but after it as a line.
        std::ranges::sort(lines);
        return lines;
    }

private:
    std::string NameIn(const std::map<std::size_t, std::size_t>& rows, std::size_t table) const {
        return tables[table].rows[rows.at(table)].name;
    }

    std::string LineOf(const std::vector<Asked>& results, const Lines& values,
                       const std::map<std::size_t, std::set<std::size_t>>& rows) const {
        std::string line;
        std::size_t place = 0;
        for (const Asked& asked : results) {
            std::string text = asked.isTotal ? "?" : values[place++];
            // A group may stem from the pass of another total and have no rows for this one. The
            // total is then missing and not 0.
            if (auto counted = rows.find(asked.table); asked.isTotal && counted != rows.end()) {
                int total = 0;
                for (std::size_t row : counted->second) total += tables[asked.table].rows[row].amount;
                text = std::to_string(total);
            }
            line += (line.empty() ? "" : " ") + text;
        }
        return line;
    }

    // Tables on the way from a needed one up to the first that they share.
    std::set<std::size_t> Connected(const std::set<std::size_t>& needed) const {
        std::map<std::size_t, std::size_t> uses;
        for (std::size_t table : needed) {
            for (std::size_t at = table;; at = tables[at].above) {
                ++uses[at];
                if (at == 0) break;
            }
        }
        // Table 0 is on all ways, so there is a shared one at least.
        std::size_t shared = 0;
        for (auto [table, count] : uses) {
            if (count == needed.size()) shared = table;  // the last one is the lowest
        }
        std::set<std::size_t> connected;
        // If 2 and 3 stand below 1, and 1 below 0, then 2 and 3 both pass 1 and 0. The greater of
        // these is 1, so the result is 1, 2 and 3, without 0. A single needed table is its own
        // shared one and stays alone.
        for (auto [table, count] : uses) {
            if (count < needed.size() || table == shared) connected.insert(table);
        }
        return connected;
    }

    template <class Visit>
    void ForEachCombination(const std::set<std::size_t>& needed, Visit visit) const {
        std::set<std::size_t> connected = Connected(needed);
        std::map<std::size_t, std::size_t> rows;
        Extend(connected, connected.begin(), rows, visit);
    }

    // Each table stands behind the one above it.
    template <class Visit>
    void Extend(const std::set<std::size_t>& connected, std::set<std::size_t>::const_iterator next,
                std::map<std::size_t, std::size_t>& rows, Visit visit) const {
        if (next == connected.end()) return visit(rows);
        const RandomTable& table = tables[*next];
        for (std::size_t row = 0; row < table.rows.size(); ++row) {
            // The set is in ascending order and a table has a greater number than the one above
            // it, so the row above is chosen by now. The first table is the shared one and has
            // nothing to match.
            if (next != connected.begin() && rows.at(table.above) != table.rows[row].above) continue;
            rows[*next] = row;
            Extend(connected, std::next(next), rows, visit);
        }
    }

    // A reference, so the tables must outlive this object.
    const std::vector<RandomTable>& tables;
};

class RandomQueries {
public:
    void Run() {
        // That makes 12 * 40 = 480 questions. A failed ASSERT_EQ leaves just AskOne, so the rest
        // are still asked.
        for (int i = 0; i < 12; ++i) {
            MakeTables();
            for (int question = 0; question < 40; ++question) AskOne();
        }
    }

private:
    std::size_t Below(std::size_t limit) { return chance() % limit; }

    void MakeTables() {
        universe.reset();  // which leaves its folder
        universe = std::make_unique<SmallUniverse>();
        tables.assign(3 + Below(4), {});
        for (std::size_t i = 0; i < tables.size(); ++i) {
            RandomTable& table = tables[i];
            // Less than its own number, on which Connected and Extend rely.
            table.above = i ? Below(i) : 0;
            std::string rows, name = "t" + std::to_string(i);
            for (std::size_t row = 0, count = 3 + Below(4); row < count; ++row) {
                // With three letters for three to six rows, names often repeat, so groups merge
                // several rows.
                table.rows.push_back({i ? Below(tables[table.above].rows.size()) : 0,
                                      std::string(1, char('a' + Below(3))), int(Below(9)) + 1});
                const Row& made = table.rows.back();
                rows += (row ? ",(" : "(") + std::to_string(row) + ',' + std::to_string(made.above) + ",'" +
                        made.name + "'," + std::to_string(made.amount) + ')';
            }
            universe->AddTable(name + "(id,above,name,amount)", rows);
            if (i) universe->Join(name + ".above=t" + std::to_string(table.above) + ".id");
            universe->Object("name" + std::to_string(i), name + ".name");
            universe->Object("total" + std::to_string(i), "sum(" + name + ".amount)");
        }
    }

    void AskOne() {
        std::vector<Asked> results;
        Query query;
        for (std::size_t i = 0, count = 1 + Below(4); i < count; ++i) {
            Asked asked{Below(tables.size()), Below(2) == 0};
            results.push_back(asked);
            query.results.push_back(
                universe->Find((asked.isTotal ? "total" : "name") + std::to_string(asked.table)));
        }
        std::vector<Restricted> alternatives;
        ConditionNode any{Kind::any, 0, {}};
        for (std::size_t i = 0, count = Below(3); i < count; ++i) {
            alternatives.push_back({Below(tables.size()), std::string(1, char('a' + Below(3)))});
            query.conditions.Add(universe->Where("name" + std::to_string(alternatives[i].table),
                                                 ConditionOperator::equalTo, {alternatives[i].name}));
            // The number is the place of the condition in the order of the Add calls.
            any.children.push_back({Kind::condition, i, {}});
        }
        if (alternatives.size() > 1) query.conditions.Arrange(any);
        Lines expected = RowsByHand(tables).Answer(results, alternatives), rows = universe->Rows(query);
        bool areTotalsAlone = std::ranges::all_of(results, &Asked::isTotal);
        if (areTotalsAlone && expected.empty()) return;  // databases give a row of missing totals
        ASSERT_EQ(rows, expected) << querySql(universe->universe, {query});
    }

    std::mt19937 chance{7};
    std::unique_ptr<SmallUniverse> universe;
    std::vector<RandomTable> tables;
};

TEST(RandomQueries, AreAnsweredAsByHand) {
    RandomQueries().Run();
}

}  // namespace
}  // namespace reporting
