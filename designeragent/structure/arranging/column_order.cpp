/*
 * Looks for an order of tables in columns whose joins are easier to follow. Columns without
 * crossings and hidden joins are returned as they are; otherwise up to four random searches start
 * from the same columns, and the cheapest result wins. The searches share one ColumnLegibility,
 * which judges each move and whose places of the last judgement guide the next one.
 */
#include "designeragent/structure/arranging/column_order.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <utility>

#include "designeragent/structure/arranging/column_legibility.h"

namespace {

// Moves tables at random. What makes the drawing worse is taken at first too, and ever less, as that finds
// the way out of orders that no single move improves.
class OrderSearch {
public:
    OrderSearch(const JoinedTables& joinedTables, ColumnLegibility& measure)
        : group(joinedTables), legibility(measure) {}

    // Ends after so many steps, or when they have taken too much work.
    TableColumns Run(TableColumns columns, int steps, double mostWork) {
        constexpr double firstTolerance = 10, lastTolerance = 0.6;
        double cost = legibility.CostOf(columns), leastCost = cost, workBefore = legibility.Work();
        TableColumns best = columns;
        double progress = 0;
        for (int step = 0; progress < 1; step++) {
            // Whichever runs out first, steps or work, ends the search and cools it down. The
            // tolerance shrinks by equal factors, from 10 over about 2.4 halfway to 0.6.
            progress = std::max(double(step) / steps, (legibility.Work() - workBefore) / mostWork);
            double tolerance = firstTolerance * std::pow(lastTolerance / firstTolerance, progress);
            TableColumns moved = columns;
            MoveATable(moved);
            // The chance is drawn before judging, so that CostOf can give up early. A share of 0.5
            // at tolerance 10 allows about 6.9 more than the present cost. The logarithm is never
            // positive, so improvements pass, and 1e-9 bounds the allowance.
            double limit = cost - tolerance * std::log(std::max(Share(), 1e-9));
            double newCost = legibility.CostOf(moved, limit);
            if (newCost > limit) continue;
            columns = std::move(moved);
            cost = newCost;
            // The best order is kept apart, since the search may go on to worse ones.
            if (cost >= leastCost) continue;
            leastCost = cost;
            best = columns;
        }
        return best;
    }

private:
    std::size_t Below(std::size_t limit) { return random() % limit; }
    double Share() { return double(random()) / double(std::minstd_rand::max()); }

    void MoveATable(TableColumns& columns) {
        std::size_t table = Below(group.tables.size());
        std::size_t from = TakeOut(table, columns);
        const std::vector<std::size_t>& neighbours = group.tables[table].neighbours;
        // Each table needs a neighbour, as Below divides by their number. A table joined to itself
        // may draw itself, and then moves without regard to neighbours.
        std::size_t neighbour = neighbours[Below(neighbours.size())];
        if (Below(2) == 0 && neighbour != table) return PutBeside(neighbour, table, columns);
        // Half of these moves stay in the column and change just the height.
        std::size_t to = Below(2) == 0 ? from : ColumnBeside(from, columns);
        columns[to].insert(columns[to].begin() + std::ptrdiff_t(Below(columns[to].size() + 1)), table);
    }

    static std::size_t TakeOut(std::size_t table, TableColumns& columns) {
        for (std::size_t i = 0; i < columns.size(); i++) {
            if (std::erase(columns[i], table) > 0) return i;
        }
        return 0;
    }

    std::size_t ColumnBeside(std::size_t column, const TableColumns& columns) {
        // Needs a second column, which the empty ones added at both sides guarantee.
        if (column == 0) return 1;
        return column + 1 == columns.size() || Below(2) == 0 ? column - 1 : column + 1;
    }

    // Into a column next to a neighbour, at about the mean height of all neighbours.
    void PutBeside(std::size_t neighbour, std::size_t table, TableColumns& columns) {
        const std::vector<std::size_t>& neighbours = group.tables[table].neighbours;
        double sum = 0;
        // These are the places judged last, perhaps of a rejected move, so the mean is a rough
        // guide.
        for (std::size_t other : neighbours) sum += legibility.Places().Of(other).y;
        constexpr double reach = 2.5;
        // Shifts the wish by up to 2.5 slots either way: a share of 0.75 and a slot of 40 give 50
        // further down.
        double wish = sum / double(neighbours.size()) + (Share() * 2 - 1) * reach * group.SlotHeight(table);
        auto number = std::size_t(legibility.Places().ColumnOf(neighbour));
        std::vector<std::size_t>& column = columns[ColumnBeside(number, columns)];
        auto below = std::ranges::find_if(
            column, [&](std::size_t other) { return legibility.Places().Of(other).y > wish; });
        column.insert(below, table);
    }

    const JoinedTables& group;
    ColumnLegibility& legibility;
    std::minstd_rand random;  // the same each time, so that a universe is always arranged alike
};

}  // namespace

TableColumns orderedColumns(const JoinedTables& group, const TableColumns& columns, double effort) {
    ColumnLegibility legibility(group);
    // Judged without a limit, so that both counters are complete.
    legibility.CostOf(columns);
    if (legibility.Crossings() == 0 && legibility.JoinsBehindTables() == 0) return columns;
    TableColumns wider{{}};  // room for new columns at both sides
    wider.insert(wider.end(), columns.begin(), columns.end());
    wider.push_back({});
    constexpr int mostSearches = 4;
    constexpr int stepsForATable = 600;
    int steps = stepsForATable * int(group.tables.size());
    OrderSearch search(group, legibility);
    TableColumns ordered;
    double leastCost = std::numeric_limits<double>::max();
    bool isGood = false;
    // The random numbers run on from one search to the next, so equal starts still lead to
    // different moves.
    for (int i = 0; i < mostSearches && !isGood; i++) {
        TableColumns found = search.Run(wider, steps, effort / mostSearches);
        // The search judged other columns last, so the counters must be brought up to date for its
        // result.
        double cost = legibility.CostOf(found);
        // The half is rounded down: 9 joins allow up to 3 crossings, a single join none, so then
        // all searches run.
        isGood = legibility.JoinsBehindTables() == 0 && legibility.Crossings() < int(group.joins.size()) / 2;
        if (cost < leastCost) ordered = std::move(found);
        leastCost = std::min(leastCost, cost);
    }
    std::erase_if(ordered, [](const std::vector<std::size_t>& column) { return column.empty(); });
    return ordered;
}
