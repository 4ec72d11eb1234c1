/*
 * Rates an arrangement of tables in columns by adding up costs for its shape, crossing lines,
 * tables in the way and long lines. CostOf first updates the places, then turns each join into a
 * line and sorts the lines by the column where they begin, and the counting relies on that order.
 * Lines to the next column are compared with each other by a quick test, all others by geometry.
 * Places, lines and counters are overwritten by each judgement, while the work adds up.
 */
#include "designeragent/structure/arranging/column_legibility.h"

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <tuple>
#include <utility>

#include "designeragent/structure/arranging/sheet_packing.h"

ColumnLegibility::ColumnLegibility(const JoinedTables& joinedTables)
    : group(joinedTables),
      places(group),
      lines(group.joins.size()),
      sheet(std::max(1, sheetHeight(group))),
      mostHeight(mostColumnHeight(group)) {}

double ColumnLegibility::CostOf(const TableColumns& columns, double limit) {
    constexpr double crossed = 3;
    places.Update(columns);
    CollectLines(columns.size());
    crossings = joinsBehindTables = 0;
    double cost = CostOfShape();
    // Stops once the limit is passed, so the crossings and the joins behind tables are complete
    // only if the cost stayed within it.
    for (std::size_t column = 0; column < columns.size() && cost <= limit; column++) {
        int found = CountCrossings(column);
        crossings += found;
        cost += crossed * found;
        // This range takes in both reaches of the column, so each line is charged once, at its
        // first column.
        std::size_t end = StartOf(column + 1, Reach::nextColumn);
        for (std::size_t i = StartOf(column, Reach::nextColumn); i < end; i++)
            cost += CostOfPassedTables(lines[i], columns) + CostOfLength(lines[i]);
    }
    return cost;
}

double ColumnLegibility::CostOfShape() const {
    constexpr double shape = 20, tooLong = 30;
    // A drawing that fits into one sheet costs a flat 20, and one that is two sheets high 40.
    // Height beyond the limit for columns is charged per join: 10 joins and half a sheet too much
    // add 150.
    double height = double(places.Height()) / sheet, width = places.Width() / widthToHeight / sheet;
    return shape * std::max({height, width, 1.0}) +
           tooLong * double(lines.size()) * std::max(0, places.Height() - mostHeight) / sheet;
}

// ---- Lines

void ColumnLegibility::CollectLines(std::size_t columnCount) {
    auto groupOf = [&](const JoinedTables::Join& join) {
        auto [first, last] = std::minmax({places.ColumnOf(join.tables[0]), places.ColumnOf(join.tables[1])});
        // Even numbers are for lines to the next column, odd ones for the rest: from column 1 to 2
        // gives 2, from 1 to 3 or within column 1 gives 3.
        return 2 * std::size_t(first) + (last == first + 1 ? 0 : 1);
    };
    // A counting sort. Counting two places further on makes starts[g + 1] the beginning of group g
    // after the sums. Filling moves it on to the group's end, which is where group g + 1 begins,
    // so that starts[g] is right afterwards. For the groups 0, 0, 2, starts[1] goes from 0 to 2
    // and starts[3] from 2 to 3.
    starts.assign(2 * columnCount + 2, 0);
    for (const JoinedTables::Join& join : group.joins) starts[groupOf(join) + 2]++;
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    for (const JoinedTables::Join& join : group.joins) lines[starts[groupOf(join) + 1]++] = LineOf(join);
}

ColumnLegibility::Line ColumnLegibility::LineOf(const JoinedTables::Join& join) const {
    std::size_t first = 0, second = 1;
    if (places.Of(join.tables[0]).x > places.Of(join.tables[1]).x) std::swap(first, second);
    std::size_t left = join.tables[first], right = join.tables[second];
    int unit = group.gridUnit;
    Line line;
    line.join = &join;
    // Both ends lie one grid unit outside their tables.
    line.from = {places.Of(left).x + group.tables[left].width + unit, places.Of(left).y + join.rows[first]};
    line.to = {places.Of(right).x - unit, places.Of(right).y + join.rows[second]};
    line.firstColumn = places.ColumnOf(left);
    line.lastColumn = places.ColumnOf(right);
    if (line.firstColumn == line.lastColumn) LeaveAtOneSide(join, line);
    // Needed at the right side of a column, too: if the first table is 100 wide and the second 80,
    // the line would begin 20 further right than it ends.
    if (line.from.x > line.to.x) std::swap(line.from, line.to);
    std::tie(line.top, line.bottom) = std::minmax(line.from.y, line.to.y);
    return line;
}

// As the drawing does it for tables above each other.
void ColumnLegibility::LeaveAtOneSide(const JoinedTables::Join& join, Line& line) const {
    int unit = group.gridUnit, x = line.to.x + unit;
    // The line runs at the left if the second table's row is higher than the first one's and there
    // is room, else at the right. At the left it is vertical, at the right it leans if the widths
    // differ.
    bool isLeft = places.Of(join.tables[1]).y + join.rows[1] < places.Of(join.tables[0]).y + join.rows[0];
    if (isLeft && x > 0)
        line.from.x = line.to.x;
    else
        line.to.x = x + group.tables[join.tables[1]].width + unit;
}

// ---- Crossings

std::int64_t ColumnLegibility::SideOf(DrawingPoint point, const Line& line) {
    // A cross product, whose sign tells the side; 0 is on the line. It needs 64 bits, as products
    // of coordinates may not fit into an int.
    return std::int64_t(line.to.x - line.from.x) * (point.y - line.from.y) -
           std::int64_t(line.to.y - line.from.y) * (point.x - line.from.x);
}

