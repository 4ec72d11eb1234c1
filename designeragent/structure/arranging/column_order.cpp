#include "designeragent/structure/arranging/column_order.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>
#include <random>
#include <utility>

#include "designeragent/structure/arranging/column_places.h"
#include "designeragent/structure/arranging/sheet_packing.h"

namespace {

// How hard it is to follow the joins between tables in columns, drawn as direct lines.
class Legibility {
public:
    explicit Legibility(const JoinedTables& joinedTables)
        : group(joinedTables),
          places(group),
          lines(group.joins.size()),
          sheet(std::max(1, sheetHeight(group))),
          mostHeight(mostColumnHeight(group)) {}

    // Once it is more than `limit`, what it is doesn't matter.
    double CostOf(const TableColumns& columns, double limit = std::numeric_limits<double>::max()) {
        places.Update(columns);
        constexpr double shape = 20, tooLong = 30, crossed = 3;
        double height = double(places.Height()) / sheet, width = places.Width() / widthToHeight / sheet;
        double cost = shape * std::max({height, width, 1.0});
        cost += tooLong * double(lines.size()) * std::max(0, places.Height() - mostHeight) / sheet;
        CollectLines(columns.size());
        faults = 0;
        for (std::size_t column = 0; column < columns.size() && cost <= limit; column++) {
            std::size_t begin = StartOf(column, Reach::nextColumn), other = StartOf(column, Reach::elsewhere),
                        end = StartOf(column + 1, Reach::nextColumn);
            constexpr std::size_t forALine = 20;
            work += double((other - begin) * (other - begin) / 2 + 2 * (end - other) * lines.size() +
                           forALine * (end - begin));
            int crossings = 0;
            for (std::size_t i = begin; i < other; i++) {
                for (std::size_t j = i + 1; j < other; j++) crossings += ChangeSides(lines[i], lines[j]);
            }
            for (std::size_t i = other; i < end; i++) crossings += CountCrossed(i);
            faults += crossings;
            cost += crossed * crossings;
            for (std::size_t i = begin; i < end; i++)
                cost += CostOfPassedTables(lines[i], columns) + CostOfLength(lines[i]);
        }
        return cost;
    }
    const ColumnPlaces& Places() const { return places; }
    // How many joins cross others or run behind tables, in what was looked at last.
    int Faults() const { return faults; }
    double Work() const { return work; }  // that all looks took, about in nanoseconds

private:
    struct Line {
        const JoinedTables::Join* join;
        DrawingPoint from, to;  // from left to right
        int top, bottom;
        int firstColumn, lastColumn;
    };

    // Most lines lead to the next column, and those are compared faster.
    enum class Reach { nextColumn, elsewhere };

    std::size_t StartOf(std::size_t column, Reach reach) const {
        return starts[2 * column + std::size_t(reach)];
    }

    // By the columns where they begin.
    void CollectLines(std::size_t columnCount) {
        auto groupOf = [&](const JoinedTables::Join& join) {
            auto [first, last] =
                std::minmax({places.ColumnOf(join.tables[0]), places.ColumnOf(join.tables[1])});
            return 2 * std::size_t(first) + (last == first + 1 ? 0 : 1);
        };
        starts.assign(2 * columnCount + 2, 0);
        for (const JoinedTables::Join& join : group.joins) starts[groupOf(join) + 2]++;
        std::partial_sum(starts.begin(), starts.end(), starts.begin());
        for (const JoinedTables::Join& join : group.joins) lines[starts[groupOf(join) + 1]++] = LineOf(join);
    }

