#include "designeragent/structure/arranging/column_places.h"

#include <algorithm>
#include <map>

ColumnPlaces::ColumnPlaces(const JoinedTables& joinedTables)
    : group(joinedTables), places(group.tables.size()), columnNumbers(group.tables.size()) {}

void ColumnPlaces::Update(const TableColumns& columns) {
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
        int y = snapped((height - heightOf(columns[number])) / 2, group.gridUnit), widest = 0;
        for (std::size_t table : columns[number]) {
            places[table] = {x, y};
            columnNumbers[table] = int(number);
            y += group.SlotHeight(table);
            widest = std::max(widest, group.tables[table].width);
        }
        rightEdges.push_back(x + widest);
        if (columns[number].empty()) continue;
        width = x + widest;
        x = width + (gaps.empty() ? 4 * group.gridUnit : gaps[number]);
    }
}

// Joins that end at the same row share a line.
int ColumnPlaces::GapBehind(int column) const {
    struct Span {
        int top, bottom;
    };
    std::map<std::pair<std::size_t, int>, int> joinsAtRow;
    for (const JoinedTables::Join& join : group.joins) {
        for (std::size_t end : {0, 1}) joinsAtRow[{join.tables[end], join.rows[end]}]++;
    }
    std::map<std::pair<std::size_t, int>, Span> lines;
    for (const JoinedTables::Join& join : group.joins) {
        std::array<std::pair<std::size_t, int>, 2> rows;
        std::array<int, 2> heights, numbers;
        for (std::size_t end : {0, 1}) {
            rows[end] = {join.tables[end], join.rows[end]};
            heights[end] = places[join.tables[end]].y + join.rows[end];
            numbers[end] = columnNumbers[join.tables[end]];
        }
        auto [left, right] = std::minmax(numbers[0], numbers[1]);
        if (column != left && column != right - 1) continue;
        auto [top, bottom] = std::minmax(heights[0], heights[1]);
        auto [line, isNew] =
            lines.insert({joinsAtRow[rows[0]] > joinsAtRow[rows[1]] ? rows[0] : rows[1], {top, bottom}});
        if (!isNew) line->second = {std::min(line->second.top, top), std::max(line->second.bottom, bottom)};
    }
    int most = 0;
    for (const auto& [row, line] : lines) {
        most = std::max(most, int(std::ranges::count_if(lines, [&](const auto& other) {
                            return other.second.top <= line.top && line.top <= other.second.bottom;
                        })));
    }
    constexpr int usualGap = 4, inUsualGap = 4;
    return (most > inUsualGap ? most + 2 : usualGap) * group.gridUnit;
}

void ColumnPlaces::UpdateWithRoomForJoins(const TableColumns& columns) {
    gaps.clear();
    Update(columns);
    std::vector<int> needed;
    for (std::size_t number = 0; number < columns.size(); number++) needed.push_back(GapBehind(int(number)));
    gaps = std::move(needed);
    Update(columns);
}
