/*
 * Searches a way at right angles for each join that no user has led, by trying places near the
 * wished one and taking the cheapest. The Router keeps a map of tables and of the lines led so
 * far, and a way costs more for what it meets there. Short joins are led first, then all are led
 * again for some rounds, as the early ones didn't know the later lines. The map must match the
 * ways in `joins`, so a join's parts are removed before it is led anew and put back afterwards.
 * The work is counted, which bounds the search in large drawings.
 */
#include "designeragent/structure/join_routes.h"

#include <cstdint>
#include <limits>

#include "designeragent/structure/routed_join.h"

namespace {

using Way = JoinShape::Way;
using Kind = LineMap::Kind;

// How bad something on a way is, against half a grid unit farther aside.
enum Cost {
    step = 1,
    offTheGrid = 2,
    withAnotherColumn = 15,  // that ends at the same place, as the table hides it
    crossing = 20,
    anotherBend = 30,
    inLineWithAnother = 60,
    touching = 300,
    onAnotherLine = 1000,
    behindTable = 10000,
};

class Router {
public:
    // The joins have to be complete before the first is put on the map, as costs look up the
    // owners of lines by index. Joins that a user has led are on the map from the start but not in
    // `order`, so others avoid them and they keep their way.
    Router(const std::vector<JoinShape>& shapes, const std::vector<TableShape>& tables, int gridUnit)
        : unit(gridUnit), halfUnit(gridUnit / 2), map(ReachOf(tables), gridUnit) {
        for (std::size_t i = 0; i < tables.size(); i++)
            map.Add({Kind::table, i, tables[i].Box().GrownBy(halfUnit - 1)});
        for (const JoinShape& shape : shapes) joins.emplace_back(shape, tables, unit);
        for (std::size_t i = 0; i < shapes.size(); i++) {
            if (shapes[i].isLed)
                Put(i);
            else
                order.push_back(i);
        }
        std::ranges::stable_sort(order, {}, [&](std::size_t join) { return joins[join].Length(); });
    }

    void Run() {
        constexpr double mostWork = 2e7;
        for (std::size_t i = 0; i < order.size(); i++) {
            // The allowance grows with each join. Of four joins, the first may use 5 million and
            // the second as much as is left of 10 million, so what one saves is there for the
            // next.
            allowedWork = mostWork * double(i + 1) / double(order.size());
            Lead(order[i]);
        }
        // The first ones didn't know of the others yet.
        constexpr int rounds = 4;
        bool hasChanged = true;
        for (int round = 0; round < rounds && hasChanged; round++) {
            hasChanged = false;
            for (std::size_t i = 0; i < order.size() && work < allowedWork; i++)
                hasChanged = LeadAnew(order[i]) || hasChanged;
        }
    }

    const Way& WayOf(std::size_t join) const { return joins[join].way; }

private:
    static DrawingBox ReachOf(const std::vector<TableShape>& tables) {
        // Begins at the origin, so the reach contains it even if all tables lie farther off.
        DrawingBox reach;
        for (const TableShape& table : tables) reach = reach.With(table.Box());
        return reach;
    }

    void Put(std::size_t join) {
        joins[join].ForEachPart(joins[join].way, [&](Kind kind, const DrawingBox& box) {
            map.Add({kind, join, box});
        });
    }

    bool LeadAnew(std::size_t join) {
        // The parts are removed by the same way by which they were put there, and before the
        // search, so that the join doesn't avoid its own old line.
        Way before = joins[join].way;
        joins[join].ForEachPart(before, [&](Kind kind, const DrawingBox& box) {
            map.Remove({kind, join, box});
        });
        Lead(join);
        return joins[join].way != before;
    }

    // ---- What is wrong with a way

    int CostOf(const RoutedJoin& join, const Way& way, int limit) const {
        int cost = 0;
        join.ForEachPart(way, [&](Kind kind, const DrawingBox& box) {
            // The visit of the parts goes on to the end, but none is looked at any more once the
            // limit is passed.
            if (cost <= limit) cost += CostOf(join, kind, box, limit - cost);
        });
        return cost;
    }

