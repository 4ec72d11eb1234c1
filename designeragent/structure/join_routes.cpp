#include "designeragent/structure/join_routes.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "designeragent/structure/line_map.h"

namespace {

using Way = JoinShape::Way;

// What makes a way worse than another, against a step of half a grid unit aside.
enum Cost {
    step = 1,
    offTheGrid = 2,
    crossing = 20,
    withAnotherColumn = 15,
    anotherBend = 30,
    inLineWithAnother = 60,
    touching = 300,
    onAnotherLine = 1000,
    behindTable = 10000
};

struct RoutedEnd {
    std::size_t table;
    bool leavesLeft;
    int edge, anchor;  // x of the table's edge, and of the first place for a vertical part
    std::vector<int> columns, rows;
    int highest, lowest;  // of the rows
};

struct RoutedJoin {
    std::array<RoutedEnd, 2> ends;
    Way way;

    // Whether both have an end at the same place.
    bool MeetsAtATable(const RoutedJoin& other) const {
        return HaveEndsWith(other, [](const RoutedEnd& end, const RoutedEnd& otherEnd) {
            return std::ranges::find_first_of(end.rows, otherEnd.rows) != end.rows.end();
        });
    }
    // Columns that a table doesn't show have their joins at the same place too.
    bool SharesAColumn(const RoutedJoin& other) const {
        return HaveEndsWith(other, [](const RoutedEnd& end, const RoutedEnd& otherEnd) {
            return std::ranges::find_first_of(end.columns, otherEnd.columns) != end.columns.end();
        });
    }
    template <class Test>
    bool HaveEndsWith(const RoutedJoin& other, Test test) const {
        return std::ranges::any_of(ends, [&](const RoutedEnd& end) {
            return std::ranges::any_of(other.ends, [&](const RoutedEnd& otherEnd) {
                return end.table == otherEnd.table && test(end, otherEnd);
            });
        });
    }
    int Length() const { return Bottom() - Top() + std::abs(ends[0].anchor - ends[1].anchor); }
    int Top() const { return std::min(ends[0].highest, ends[1].highest); }
    int Bottom() const { return std::max(ends[0].lowest, ends[1].lowest); }
    bool RunsBetween() const {
        return ends[0].leavesLeft != ends[1].leavesLeft &&
               ends[1].leavesLeft == (ends[0].anchor < ends[1].anchor);
    }
};

class Router {
public:
    Router(const std::vector<JoinShape>& shapes, const std::vector<TableShape>& tables, int gridUnit)
        : unit(gridUnit), halfUnit(std::max(1, gridUnit / 2)), map(ReachOf(tables), gridUnit) {
        for (std::size_t i = 0; i < tables.size(); i++)
            map.Add({LineMap::Kind::table, i, tables[i].Box().GrownBy(halfUnit - 1)});
        for (const JoinShape& shape : shapes) joins.push_back(RoutedJoinOf(shape, tables));
        for (std::size_t i = 0; i < shapes.size(); i++) {
            if (shapes[i].isLed)
                Put(i);
            else
                order.push_back(i);
        }
        std::ranges::stable_sort(order, {}, [&](std::size_t join) { return joins[join].Length(); });
    }

    void Run() {
        constexpr double mostSpent = 2e7;
        for (std::size_t i = 0; i < order.size(); i++) {
            allowed = std::int64_t(mostSpent * double(i + 1) / double(order.size()));
            Lead(order[i]);
        }
        // The first ones didn't know of the others yet.
        constexpr int rounds = 4;
        bool hasChanged = true;
        for (int round = 0; round < rounds && hasChanged; round++) {
            hasChanged = false;
            for (std::size_t i = 0; i < order.size() && spent < allowed; i++)
                hasChanged = LeadAnew(order[i]) || hasChanged;
        }
    }

    const Way& WayOf(std::size_t join) const { return joins[join].way; }

private:
    static DrawingBox ReachOf(const std::vector<TableShape>& tables) {
        DrawingBox reach;
        for (const TableShape& table : tables) reach = reach.With(table.Box());
        return reach;
    }

    RoutedJoin RoutedJoinOf(const JoinShape& shape, const std::vector<TableShape>& tables) const {
        RoutedJoin join;
        for (std::size_t end : {0, 1}) {
            const JoinShape::End& drawn = shape.ends[end];
            RoutedEnd& routed = join.ends[end];
            routed.table = drawn.table;
            routed.leavesLeft = drawn.leavesLeft;
            routed.columns = drawn.columns;
            for (int column : drawn.columns) routed.rows.push_back(tables[drawn.table].RowCentreY(column));
            routed.highest = std::ranges::min(routed.rows);
            routed.lowest = std::ranges::max(routed.rows);
            routed.edge = shape.EdgePoint(end, 0, tables).x;
            routed.anchor = routed.edge + (drawn.leavesLeft ? -unit : unit);
        }
        join.way = {{shape.ends[0].elbow, shape.ends[1].elbow}, shape.handle.y};
        return join;
    }