    Line LineOf(const JoinedTables::Join& join) const {
        std::size_t first = 0, second = 1;
        if (places.Of(join.tables[0]).x > places.Of(join.tables[1]).x) std::swap(first, second);
        std::size_t left = join.tables[first], right = join.tables[second];
        int unit = group.gridUnit;
        Line line;
        line.join = &join;
        line.from = {places.Of(left).x + group.tables[left].width + unit,
                     places.Of(left).y + join.rows[first]};
        line.to = {places.Of(right).x - unit, places.Of(right).y + join.rows[second]};
        line.firstColumn = places.ColumnOf(left);
        line.lastColumn = places.ColumnOf(right);
        if (line.firstColumn == line.lastColumn) LeaveAtOneSide(join, line);
        if (line.from.x > line.to.x) std::swap(line.from, line.to);
        std::tie(line.top, line.bottom) = std::minmax(line.from.y, line.to.y);
        return line;
    }

    // As the drawing does it for tables above each other.
    void LeaveAtOneSide(const JoinedTables::Join& join, Line& line) const {
        int unit = group.gridUnit, x = line.to.x + unit;
        bool isLeft = places.Of(join.tables[1]).y + join.rows[1] < places.Of(join.tables[0]).y + join.rows[0];
        if (isLeft && x > 0)
            line.from.x = line.to.x;
        else
            line.to.x = x + group.tables[join.tables[1]].width + unit;
    }

    static std::int64_t SideOf(DrawingPoint point, const Line& line) {
        return std::int64_t(line.to.x - line.from.x) * (point.y - line.from.y) -
               std::int64_t(line.to.y - line.from.y) * (point.x - line.from.x);
    }
    static bool AreApart(const Line& line, DrawingPoint one, DrawingPoint other) {
        std::int64_t side = SideOf(one, line), otherSide = SideOf(other, line);
        return (side < 0 && otherSide > 0) || (side > 0 && otherSide < 0);
    }
    // Of two that lead from one column to the next.
    static bool ChangeSides(const Line& one, const Line& other) {
        return std::int64_t(one.from.y - other.from.y) * (one.to.y - other.to.y) < 0;
    }
    // By a line that leads elsewhere. Two of those count once.
    int CountCrossed(std::size_t place) const {
        int count = 0;
        const Line& line = lines[place];
        for (std::size_t i = 0; i < lines.size(); i++) {
            const Line& other = lines[i];
            bool areNear = line.from.x <= other.to.x && other.from.x <= line.to.x &&
                           line.top <= other.bottom && other.top <= line.bottom;
            bool isCounted = i < place || other.lastColumn == other.firstColumn + 1;
            if (areNear && isCounted && i != place)
                count += Cross(line, other) || LieOnEachOther(line, other);
        }
        return count;
    }
    static bool Cross(const Line& one, const Line& other) {
        return AreApart(one, other.from, other.to) && AreApart(other, one.from, one.to);
    }
    // Beside the same column.
    static bool LieOnEachOther(const Line& one, const Line& other) {
        return one.from.x == one.to.x && other.from.x == other.to.x && one.from.x == other.from.x &&
               one.top < other.bottom && other.top < one.bottom;
    }
    static bool Meets(const Line& line, const DrawingBox& box) {
        if (box.left > line.to.x || box.right < line.from.x || box.top > line.bottom || box.bottom < line.top)
            return false;
        return AreApart(line, {box.left, box.top}, {box.right, box.bottom}) ||
               AreApart(line, {box.right, box.top}, {box.left, box.bottom}) || line.from.x == line.to.x;
    }

    double CostOfPassedTables(const Line& line, const TableColumns& columns) {
        constexpr double behind = 10, close = 1.5, farColumn = 2;
        double cost = farColumn * std::max(0, line.lastColumn - line.firstColumn - 1);
        // Columns are even at the left, so nothing stands out where the line ends.
        int end = std::max(line.lastColumn, line.firstColumn + 1);
        if (end == line.firstColumn + 1 &&
            line.from.x >= places.RightEdgeOf(line.firstColumn) + group.gridUnit)
            return cost;
        for (int column = line.firstColumn; column < end; column++) {
            for (std::size_t table : columns[std::size_t(column)]) {
                DrawingPoint place = places.Of(table);
                int margin = group.gridUnit - 2;
                if (place.y - margin > line.bottom ||
                    place.y + group.tables[table].height + margin < line.top)
                    continue;
                if (table == line.join->tables[0] || table == line.join->tables[1]) continue;
                DrawingBox box{place.x, place.y, place.x + group.tables[table].width,
                               place.y + group.tables[table].height};
                if (!Meets(line, box.GrownBy(margin))) continue;
                bool isBehind = Meets(line, box);
                faults += isBehind;
                cost += isBehind ? behind + close : close;
            }
        }
        return cost;
    }