bool ColumnLegibility::AreApart(const Line& line, DrawingPoint one, DrawingPoint other) {
    std::int64_t side = SideOf(one, line), otherSide = SideOf(other, line);
    // Both comparisons are strict, so a point on the line isn't apart from any other.
    return (side < 0 && otherSide > 0) || (side > 0 && otherSide < 0);
}

// Of two that lead from one column to the next.
bool ColumnLegibility::ChangeSides(const Line& one, const Line& other) {
    // They cross if their order at the left is reversed at the right: from 10 and 20 to 50 and 40
    // gives -10 * 10, which is negative. A shared height at one end gives 0 and no crossing.
    return std::int64_t(one.from.y - other.from.y) * (one.to.y - other.to.y) < 0;
}

// By a line that leads elsewhere. Two of those count once.
int ColumnLegibility::CountCrossed(std::size_t place) const {
    constexpr int onOther = 3;  // since nobody can tell which of the two leads where
    int count = 0;
    const Line& line = lines[place];
    for (std::size_t i = 0; i < lines.size(); i++) {
        const Line& other = lines[i];
        bool areNear = line.from.x <= other.to.x && other.from.x <= line.to.x && line.top <= other.bottom &&
                       other.top <= line.bottom;
        // Two lines that lead elsewhere meet here twice, once from each, and count when the other
        // comes earlier. Lines to the next column never take the role of "line", so they count at
        // any place.
        bool isCounted = i < place || other.lastColumn == other.firstColumn + 1;
        if (areNear && isCounted && i != place)
            count += LieOnEachOther(line, other) ? onOther : Cross(line, other);
    }
    return count;
}

bool ColumnLegibility::Cross(const Line& one, const Line& other) {
    return AreApart(one, other.from, other.to) && AreApart(other, one.from, one.to);
}

// Of two near each other. Beside the same column they are so steep that they look like one, also where its
// tables differ in width.
bool ColumnLegibility::LieOnEachOther(const Line& one, const Line& other) {
    // The sides needn't be compared: CountCrossed has checked that the lines overlap in x, which
    // one at the left and one at the right of a column don't.
    return one.firstColumn == one.lastColumn && other.firstColumn == other.lastColumn &&
           one.firstColumn == other.firstColumn && one.top < other.bottom && other.top < one.bottom;
}

bool ColumnLegibility::Meets(const Line& line, const DrawingBox& box) {
    if (box.left > line.to.x || box.right < line.from.x || box.top > line.bottom || box.bottom < line.top)
        return false;
    // A line through the box parts the ends of one of its diagonals. For a vertical line the
    // overlap above is enough, also along an edge or without length, where the sides can be 0.
    return AreApart(line, {box.left, box.top}, {box.right, box.bottom}) ||
           AreApart(line, {box.right, box.top}, {box.left, box.bottom}) || line.from.x == line.to.x;
}

int ColumnLegibility::CountCrossings(std::size_t column) {
    std::size_t begin = StartOf(column, Reach::nextColumn), other = StartOf(column, Reach::elsewhere),
                end = StartOf(column + 1, Reach::nextColumn);
    constexpr std::size_t forALine = 20;
    // An estimate. With 10 lines to the next column, 2 others and 12 in all, it is 50 + 48 + 240 =
    // 338.
    work += double((other - begin) * (other - begin) / 2 + 2 * (end - other) * lines.size() +
                   forALine * (end - begin));
    int count = 0;
    for (std::size_t i = begin; i < other; i++) {
        for (std::size_t j = i + 1; j < other; j++) count += ChangeSides(lines[i], lines[j]);
    }
    for (std::size_t i = other; i < end; i++) count += CountCrossed(i);
    return count;
}

// ---- Tables in the way

double ColumnLegibility::CostOfPassedTables(const Line& line, const TableColumns& columns) {
    // A line from column 0 to 3 passes two columns and costs 4 before any table is in its way.
    constexpr double behind = 10, close = 1.5, farColumn = 2, sameColumn = 3;
    double cost = line.firstColumn == line.lastColumn ? sameColumn
                                                      : farColumn * (line.lastColumn - line.firstColumn - 1);
    // Columns are even at the left, so nothing stands out where the line ends.
    int end = std::max(line.lastColumn, line.firstColumn + 1);
    // The line begins to the right of all tables in the one column to be searched, so none can be
    // in its way.
    if (end == line.firstColumn + 1 && line.from.x >= places.RightEdgeOf(line.firstColumn) + group.gridUnit)
        return cost;
    bool isHidden = false;
    for (int column = line.firstColumn; column < end; column++) {
        for (std::size_t table : columns[std::size_t(column)]) {
            DrawingPoint place = places.Of(table);
            // Less than a whole unit, so that a line one unit to the left of its column isn't
            // close to the tables it passes.
            int margin = group.gridUnit - 2;
            if (place.y - margin > line.bottom || place.y + group.tables[table].height + margin < line.top)
                continue;
            if (table == line.join->tables[0] || table == line.join->tables[1]) continue;
            DrawingBox box{place.x, place.y, place.x + group.tables[table].width,
                           place.y + group.tables[table].height};
            if (!Meets(line, box.GrownBy(margin))) continue;
            bool isBehind = Meets(line, box);
            isHidden = isHidden || isBehind;
            cost += isBehind ? behind + close : close;
        }
    }
    // Counts the line once, however many tables hide it, while the cost grows with each table.
    joinsBehindTables += isHidden;
    return cost;
}

double ColumnLegibility::CostOfLength(const Line& line) const {
    constexpr double unitsAsBadAsACrossing = 160;
    // Width and height together: 160 grid units cost 1.
    return (line.to.x - line.from.x + line.bottom - line.top) / (unitsAsBadAsACrossing * group.gridUnit);
}