    // Calls `visit(kind, box, table)`, where a line leaves the table.
    template <class Visit>
    static void ForEachPart(const RoutedJoin& join, const Way& way, Visit visit) {
        constexpr std::size_t none = std::numeric_limits<std::size_t>::max();
        bool isShared = way.elbows[0] == way.elbows[1];
        for (std::size_t end : {0, 1}) {
            const RoutedEnd& from = join.ends[end];
            int elbow = way.elbows[end];
            for (int y : from.rows)
                visit(LineMap::Kind::horizontal, DrawingBox::Between({from.edge, y}, {elbow, y}), from.table);
            if (!isShared) {
                visit(LineMap::Kind::vertical,
                      DrawingBox{elbow, std::min(from.highest, way.middle), elbow,
                                 std::max(from.lowest, way.middle)},
                      none);
            }
        }
        if (!isShared) {
            visit(LineMap::Kind::horizontal,
                  DrawingBox::Between({way.elbows[0], way.middle}, {way.elbows[1], way.middle}), none);
        } else if (join.Top() != join.Bottom()) {
            visit(LineMap::Kind::vertical,
                  DrawingBox{way.elbows[0], join.Top(), way.elbows[0], join.Bottom()}, none);
        }
    }

    bool LeadAnew(std::size_t join) {
        Way before = joins[join].way;
        ForEachPart(joins[join], before, [&](LineMap::Kind kind, const DrawingBox& box, std::size_t) {
            map.Remove({kind, join, box});
        });
        Lead(join);
        return joins[join].way != before;
    }

    void Put(std::size_t join) {
        ForEachPart(joins[join], joins[join].way,
                    [&](LineMap::Kind kind, const DrawingBox& box, std::size_t) {
                        map.Add({kind, join, box});
                    });
    }

    int CostBeside(const RoutedJoin& join, const LineMap::Item& part, const LineMap::Item& other,
                   const DrawingBox& common) const {
        const RoutedJoin& otherJoin = joins[other.owner];
        if (join.MeetsAtATable(otherJoin)) {
            bool isTogether = part.kind == other.kind && part.kind == LineMap::Kind::vertical;
            return isTogether && !join.SharesAColumn(otherJoin) ? withAnotherColumn : 0;
        }
        if (part.kind == other.kind) return other.box.Meets(part.box) ? onAnotherLine : inLineWithAnother;
        if (!other.box.Meets(part.box)) return 0;
        const DrawingBox& upright = part.kind == LineMap::Kind::vertical ? part.box : other.box;
        const DrawingBox& level = part.kind == LineMap::Kind::vertical ? other.box : part.box;
        bool isCrossed = upright.top < common.top && common.top < upright.bottom &&
                         level.left < common.left && common.left < level.right;
        return isCrossed ? crossing : touching;
    }

    // Once it is more than `limit`, what it is doesn't matter.
    int CostOf(const RoutedJoin& join, LineMap::Kind kind, const DrawingBox& box, std::size_t ownTable,
               int limit) const {
        constexpr int start = 10;
        spent += start + (box.right - box.left + box.bottom - box.top) / unit;
        int cost = 0;
        DrawingBox reach = box;
        if (kind == LineMap::Kind::vertical) reach.top -= unit, reach.bottom += unit;
        map.ForEachAt(reach, [&](const LineMap::Item& item, const DrawingBox& common) {
            if (item.kind == LineMap::Kind::table) {
                if (item.owner != ownTable && item.box.Meets(box)) cost += behindTable;
            } else {
                cost += CostBeside(join, {kind, 0, box}, item, common);
            }
            return cost <= limit;
        });
        return cost;
    }

    int CostOf(const RoutedJoin& join, const Way& way, int limit) const {
        int cost = 0;
        ForEachPart(join, way, [&](LineMap::Kind kind, const DrawingBox& box, std::size_t ownTable) {
            if (cost <= limit) cost += CostOf(join, kind, box, ownTable, limit - cost);
        });
        return cost;
    }

    struct Choice {
        Way way;
        int cost = std::numeric_limits<int>::max();
    };

    bool IsExhausted(const Choice& best) const {
        return spent > allowed && best.cost < std::numeric_limits<int>::max();
    }

    void Consider(const RoutedJoin& join, const Way& way, int effort, Choice& best) const {
        if (effort >= best.cost || IsExhausted(best)) return;
        int cost = effort + CostOf(join, way, best.cost - effort);
        if (cost < best.cost) best = {way, cost};
    }

