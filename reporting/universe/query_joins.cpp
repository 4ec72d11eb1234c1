/*
 * Finds the trees of joins that connect the tables of a query. QueryJoins sorts the key joins by
 * context and hands each selection to a JoinSearch, which first connects the shown tables and then
 * extends each tree to the tables of conditions. For that, it measures the ways from all tables to
 * each asked one, picks the best tables to start from and combines their chains into trees.
 * Several trees in the result mean that the question is ambiguous, and an empty result means that
 * it has no answer.
 */
#include "reporting/universe/query_joins.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <queue>
#include <set>
#include <unordered_map>

namespace reporting {

namespace {

using Index = std::size_t;  // of a table in the universe
using KeyJoins = std::vector<const KeyJoin*>;
using Tree = std::set<const KeyJoin*>;

// Stands for infinity. Nothing may be added to it, as its counts would wrap around: WaysTo goes on
// only from tables it has reached, and FindNearest checks before it sums.
constexpr JoinDistance unreached{UINT32_MAX, UINT32_MAX, UINT32_MAX, UINT32_MAX, UINT32_MAX};
constexpr std::size_t mostWays = 8;  // two are enough to refuse a question

// Compares the joins instead of addresses, because trees hold copies of the key joins.
bool hasKeyJoin(const std::vector<KeyJoin>& keyJoins, const KeyJoin& keyJoin) {
    return std::ranges::find(keyJoins, keyJoin.joins, &KeyJoin::joins) != keyJoins.end();
}

bool joinsTable(const std::vector<KeyJoin>& keyJoins, ElementId table) {
    return std::ranges::any_of(keyJoins, [&](const KeyJoin& keyJoin) { return keyJoin.Touches(table); });
}

// Expects connected joins, as chains from one start are. Joins a-b and b-c have 3 tables and 2
// joins, so they are a tree. With a-c there are 3 joins for 3 tables, which closes a loop.
bool isTree(const Tree& keyJoins) {
    std::set<ElementId> tables;
    for (const KeyJoin* keyJoin : keyJoins) tables.insert(keyJoin->tables.begin(), keyJoin->tables.end());
    return keyJoins.empty() || tables.size() == keyJoins.size() + 1;
}

// Keeps only the nearest trees.
void addIfNear(std::vector<JoinTree>& trees, JoinTree more) {
    // From the same start, the plain distance decides. Between different starts it is the rank, in
    // which FindNearest favours some of them. Equally near trees all stay, as they make a question
    // ambiguous.
    auto isNearer = [](const JoinTree& one, const JoinTree& other) {
        return one.start == other.start ? one.distance < other.distance : one.rank < other.rank;
    };
    if (std::ranges::any_of(trees, [&](const JoinTree& tree) { return isNearer(tree, more); })) return;
    std::erase_if(trees, [&](const JoinTree& tree) { return isNearer(more, tree); });
    trees.push_back(std::move(more));
}

// Leaves out trees whose joins follow from those of another tree, which gets their contexts.
std::vector<JoinTree> withoutImplied(const Universe& universe, const std::vector<JoinTree>& trees) {
    // Of two trees that imply each other, the earlier one stays. It takes over the contexts of the
    // other, so that contextsApart sees every context in which this meaning is possible.
    std::vector<JoinTree> kept;
    for (JoinTree tree : trees) {
        auto implying = std::ranges::find_if(
            kept, [&](const JoinTree& other) { return imply(universe, other.keyJoins, tree.keyJoins); });
        if (implying != kept.end()) {
            addMissing(implying->contexts, tree.contexts);
            continue;
        }
        std::erase_if(kept, [&](const JoinTree& other) {
            const bool isImplied = imply(universe, tree.keyJoins, other.keyJoins);
            if (isImplied) addMissing(tree.contexts, other.contexts);
            return isImplied;
        });
        kept.push_back(std::move(tree));
    }
    return kept;
}

// Leaves out trees that start at a table which the start of another tree refers to: promotions, if there are
// sales.
std::vector<JoinTree> withoutStartsAbove(const std::vector<JoinTree>& trees, const KeyJoins& keyJoins) {
    std::vector<KeyJoin> keys;
    for (const KeyJoin* keyJoin : keyJoins) keys.push_back(*keyJoin);
    auto leadsTo = [&](const JoinTree& one, const JoinTree& other) {
        return has(tablesAbove(keys, {one.start}), other.start);
    };
    std::vector<JoinTree> kept;
    std::ranges::copy_if(trees, std::back_inserter(kept), [&](const JoinTree& tree) {
        // A start is dropped only if it doesn't lead back. Where two tables refer to each other,
        // both stay, since otherwise neither would be left.
        return std::ranges::none_of(
            trees, [&](const JoinTree& other) { return leadsTo(other, tree) && !leadsTo(tree, other); });
    });
    return kept;
}

// The tables at which a tree continues with a one-to-many join.
std::vector<ElementId> sharedTables(const JoinTree& tree) {
    // Say sales and refunds both refer to customers. A tree from sales goes up to customers and
    // from there down to refunds. Refunds aren't above sales, so customers are the shared table.
    const std::vector<ElementId> above = tablesAbove(tree.keyJoins, {tree.start});
    std::vector<ElementId> shared;
    for (const KeyJoin& keyJoin : tree.keyJoins) {
        for (ElementId table : keyJoin.tables) {
            if (has(above, table) && !has(above, keyJoin.Beside(table))) addMissing(shared, {table});
        }
    }
    return shared;
}

// The search for the joins of a query among some key joins, each with the joins of one foreign key. The rules
// in the header are kept by
//   - FindNearest: 1 and 2,
//   - LengthOf, with the order of JoinDistance: 3, 4, 8 and 9,
//   - FindClosest: 5,
//   - Find: 6.
// QueryJoins::FindIn keeps 7. Rule 10 holds when several trees are left.
class JoinSearch {
public:
    // KeyJoins of `outside` are used only where the others aren't enough.
    JoinSearch(const Universe& usedUniverse, const KeyJoins& keyJoins, const KeyJoins& outside)
        : universe(usedUniverse), steps(universe.Tables().Count()) {
        // Each key join is entered at both of its tables, since a chain can pass it either way.
        // The two lists aren't needed afterwards, but the key joins they point to must outlive the
        // search.
        for (const KeyJoins* some : {&keyJoins, &outside}) {
            for (const KeyJoin* keyJoin : *some) {
                for (ElementId table : keyJoin->tables)
                    steps[IndexOf(table)].push_back(
                        {IndexOf(keyJoin->Beside(table)), keyJoin, some == &outside});
            }
        }
    }