    double CostOfLength(const Line& line) const {
        constexpr double unitsAsBadAsACrossing = 160;
        return (line.to.x - line.from.x + line.bottom - line.top) / (unitsAsBadAsACrossing * group.gridUnit);
    }

    const JoinedTables& group;
    ColumnPlaces places;
    std::vector<Line> lines;
    std::vector<std::size_t> starts;  // of the lines of each column and reach
    int sheet, mostHeight;
    int faults = 0;
    double work = 0;
};

// Moves tables at random. What makes the drawing worse is taken at first too, and ever less, as that finds
// the way out of orders that no single move improves.
class OrderSearch {
public:
    OrderSearch(const JoinedTables& joinedTables, Legibility& measure)
        : group(joinedTables), legibility(measure) {}

    // Ends after so many steps, or when they have taken too much work.
    TableColumns Run(TableColumns columns, int steps, double mostWork) {
        constexpr double firstTolerance = 10, lastTolerance = 0.6;
        double cost = legibility.CostOf(columns), leastCost = cost, workBefore = legibility.Work();
        TableColumns best = columns;
        double progress = 0;
        for (int step = 0; progress < 1; step++) {
            progress = std::max(double(step) / steps, (legibility.Work() - workBefore) / mostWork);
            double tolerance = firstTolerance * std::pow(lastTolerance / firstTolerance, progress);
            TableColumns moved = columns;
            MoveATable(moved);
            double limit = cost - tolerance * std::log(std::max(Share(), 1e-9));
            double newCost = legibility.CostOf(moved, limit);
            if (newCost > limit) continue;
            columns = std::move(moved);
            cost = newCost;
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
        std::size_t neighbour = neighbours[Below(neighbours.size())];
        if (Below(2) == 0 && neighbour != table) return PutBeside(neighbour, table, columns);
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
        if (column == 0) return 1;
        return column + 1 == columns.size() || Below(2) == 0 ? column - 1 : column + 1;
    }

    // Into a column next to a neighbour, at about the mean height of all neighbours.
    void PutBeside(std::size_t neighbour, std::size_t table, TableColumns& columns) {
        const std::vector<std::size_t>& neighbours = group.tables[table].neighbours;
        double sum = 0;
        for (std::size_t other : neighbours) sum += legibility.Places().Of(other).y;
        constexpr double reach = 2.5;
        double wish = sum / double(neighbours.size()) + (Share() * 2 - 1) * reach * group.SlotHeight(table);
        auto number = std::size_t(legibility.Places().ColumnOf(neighbour));
        std::vector<std::size_t>& column = columns[ColumnBeside(number, columns)];
        auto below = std::ranges::find_if(
            column, [&](std::size_t other) { return legibility.Places().Of(other).y > wish; });
        column.insert(below, table);
    }

    const JoinedTables& group;
    Legibility& legibility;
    std::minstd_rand random;  // the same each time, so that a universe is always arranged alike
};

}  // namespace

TableColumns orderedColumns(const JoinedTables& group, const TableColumns& columns, double effort) {
    Legibility legibility(group);
    legibility.CostOf(columns);
    if (legibility.Faults() == 0) return columns;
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
    for (int i = 0; i < mostSearches && !isGood; i++) {
        TableColumns found = search.Run(wider, steps, effort / mostSearches);
        double cost = legibility.CostOf(found);
        isGood = legibility.Faults() < int(group.joins.size()) / 2;
        if (cost < leastCost) ordered = std::move(found);
        leastCost = std::min(leastCost, cost);
    }
    std::erase_if(ordered, [](const std::vector<std::size_t>& column) { return column.empty(); });
    return ordered;
}
