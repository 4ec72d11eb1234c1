#include "designeragent/structure/arranging/column_order.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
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
          sheet(std::max(1, sheetHeight(group))) {}

    double CostOf(const TableColumns& columns) {
        places.Update(columns);
        CollectLines(columns.size());
        crossings = behindTables = 0;
        double cost = 0;
        for (std::size_t i = 0; i < lines.size(); i++) {
            const Line& line = lines[i];
            for (std::size_t j = i + 1; j < lines.size() && lines[j].firstColumn <= line.lastColumn; j++)
                crossings += Cross(line, lines[j]) || LieOnEachOther(line, lines[j]);
            cost += CostOfPassedTables(line, columns) + CostOfLength(line);
        }
        constexpr double shape = 20;
        double height = double(places.Height()) / sheet, width = places.Width() / widthToHeight / sheet;
        return cost + crossings + shape * std::max({height, width, 1.0});
    }
    bool HasFaults() const { return crossings + behindTables > 0; }  // what was looked at last

private:
    struct Line {
        const JoinedTables::Join* join;
        DrawingPoint from, to;  // from left to right
        int top, bottom;
        int firstColumn, lastColumn;
    };

    // By the columns where they begin, as only neighbours can cross each other.
    void CollectLines(std::size_t columnCount) {
        firstLines.assign(columnCount + 1, 0);
        for (const JoinedTables::Join& join : group.joins) firstLines[FirstColumnOf(join) + 1]++;
        std::partial_sum(firstLines.begin(), firstLines.end(), firstLines.begin());
        for (const JoinedTables::Join& join : group.joins)
            lines[firstLines[FirstColumnOf(join)]++] = LineOf(join);
    }
    std::size_t FirstColumnOf(const JoinedTables::Join& join) const {
        return std::size_t(std::min(places.ColumnOf(join.tables[0]), places.ColumnOf(join.tables[1])));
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
    static bool Cross(const Line& one, const Line& other) {
        bool areSideBySide = one.firstColumn == other.firstColumn && one.lastColumn == other.lastColumn &&
                             one.firstColumn < one.lastColumn;
        if (areSideBySide) return (one.from.y < other.from.y && one.to.y > other.to.y) || (one.from.y > other.from.y && one.to.y < other.to.y);
        return one.from.x <= other.to.x && other.from.x <= one.to.x && one.top <= other.bottom &&
               other.top <= one.bottom && AreApart(one, other.from, other.to) &&
               AreApart(other, one.from, one.to);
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
        constexpr double behind = 4, close = 1.5, farColumn = 2;
        double cost = farColumn * std::max(0, line.lastColumn - line.firstColumn - 1);
        // Columns are even at the left, so nothing stands out where the line ends.
        int end = std::max(line.lastColumn, line.firstColumn + 1);
        for (int column = line.firstColumn; column < end; column++) {
            for (std::size_t table : columns[std::size_t(column)]) {
                if (table == line.join->tables[0] || table == line.join->tables[1]) continue;
                DrawingPoint place = places.Of(table);
                DrawingBox box{place.x, place.y, place.x + group.tables[table].width,
                               place.y + group.tables[table].height};
                if (!Meets(line, box.GrownBy(group.gridUnit - 2))) continue;
                bool isBehind = Meets(line, box);
                behindTables += isBehind;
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
    std::vector<std::size_t> firstLines;  // of each column, while they are collected
    int sheet;
    int crossings = 0, behindTables = 0;
};

// Moves tables at random. What makes the drawing worse is taken at first too, and ever less, as that finds the
// way out of orders that no single move improves.
class OrderSearch {
public:
    OrderSearch(const JoinedTables& joinedTables, Legibility& measure)
        : group(joinedTables), legibility(measure) {}

    TableColumns Run(TableColumns columns, int steps) {
        constexpr double firstTolerance = 8, lastTolerance = 0.3;
        double cost = legibility.CostOf(columns), leastCost = cost;
        TableColumns best = columns;
        for (int step = 0; step < steps; step++) {
            double tolerance =
                firstTolerance * std::pow(lastTolerance / firstTolerance, double(step) / steps);
            TableColumns moved = columns;
            MoveATable(moved);
            double newCost = legibility.CostOf(moved);
            if (newCost > cost && std::exp((cost - newCost) / tolerance) < Share()) continue;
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

    // Into the next column, at about the same height.
    void PutBeside(std::size_t neighbour, std::size_t table, TableColumns& columns) {
        std::size_t number = 0, place = 0;
        for (std::size_t i = 0; i < columns.size(); i++) {
            auto found = std::ranges::find(columns[i], neighbour);
            if (found == columns[i].end()) continue;
            number = i;
            place = std::size_t(found - columns[i].begin());
        }
        std::vector<std::size_t>& column = columns[ColumnBeside(number, columns)];
        constexpr double reach = 2.5;
        double height = columns[number].empty() ? 0.5 : (double(place) + 0.5) / double(columns[number].size());
        double wish = height * double(column.size()) + (Share() * 2 - 1) * reach;
        column.insert(column.begin() + std::ptrdiff_t(std::clamp(wish, 0.0, double(column.size()))), table);
    }

    const JoinedTables& group;
    Legibility& legibility;
    std::minstd_rand random;  // the same each time, so that a universe is always arranged alike
};

}  // namespace

TableColumns orderedColumns(const JoinedTables& group, const TableColumns& columns, double effort) {
    Legibility legibility(group);
    legibility.CostOf(columns);
    if (!legibility.HasFaults()) return columns;
    TableColumns wider{{}};  // room for new columns at both sides
    wider.insert(wider.end(), columns.begin(), columns.end());
    wider.push_back({});
    constexpr double stepsForATable = 600;
    double joinCount = double(group.joins.size());
    double steps = std::min(stepsForATable * double(group.tables.size()), effort / (joinCount * joinCount));
    TableColumns ordered = OrderSearch(group, legibility).Run(std::move(wider), int(steps));
    std::erase_if(ordered, [](const std::vector<std::size_t>& column) { return column.empty(); });
    return ordered;
}