    // Once it is more than `limit`, what it is doesn't matter.
    int CostOf(const RoutedJoin& join, Kind kind, const DrawingBox& part, int limit) const {
        constexpr int start = 10;
        work += start + (part.right - part.left + part.bottom - part.top) / unit;
        int cost = 0;
        DrawingBox reach = part;
        // Looks one grid unit beyond both ends, to find upright lines that would nearly continue
        // this one. Tables are therefore compared with the part itself below, not with this larger
        // reach.
        if (kind == Kind::vertical) reach.top -= unit, reach.bottom += unit;
        map.ForEachAt(reach, [&](const LineMap::Item& item, const DrawingBox& common) {
            if (item.kind != Kind::table)
                cost += CostBeside(join, {kind, 0, part}, item, common);
            else if (item.box.Meets(part) && !LeavesTable(join, item.owner, part))
                cost += behindTable;
            return cost <= limit;
        });
        return cost;
    }

    // A line touches the table where it begins.
    static bool LeavesTable(const RoutedJoin& join, std::size_t table, const DrawingBox& part) {
        return std::ranges::any_of(join.ends, [&](const RoutedJoin::End& end) {
            return end.table == table && (end.leavesLeft ? part.right == end.edge : part.left == end.edge);
        });
    }

    // Joins that meet at a table may share lines for free, except for two upright parts of joins
    // without a common column. For others, lines of the same direction cost 1000 if they meet and
    // 60 if one just follows the other.
    int CostBeside(const RoutedJoin& join, const LineMap::Item& part, const LineMap::Item& other,
                   const DrawingBox& common) const {
        const RoutedJoin& otherJoin = joins[other.owner];
        bool areUpright = part.kind == Kind::vertical && other.kind == Kind::vertical;
        if (join.MeetsAtATable(otherJoin))
            return areUpright && !join.SharesAColumn(otherJoin) ? withAnotherColumn : 0;
        bool doMeet = other.box.Meets(part.box);
        if (part.kind == other.kind) return doMeet ? onAnotherLine : inLineWithAnother;
        if (!doMeet) return 0;
        const DrawingBox& upright = part.kind == Kind::vertical ? part.box : other.box;
        const DrawingBox& level = part.kind == Kind::vertical ? other.box : part.box;
        // A crossing lies inside both lines. An upright line at x 24 from y 0 to 60 is crossed by
        // a level one at y 36 from x 0 to 48, which costs 20; if the level one ends at x 24, it
        // touches and costs 300.
        bool isCrossed = upright.top < common.top && common.top < upright.bottom &&
                         level.left < common.left && common.left < level.right;
        return isCrossed ? crossing : touching;
    }

    // ---- The search for the best way

    struct Choice {
        Way way;
        int cost = std::numeric_limits<int>::max();
    };

    // The search doesn't stop before some way has been found, even if the work is used up.
    bool IsExhausted(const Choice& best) const {
        return work > allowedWork && best.cost < std::numeric_limits<int>::max();
    }

    // `effort` is what the way costs by its place alone. As a tie doesn't replace the best way,
    // the one found first wins, which is the nearer one in a search from the wish outwards.
    void Consider(const RoutedJoin& join, const Way& way, int effort, Choice& best) const {
        if (effort >= best.cost || IsExhausted(best)) return;
        int cost = effort + CostOf(join, way, best.cost - effort);
        if (cost < best.cost) best = {way, cost};
    }

    // Places beside `wish`, the nearest first.
    template <class Visit>
    void ForEachBeside(int wish, int steps, Visit visit) const {
        // With a unit of 12 and a wish of 24, this visits 24 at no cost, 30 and 18 at 3 each, as
        // they are off the grid, then 36 and 12 at 2 each.
        for (int i = 0; i <= steps; i++) {
            for (int place : {wish + i * halfUnit, wish - i * halfUnit}) {
                visit(place, i * step + (place % unit == 0 ? 0 : offTheGrid));
                if (i == 0) break;
            }
        }
    }

    // A join with both ends at one side tries a single upright part beside the tables, one that
    // runs between them tries it there. Two upright parts are tried if that costs 300 or more, or
    // if neither case applies, as the cost is then still the highest number. If nothing is found,
    // the join keeps its way.
    void Lead(std::size_t place) {
        RoutedJoin& join = joins[place];
        Choice best{join.way};
        if (join.IsAtOneSide()) UseVerticalBeside(join, best);
        if (join.RunsBetween()) UseVerticalBetween(join, best);
        if (!join.IsAtOneSide() && best.cost >= touching) UseTwoVerticals(join, best);
        join.way = best.way;
        Put(place);
    }

    void UseVertical(const RoutedJoin& join, int x, int effort, Choice& best) const {
        Consider(join, {{x, x}, (join.Top() + join.Bottom()) / 2}, effort, best);
    }

