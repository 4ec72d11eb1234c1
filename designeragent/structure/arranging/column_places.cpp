/*
 * Turns columns of table numbers into drawing coordinates. Update alone stacks the tables with the
 * usual gaps. UpdateWithRoomForJoins runs it twice: the first pass gives the heights at which
 * joins end, from which the lines behind each column are counted, and the second spreads the
 * columns by the gaps found. The results stay in the members until the next update, indexed by
 * table number or column number.
 */
#include "designeragent/structure/arranging/column_places.h"

#include <algorithm>
#include <map>

ColumnPlaces::ColumnPlaces(const JoinedTables& joinedTables)
    : group(joinedTables), places(group.tables.size()), columnNumbers(group.tables.size()) {}

void ColumnPlaces::Update(const TableColumns& columns) {
    // Slot heights include the free space below a table, so a column's sum is all that it takes
    // up.
    auto heightOf = [&](const std::vector<std::size_t>& column) {
        int sum = 0;
        for (std::size_t table : column) sum += group.SlotHeight(table);
        return sum;
    };
    height = 0;
    for (const std::vector<std::size_t>& column : columns) height = std::max(height, heightOf(column));
    int x = 0;
    width = 0;
    rightEdges.clear();
    for (std::size_t number = 0; number < columns.size(); number++) {
        // Half of what the column lacks to the tallest one goes above it: 60 high beside 100
        // starts at about 20, moved to the grid.
        int y = snapped((height - heightOf(columns[number])) / 2, group.gridUnit), widest = 0;
        for (std::size_t table : columns[number]) {
            places[table] = {x, y};
            columnNumbers[table] = int(number);
            y += group.SlotHeight(table);
            widest = std::max(widest, group.tables[table].width);
        }
        rightEdges.push_back(x + widest);
        // An empty column still gets a right edge, so that column numbers stay valid, but takes no
        // width and no gap.
        if (columns[number].empty()) continue;
        width = x + widest;
        // `gaps` is either empty or has an entry for each column of `columns`.
        x = width + (gaps.empty() ? 4 * group.gridUnit : gaps[number]);
    }
}

// How many of the lines run beside each other where most do.
static int mostBesideEachOther(const std::vector<ColumnPlaces::UprightLine>& lines) {
    std::vector<std::pair<int, int>> ends;  // a line begins before another ends at the same height
    for (const ColumnPlaces::UprightLine& line : lines) {
        ends.push_back({line.top, -1});
        ends.push_back({line.bottom, 1});
    }
    std::ranges::sort(ends);
    int count = 0, most = 0;
    // A beginning is -1, so subtracting it raises the count. Lines from 0 to 10 and from 10 to 20
    // give 1, 2, 1, 0, so the result is 2: lines that merely touch need separate places too.
    for (auto [height, change] : ends) most = std::max(most, count -= change);
    return most;
}

// Joins that end at the same row share a line.
std::vector<std::vector<ColumnPlaces::UprightLine>> ColumnPlaces::LinesBehindColumns(
    std::size_t columnCount) const {
    using Row = std::pair<std::size_t, int>;
    std::map<Row, int> joinsAtRow;
    for (const JoinedTables::Join& join : group.joins) {
        for (std::size_t end : {0, 1}) joinsAtRow[{join.tables[end], join.rows[end]}]++;
    }
    std::vector<std::map<Row, UprightLine>> lines(columnCount);
    for (const JoinedTables::Join& join : group.joins) {
        std::array rows{Row{join.tables[0], join.rows[0]}, Row{join.tables[1], join.rows[1]}};
        // The row where more joins end names the line, so that its joins fall together under one
        // key. On a tie it is the second end.
        Row shared = joinsAtRow[rows[0]] > joinsAtRow[rows[1]] ? rows[0] : rows[1];
        auto [top, bottom] =
            std::minmax({places[rows[0].first].y + rows[0].second, places[rows[1].first].y + rows[1].second});
        auto [left, right] = std::minmax({columnNumbers[rows[0].first], columnNumbers[rows[1].first]});
        // A join from column 1 to column 4 has upright parts behind columns 1 and 3. Between
        // neighbouring columns, or within one, both values are the same and the second turn
        // changes nothing.
        for (int column : {left, std::max(left, right - 1)}) {
            // If the shared row already has a line here, insert leaves it as it is, and the next
            // statement stretches it over both.
            UprightLine& line = lines[std::size_t(column)].insert({shared, {top, bottom}}).first->second;
            line = {std::min(line.top, top), std::max(line.bottom, bottom)};
        }
    }
    std::vector<std::vector<UprightLine>> behindColumns;
    for (const std::map<Row, UprightLine>& behind : lines) {
        behindColumns.emplace_back();
        for (const auto& [row, line] : behind) behindColumns.back().push_back(line);
    }
    return behindColumns;
}

void ColumnPlaces::UpdateWithRoomForJoins(const TableColumns& columns) {
    constexpr int usualGap = 4, inUsualGap = 4;
    // Gaps of earlier columns may differ in number, so the first pass must not see them.
    gaps.clear();
    Update(columns);
    for (const std::vector<UprightLine>& lines : LinesBehindColumns(columns.size())) {
        int most = mostBesideEachOther(lines);
        // Up to four lines fit the usual gap of 4 grid units; five get 7.
        gaps.push_back((most > inUsualGap ? most + 2 : usualGap) * group.gridUnit);
    }
    // Gaps change x alone, so the heights that the lines were counted from still hold.
    Update(columns);
}