    // Places beside `wish`, the nearest first.
    template <class Visit>
    void ForEachBeside(int wish, int from, int to, int steps, Visit visit) const {
        for (int i = 0; i <= steps; i++) {
            for (int place : {wish + i * halfUnit, wish - i * halfUnit}) {
                if (place >= from && place <= to)
                    visit(place, i * step + (place % unit == 0 ? 0 : offTheGrid));
                if (i == 0) break;
            }
        }
    }

    void Lead(std::size_t place) {
        RoutedJoin& join = joins[place];
        Choice best;
        best.cost = std::numeric_limits<int>::max();
        bool isSameSide = join.ends[0].leavesLeft == join.ends[1].leavesLeft;
        if (isSameSide || join.RunsBetween()) UseOneVertical(join, best);
        if (!isSameSide && best.cost >= touching) UseTwoVerticals(join, best);
        join.way = best.way;
        Put(place);
    }

    void UseOneVertical(const RoutedJoin& join, Choice& best) const {
        constexpr int farthest = 64;
        auto [left, right] = std::minmax(join.ends[0].anchor, join.ends[1].anchor);
        bool isBetween = join.RunsBetween();
        int wish = isBetween ? snapped((left + right) / 2, unit) : join.ends[0].leavesLeft ? left : right;
        int from = isBetween || !join.ends[0].leavesLeft ? (isBetween ? left : right)
                                                         : std::numeric_limits<int>::min();
        int to = isBetween || join.ends[0].leavesLeft ? (isBetween ? right : left)
                                                      : std::numeric_limits<int>::max();
        auto consider = [&](int x, int effort) {
            Consider(join, {{x, x}, (join.Top() + join.Bottom()) / 2}, effort, best);
        };
        ForEachBeside(wish, from, to, farthest, consider);
        if (right - left <= farthest * halfUnit || !isBetween) return;
        ForEachBeside(left, from, to, farthest / 4, consider);
        ForEachBeside(right, from, to, farthest / 4, consider);
    }

    void UseTwoVerticals(const RoutedJoin& join, Choice& best) const {
        constexpr int farthest = 100;
        const std::array<RoutedEnd, 2>& ends = join.ends;
        int wish = snapped((join.Top() + join.Bottom()) / 2, unit);
        ForEachBeside(wish, 1, std::numeric_limits<int>::max(), farthest, [&](int y, int effort) {
            if (IsExhausted(best)) return;
            effort += anotherBend;
            DrawingBox middle = DrawingBox::Between({ends[0].anchor, y}, {ends[1].anchor, y});
            int limit = best.cost - effort;
            if (CostOf(join, LineMap::Kind::horizontal, middle, ends[0].table, limit) >= limit) return;
            Way way{{0, 0}, y};
            for (std::size_t end : {0, 1}) way.elbows[end] = ElbowTowards(join, end, y);
            if (join.RunsBetween() && (way.elbows[0] < way.elbows[1]) != (ends[0].anchor < ends[1].anchor))
                return;
            if (way.elbows[0] != way.elbows[1]) Consider(join, way, effort, best);
        });
    }

    // The best place for the vertical part between the rows of an end and a height.
    int ElbowTowards(const RoutedJoin& join, std::size_t end, int y) const {
        constexpr int farthest = 12;
        const RoutedEnd& from = join.ends[end];
        int best = from.anchor, leastCost = std::numeric_limits<int>::max();
        for (int i = 0; i <= farthest && i * step < leastCost; i++) {
            int x = from.anchor + (from.leavesLeft ? -i : i) * halfUnit;
            int cost = i * step;
            auto add = [&](LineMap::Kind kind, const DrawingBox& box) {
                if (cost < leastCost) cost += CostOf(join, kind, box, from.table, leastCost - cost);
            };
            add(LineMap::Kind::vertical, {x, std::min(from.highest, y), x, std::max(from.lowest, y)});
            for (int row : from.rows)
                add(LineMap::Kind::horizontal, DrawingBox::Between({from.edge, row}, {x, row}));
            if (cost < leastCost) best = x;
            leastCost = std::min(leastCost, cost);
        }
        return best;
    }

    int unit, halfUnit;
    // How much was looked at, in grid units, and how much may be, so that large drawings don't take long.
    // What short lines leave is for the long ones.
    mutable std::int64_t spent = 0;
    std::int64_t allowed = 0;
    LineMap map;
    std::vector<RoutedJoin> joins;
    std::vector<std::size_t> order;  // of those that are led here: short ones first
};

}  // namespace

void routeJoins(std::vector<JoinShape>& joins, const std::vector<TableShape>& tables,
                const DesignerSettings& settings) {
    if (joins.empty()) return;
    Router router(joins, tables, int(settings.gridUnit));
    router.Run();
    for (std::size_t i = 0; i < joins.size(); i++) {
        if (!joins[i].isLed) joins[i].Take(router.WayOf(i), tables, settings);
    }
}