    // Joins the shown tables first, or all tables if none is shown. Each tree is then extended to
    // the tables it lacks, while its own joins stay fixed. A tree that can't be extended is
    // dropped, because the inner loop finds nothing for it.
    std::vector<JoinTree> Find(const AskedTables& asked) const {
        Question values{asked.shown.empty() ? asked.all : asked.shown, asked.counted, asked.all};
        std::vector<JoinTree> found;
        for (const JoinTree& tree : FindClosest(std::move(values))) {
            // The start is always among the tables. If nothing else is missing, the answer is one
            // tree without joins, and the first tree stays as it is.
            Question conditions{{tree.start}, {tree.start}, asked.all, &tree};
            std::ranges::copy_if(asked.all, std::back_inserter(conditions.tables), [&](ElementId table) {
                return table != tree.start && !joinsTable(tree.keyJoins, table);
            });
            for (const JoinTree& more : FindClosest(std::move(conditions))) {
                JoinTree& whole = found.emplace_back(tree);
                // A join that both parts use counts twice in the distance, but is listed once
                // below.
                whole.distance = whole.distance + more.distance;
                std::ranges::copy_if(
                    more.keyJoins, std::back_inserter(whole.keyJoins),
                    [&](const KeyJoin& keyJoin) { return !hasKeyJoin(tree.keyJoins, keyJoin); });
            }
        }
        return withoutImplied(universe, found);
    }

private:
    struct Question {
        std::vector<ElementId> tables;     // to join
        std::vector<ElementId> counted;    // those whose rows are counted
        std::vector<ElementId> named;      // all tables of the query, also those of conditions
        const JoinTree* known = nullptr;   // joins that are chosen already
        std::vector<ElementId> avoided{};  // tables where no one-to-many join may begin
    };
    // In `steps`, the table is the neighbour. In the `next` of a way, it is the following table on
    // the chain towards the end.
    struct Step {
        Index table;
        const KeyJoin* keyJoin;
        bool isOutside;
    };
    struct Way {
        JoinDistance distance = unreached;
        std::vector<Step> next{};  // all equally near
    };
    using Ways = std::vector<Way>;  // from all tables to one

    Index IndexOf(ElementId table) const { return universe.Tables().IndexOf(table); }
    ElementId TableAt(Index index) const { return universe.Tables()[index].Id(); }

