#include "benchmarks/line_faults.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <utility>

namespace {

struct Part {  // of the line of a join
    DrawingPoint from, to;
};

std::vector<Part> partsOf(const JoinShape& join) {
    std::vector<Part> parts;
    for (const std::vector<DrawingPoint>& line : join.Lines()) {
        for (std::size_t i = 1; i < line.size(); i++) {
            if (line[i - 1] != line[i]) parts.push_back({line[i - 1], line[i]});
        }
    }
    return parts;
}

int sideOf(DrawingPoint point, const Part& part) {
    DrawingPoint along = part.to - part.from, away = point - part.from;
    std::int64_t product = std::int64_t(along.x) * away.y - std::int64_t(along.y) * away.x;
    return (product > 0) - (product < 0);
}

bool cross(const Part& one, const Part& other) {
    return sideOf(one.from, other) * sideOf(one.to, other) < 0 &&
           sideOf(other.from, one) * sideOf(other.to, one) < 0;
}

// A line that only touches the edge can be seen.
bool runsBehind(const Part& part, const DrawingBox& table) {
    DrawingBox inside = table.GrownBy(-1);
    if (!inside.Meets(DrawingBox::Between(part.from, part.to))) return false;
    if (inside.Contains(part.from) || inside.Contains(part.to)) return true;
    DrawingPoint upperLeft{inside.left, inside.top}, lowerRight{inside.right, inside.bottom};
    std::set<int> sides;
    for (DrawingPoint corner :
         {upperLeft, lowerRight, {inside.right, inside.top}, {inside.left, inside.bottom}})
        sides.insert(sideOf(corner, part));
    return sides.contains(1) && sides.contains(-1);
}

bool lieOnEachOther(const Part& one, const Part& other) {
    auto isVertical = [](const Part& part) { return part.from.x == part.to.x; };
    if (!isVertical(one) || !isVertical(other) || one.from.x != other.from.x) return false;
    auto [top, bottom] = std::minmax(one.from.y, one.to.y);
    auto [otherTop, otherBottom] = std::minmax(other.from.y, other.to.y);
    return std::max(top, otherTop) < std::min(bottom, otherBottom);
}

bool shareAColumn(const JoinShape& one, const JoinShape& other) {
    for (const JoinShape::End& end : one.ends) {
        for (const JoinShape::End& otherEnd : other.ends) {
            if (end.table == otherEnd.table &&
                std::ranges::find_first_of(end.columns, otherEnd.columns) != end.columns.end())
                return true;
        }
    }
    return false;
}

template <class Test>
bool anyOf(const std::vector<Part>& parts, const std::vector<Part>& others, Test test) {
    return std::ranges::any_of(parts, [&](const Part& part) {
        return std::ranges::any_of(others, [&](const Part& other) { return test(part, other); });
    });
}

}  // namespace

LineFaults faultsOf(const StructureDrawing& drawing) {
    const std::vector<JoinShape>& joins = drawing.Joins();
    std::vector<std::vector<Part>> parts;
    for (const JoinShape& join : joins) parts.push_back(partsOf(join));

    LineFaults faults;
    std::set<std::size_t> onOthers;
    for (std::size_t i = 0; i < joins.size(); i++) {
        faults.behindTables += std::ranges::any_of(drawing.Tables(), [&](const TableShape& table) {
            if (!table.Box().Meets(joins[i].Box())) return false;
            return std::ranges::any_of(
                parts[i], [box = table.Box()](const Part& part) { return runsBehind(part, box); });
        });
        for (std::size_t other = 0; other < i; other++) {
            if (!joins[i].Box().Meets(joins[other].Box())) continue;
            faults.crossings += anyOf(parts[i], parts[other], cross);
            if (!shareAColumn(joins[i], joins[other]) && anyOf(parts[i], parts[other], lieOnEachOther))
                onOthers.insert({i, other});
        }
    }
    faults.onOthers = int(onOthers.size());
    return faults;
}