    void UseVerticalBeside(const RoutedJoin& join, Choice& best) const {
        bool isLeft = join.ends[0].leavesLeft;
        auto [left, right] = std::minmax({join.ends[0].anchor, join.ends[1].anchor});
        // The outermost anchor. Places on its inner side are passed over, as the line would have
        // to turn back towards a table.
        int first = isLeft ? left : right;
        ForEachBeside(first, farthestVertical, [&](int x, int effort) {
            bool isBeside = isLeft ? x < first && x > 0 : x > first;
            if (isBeside || x == first) UseVertical(join, x, effort, best);
        });
    }

    void UseVerticalBetween(const RoutedJoin& join, Choice& best) const {
        int left = std::min(join.ends[0].anchor, join.ends[1].anchor);
        int right = std::max(join.ends[0].anchor, join.ends[1].anchor);
        auto use = [&](int x, int effort) {
            if (left <= x && x <= right) UseVertical(join, x, effort, best);
        };
        ForEachBeside(snapped((left + right) / 2, unit), farthestVertical, use);
        // The search from the middle has then reached both ends. With a unit of 12 and anchors at
        // 0 and 1000, it covers 108 to 876, so places up to 96 from each anchor are tried as well.
        if (right - left <= farthestVertical * halfUnit) return;
        for (int end : {left, right}) ForEachBeside(end, farthestVertical / 4, use);
    }

    // With a level part that runs through a gap between other tables, or around them.
    void UseTwoVerticals(const RoutedJoin& join, Choice& best) const {
        constexpr int farthest = 100;
        int first = join.ends[0].anchor, second = join.ends[1].anchor;
        ForEachBeside(snapped((join.Top() + join.Bottom()) / 2, unit), farthest, [&](int y, int effort) {
            if (y <= 0 || IsExhausted(best)) return;
            effort += anotherBend;
            int limit = best.cost - effort;
            DrawingBox middle = DrawingBox::Between({first, y}, {second, y});
            // Tests the level part between the anchors first, which spares the search for both
            // elbows if this height can't be better than the best way.
            if (CostOf(join, Kind::horizontal, middle, limit) >= limit) return;
            Way way{{ElbowTowards(join, 0, y), ElbowTowards(join, 1, y)}, y};
            // Elbows that coincide or lie in the opposite order to the anchors are passed over;
            // JoinShape::Relayout would draw such opposite ones together.
            bool keepsOrder = (way.elbows[0] < way.elbows[1]) == (first < second);
            if (keepsOrder && way.elbows[0] != way.elbows[1]) Consider(join, way, effort, best);
        });
    }

    // The best place for the upright part between the rows of an end and a height.
    int ElbowTowards(const RoutedJoin& join, std::size_t number, int y) const {
        constexpr int farthest = 12;
        const RoutedJoin::End& end = join.ends[number];
        int best = end.anchor, leastCost = std::numeric_limits<int>::max();
        // Goes away from the table in steps of half a grid unit. It ends when the distance alone
        // costs as much as the best place, since no farther one can be cheaper.
        for (int i = 0; i <= farthest && i * step < leastCost; i++) {
            int x = end.anchor + (end.leavesLeft ? -i : i) * halfUnit;
            int cost = i * step + CostOf(join, Kind::vertical, join.UprightPart(number, x, y), leastCost);
            for (int row : end.rows) {
                DrawingBox part = DrawingBox::Between({end.edge, row}, {x, row});
                if (cost < leastCost) cost += CostOf(join, Kind::horizontal, part, leastCost - cost);
            }
            if (cost < leastCost) best = x;
            leastCost = std::min(leastCost, cost);
        }
        return best;
    }

    static constexpr int farthestVertical = 64;  // half grid units from where it is wished

    int unit, halfUnit;
    LineMap map;
    std::vector<RoutedJoin> joins;
    std::vector<std::size_t> order;  // of those that are led here: short ones first

    // How much was looked at, and how much may be, so that large drawings don't take long. What short lines
    // leave is for the long ones.
    mutable double work = 0;
    double allowedWork = 0;
};

}  // namespace

void routeJoins(std::vector<JoinShape>& joins, const std::vector<TableShape>& tables,
                const DesignerSettings& settings) {
    Router router(joins, tables, int(settings.gridUnit));
    router.Run();
    for (std::size_t i = 0; i < joins.size(); i++) {
        // Ways are found by the index of their join, so the order of `joins` must be the same as
        // when the router was made.
        if (!joins[i].isLed) joins[i].Take(router.WayOf(i), tables, settings);
    }
}