    // From the step's table to its neighbour. Nothing: the question can't take this step.
    std::optional<JoinDistance> LengthOf(const Step& step, ElementId to, const Question& question) const {
        // WaysTo searches backwards from the end, so the neighbour is where the chain comes from.
        const ElementId from = TableAt(step.table);
        // A join of unknown cardinality counts as one-to-one.
        const bool isSpread = step.keyJoin->isKnown && !step.keyJoin->LeadsToOne(to);
        const bool areManyToMany = isSpread && !step.keyJoin->LeadsToOne(from);
        const bool isKnown =
            question.known && to != question.known->start && joinsTable(question.known->keyJoins, to);
        // Refuses new ways into a table that the known tree has joined already, many-to-many joins
        // unless the query names both tables, and one-to-many joins from avoided tables. If sales,
        // customers and towns are joined, a condition may go on from towns to counties, but not
        // enter towns from stores.
        if ((isKnown && !hasKeyJoin(question.known->keyJoins, *step.keyJoin)) ||
            (areManyToMany && !(has(question.named, from) && has(question.named, to))) ||
            (isSpread && has(question.avoided, from)))
            return std::nullopt;
        const bool isOther = !has(question.tables, to);
        return JoinDistance{isSpread, step.isOutside, 1, isOther,
                            isOther && step.keyJoin->LeadsToAliasBeside(to)};
    }

    // Dijkstra's algorithm, from the end back to all tables. Each step adds a join, so the steps
    // kept in `next` can't run in a circle, and the end itself gets none.
    Ways WaysTo(ElementId end, const Question& question) const {
        Ways ways(steps.size());
        using Entry = std::pair<JoinDistance, Index>;
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
        ways[IndexOf(end)].distance = {};
        for (open.emplace(JoinDistance(), IndexOf(end)); !open.empty();) {
            const auto [distance, index] = open.top();
            open.pop();
            // An outdated entry: a nearer way to this table was found after it was queued.
            if (distance > ways[index].distance) continue;
            for (const Step& step : steps[index]) {
                const std::optional<JoinDistance> length = LengthOf(step, TableAt(index), question);
                Way& way = ways[step.table];
                if (!length || distance + *length > way.distance) continue;
                if (distance + *length < way.distance) {
                    // A nearer way also discards the steps collected so far. An equally near one
                    // is added to them below.
                    way = {distance + *length};
                    open.emplace(way.distance, step.table);
                }
                way.next.push_back({index, step.keyJoin, step.isOutside});
            }
        }
        return ways;
    }

    // The nearest trees. Where no table leads to all others, trees with other tables in common count as well,
    // even if they have more joins, and the closest of all are kept.
    std::vector<JoinTree> FindClosest(Question question) const {
        std::vector<JoinTree> found = FindNearest(question);
        if (found.empty() || found[0].distance.spreads == 0) return found;
        const std::uint32_t fewest = found[0].distance.spreads;
        // Each round closes the tables that the last trees share, so that FindNearest has to find
        // others. The loop ends when there are none, or when they take more one-to-many joins.
        for (std::vector<JoinTree> more = found; !more.empty() && more[0].distance.spreads == fewest;) {
            for (const JoinTree& tree : more) addMissing(question.avoided, sharedTables(tree));
            more = FindNearest(question);
            if (!more.empty() && more[0].distance.spreads == fewest)
                found.insert(found.end(), more.begin(), more.end());
        }
        std::map<ElementId, Ways> waysTo;
        // With an empty question, no table is avoided, and many-to-many joins are refused because
        // no table is named.
        for (ElementId table : question.avoided) waysTo.emplace(table, WaysTo(table, {}));
        // Whether each table that the other tree shares can be reached from one that this tree
        // shares, without a one-to-many join. If orders and refunds have customers in common, and
        // through them towns, customers lead to towns but not the reverse. So the tree that shares
        // towns is dropped.
        auto leadsTo = [&](const JoinTree& one, const JoinTree& other) {
            const std::vector<ElementId> tables = sharedTables(one);
            return std::ranges::all_of(sharedTables(other), [&, this](ElementId end) {
                return std::ranges::any_of(tables, [&, this](ElementId table) {
                    return waysTo.at(end)[IndexOf(table)].distance.spreads == 0;
                });
            });
        };
        // The test needs a copy, because erase_if moves elements of `found` while it runs.
        const std::vector<JoinTree> all = found;
        std::erase_if(found, [&](const JoinTree& tree) {
            return std::ranges::any_of(
                all, [&](const JoinTree& other) { return leadsTo(other, tree) && !leadsTo(tree, other); });
        });
        return withoutImplied(universe, found);
    }

    std::vector<JoinTree> FindNearest(const Question& question) const {
        std::vector<Ways> waysToAll;
        // The set makes a table that is asked for twice count once.
        for (ElementId table : std::set(question.tables.begin(), question.tables.end()))
            waysToAll.push_back(WaysTo(table, question));
        std::vector<JoinTree> starts;
        for (Index start = 0; start < steps.size(); ++start) {
            JoinTree tree{.start = TableAt(start)};
            auto isReached = [&](const Ways& ways) { return ways[start].distance != unreached; };
            if (!std::ranges::all_of(waysToAll, isReached)) continue;
            // A join counts once for each chain that uses it: from sales through customers to
            // towns, the chains to customers and to towns have 1 + 2 = 3 joins.
            for (const Ways& ways : waysToAll) tree.distance = tree.distance + ways[start].distance;
            tree.rank = tree.distance;
            // A meant start that needs no one-to-many join doesn't compete by length. One with 5
            // joins ties with one with 2 if they use equally many outside joins, and both are
            // kept.
            if (IsMeant(tree.start, question) && tree.distance.spreads == 0) {
                tree.rank.joins = tree.rank.others = tree.rank.aliases = 0;
            } else if (!has(question.named, tree.start)) {
                // LengthOf counts the tables that a chain enters, which leaves out the start. It
                // is added here.
                ++tree.rank.others;
                tree.rank.aliases += universe.Tables()[start]->IsAlias();
            }
            addIfNear(starts, std::move(tree));
        }
        // Meant starts go first, since the loop below may stop early, and withoutImplied prefers
        // earlier trees.
        std::ranges::stable_partition(starts,
                                      [&](const JoinTree& tree) { return IsMeant(tree.start, question); });
        std::vector<JoinTree> trees;
        for (const JoinTree& start : starts) {
            for (const Tree& keyJoins : TreesFrom(IndexOf(start.start), waysToAll)) {
                trees.push_back(start);
                for (const KeyJoin* keyJoin : keyJoins) trees.back().keyJoins.push_back(*keyJoin);
            }
            // This is checked after each start, so there can be up to 15 trees: 7, and then 8
            // more.
            if (trees.size() >= mostWays) break;
        }
        return withoutImplied(universe, trees);
    }

    // Where nothing is counted, each table of the question is a meant start.
    static bool IsMeant(ElementId table, const Question& question) {
        return has(question.counted.empty() ? question.tables : question.counted, table);
    }

    // Combines each chain to one table with each chain to the others.
    static std::vector<Tree> TreesFrom(Index start, const std::vector<Ways>& waysToAll) {
        std::vector<Tree> trees{{}};
        for (const Ways& ways : waysToAll) {
            // Different combinations can give the same joins, which the set keeps once. Two chains
            // to each of two tables make four trees at most.
            std::set<Tree> longer;
            for (const KeyJoins& chain : ChainsFrom(start, ways)) {
                for (Tree tree : trees) {
                    tree.insert(chain.begin(), chain.end());
                    // Two chains that part and meet again would close a loop, so their combination
                    // is left out.
                    if (longer.size() < mostWays && isTree(tree)) longer.insert(std::move(tree));
                }
            }
            trees.assign(longer.begin(), longer.end());
        }
        return trees;
    }

    static std::vector<KeyJoins> ChainsFrom(Index start, const Ways& ways) {
        // The end gives one empty chain instead of none. Otherwise TreesFrom would have nothing to
        // combine, and a start that is itself asked for would get no tree.
        if (ways[start].next.empty()) return {{}};
        std::vector<KeyJoins> chains;
        for (const Step& step : ways[start].next) {
            for (KeyJoins& chain : ChainsFrom(step.table, ways)) {
                if (chains.size() == mostWays) return chains;
                // The chain grows from the end back, so its first join stands last. That does no
                // harm, as TreesFrom puts the joins into a set.
                chain.push_back(step.keyJoin);
                chains.push_back(std::move(chain));
            }
        }
        return chains;
    }

    const Universe& universe;
    std::vector<std::vector<Step>> steps;  // between each table and its neighbours
};

}  // namespace

// Picks for each tree a context that no other tree has. Trees with the contexts {1, 2} and {2, 3}
// give 1 and 3. A tree without such a context adds nothing, so the result can be shorter than the
// list of trees.
std::vector<ElementId> contextsApart(const std::vector<JoinTree>& trees) {
    std::vector<ElementId> apart;
    for (const JoinTree& tree : trees) {
        auto isOnlyHere = [&](ElementId context) {
            return std::ranges::count_if(
                       trees, [&](const JoinTree& other) { return has(other.contexts, context); }) == 1;
        };
        auto found = std::ranges::find_if(tree.contexts, isOnlyHere);
        if (found != tree.contexts.end()) apart.push_back(*found);
    }
    return apart;
}

QueryJoins::QueryJoins(const Universe& usedUniverse, const std::vector<ElementId>& chosenContexts)
    : universe(usedUniverse), chosen(chosenContexts), keyJoins(keyJoinsOf(universe)) {
    std::unordered_map<ElementId, std::vector<ElementId>> byJoin;
    for (const Context* context : universe.Contexts()) {
        for (ElementId join : (*context)->joins) byJoin[join].push_back(context->Id());
    }
    // Entry i of contextsOf belongs to entry i of keyJoins, and FindIn relies on that. A key join
    // is in a context as soon as one of its joins is.
    for (const KeyJoin& keyJoin : keyJoins) {
        std::vector<ElementId>& contexts = contextsOf.emplace_back();
        for (const Join* join : keyJoin.joins) addMissing(contexts, byJoin[join->Id()]);
    }
}

std::vector<JoinTree> QueryJoins::FindIn(ElementId context, bool isChosen, const AskedTables& asked) const {
    std::set<ElementId> inside;
    std::set<const Join*> own;
    for (std::size_t i = 0; i < keyJoins.size(); ++i) {
        if (!has(contextsOf[i], context)) continue;
        inside.insert(keyJoins[i].tables.begin(), keyJoins[i].tables.end());
        // The first join stands for the key join, since the trees below contain copies.
        own.insert(keyJoins[i].joins.front());
    }
    KeyJoins used, outside;
    for (std::size_t i = 0; i < keyJoins.size(); ++i) {
        // Between tables of the context, only its own joins count.
        const bool isShortcut =
            inside.contains(keyJoins[i].tables[0]) && inside.contains(keyJoins[i].tables[1]);
        // Joins that are only in other contexts are left out. Those in no context are used like
        // the context's own, unless it was chosen: then they only help out. If sales and customers
        // are in the chosen context, a free join from customers to towns goes outside, but one
        // between sales and customers is dropped.
        if (has(contextsOf[i], context) || (contextsOf[i].empty() && !isChosen))
            used.push_back(&keyJoins[i]);
        else if (contextsOf[i].empty() && !isShortcut)
            outside.push_back(&keyJoins[i]);
    }
    std::vector<JoinTree> trees = JoinSearch(universe, used, outside).Find(asked);
    for (JoinTree& tree : trees) tree.contexts = {context};
    if (trees.size() > 1) trees = withoutStartsAbove(trees, used);
    // A chosen context answers only with a tree that has one of its joins. A query of a single
    // table has no joins, so it gets no answer here, and Find goes on to its second loop.
    std::erase_if(trees, [&](const JoinTree& tree) {
        return isChosen && std::ranges::none_of(tree.keyJoins, [&](const KeyJoin& keyJoin) {
                   return own.contains(keyJoin.joins.front());
               });
    });
    return trees;
}

std::vector<JoinTree> QueryJoins::Find(const AskedTables& asked) const {
    if (universe.Contexts().Count() == 0) return FindInAll(asked);
    std::vector<JoinTree> trees;
    // The chosen contexts go first, and if they give a tree, no other context is tried.
    for (ElementId context : chosen) {
        for (JoinTree& tree : FindIn(context, true, asked)) addIfNear(trees, std::move(tree));
    }
    if (!trees.empty()) return withoutImplied(universe, trees);
    for (const Context* context : universe.Contexts()) {
        // Measures may need another context than the chosen one.
        if (!chosen.empty() && asked.counted.empty() && !has(chosen, context->Id())) continue;
        for (JoinTree& tree : FindIn(context->Id(), false, asked)) addIfNear(trees, std::move(tree));
    }
    if (trees.empty() || trees[0].distance.spreads == 0) return withoutImplied(universe, trees);
    // If foreign keys lead to all tables, but in several contexts, no other joins are taken.
    const std::vector<JoinTree> all = FindInAll(asked);
    const bool areKeysApart = !all.empty() && all[0].distance.spreads == 0;
    // The trees so far need a one-to-many join, although chains without one exist if contexts are
    // ignored. The empty result refuses the question instead of answering it by a detour.
    return areKeysApart ? std::vector<JoinTree>() : withoutImplied(universe, trees);
}

// Takes all key joins as equals, none of them outside, and leaves the contexts of the trees empty.
std::vector<JoinTree> QueryJoins::FindInAll(const AskedTables& asked) const {
    KeyJoins all;
    for (const KeyJoin& keyJoin : keyJoins) all.push_back(&keyJoin);
    return JoinSearch(universe, all, {}).Find(asked);
}

}  // namespace reporting
