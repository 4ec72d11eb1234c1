/*
 * Arranges the tables of whole universes and judges the drawing by what a reader would notice:
 * overlapping tables, crossing joins, joins behind tables and the shape of the sheet.
 * ArrangedDrawing couples a document with a drawing of it. Places are written to the universe by a
 * command and reach the drawing with Reload, so each change of the document or the settings is
 * followed by a Reload before anything is measured. Most tests set upper limits, which a better
 * arrangement still meets.
 */
#include <gtest/gtest.h>

#include "benchmarks/large_universe.h"
#include "benchmarks/line_faults.h"
#include "designeragent/document/universe_document.h"
#include "designeragent/structure/drawing_changes.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

// A universe whose tables were arranged, with each character 6 wide.
class ArrangedDrawing {
public:
    explicit ArrangedDrawing(const std::string& path) : document(path) { Arrange(); }
    // The drawing is built while the document is still empty, so it has to be reloaded after the
    // fill; Arrange works from the tables that the drawing knows.
    explicit ArrangedDrawing(const std::function<void(Universe&)>& fill) {
        document.Run("Fill", [&](Universe& universe) {
            fill(universe);
            return true;
        });
        drawing.Reload();
        Arrange();
    }

    void Arrange() {
        document.Run("Arrange Tables", [&](Universe& universe) {
            arrangeAnew(drawing, universe);
            return true;
        });
        // The new places stand in the universe so far; without this the boxes would still be the
        // old ones.
        drawing.Reload();
    }
    // Keeps the tables where they are and changes how their joins are drawn, so one arrangement
    // can be judged in several styles. The style stays set for later calls.
    LineFaults FaultsWith(JoinLineStyle style) {
        settings.joinLineStyle = std::uint32_t(style);
        drawing.Reload();
        return faultsOf(drawing);
    }
    DrawingBox BoxOf(const char* table) {
        return drawing.FindTable(document.Universe().FindTable(table)->Id())->Box();
    }
    bool HasOverlaps() const {
        const std::vector<TableShape>& tables = drawing.Tables();
        for (std::size_t i = 0; i < tables.size(); i++) {
            // Stopping below i compares each pair once and no table with itself.
            for (std::size_t other = 0; other < i; other++) {
                if (tables[i].Box().Meets(tables[other].Box())) return true;
            }
        }
        return false;
    }
    // Pairs of joins that run beside the column of all their tables, at the same height and side.
    int MergedJoins() const {
        std::vector<DrawingBox> besideColumns;
        for (const JoinShape& join : drawing.Joins()) {
            const std::vector<TableShape>& tables = drawing.Tables();
            // Tables with the same x stand in one column, so a join between them has to run along
            // its side.
            if (tables[join.ends[0].table].x == tables[join.ends[1].table].x)
                besideColumns.push_back(join.Box());
        }
        int count = 0;
        for (std::size_t i = 0; i < besideColumns.size(); i++) {
            // Counts pairs, not joins: three joins that all meet give 3.
            for (std::size_t other = 0; other < i; other++)
                count += besideColumns[i].Meets(besideColumns[other]);
        }
        return count;
    }

    UniverseDocument document;
    DesignerSettings settings;
    // A fixed width per character makes the places independent of installed fonts: "customer" is 8
    // * 6 = 48 wide.
    StructureDrawing drawing{document.Universe(), settings,
                             [](std::string_view text) { return int(text.size()) * 6; }};
};

// One fact table with a column for each dimension, d0 joined to dimension0.id and so on; the
// tables are added before the joins that name them.
void addStar(Universe& universe, int dimensionCount) {
    TableValues fact{.name = "fact"};
    for (int i = 0; i < dimensionCount; i++) fact.columns.push_back({.name = "d" + std::to_string(i)});
    universe.Tables().Add(fact);
    for (int i = 0; i < dimensionCount; i++) {
        std::string number = std::to_string(i);
        universe.Tables().Add({.name = "dimension" + number, .columns = {{.name = "id"}, {.name = "name"}}});
        universe.Joins().Add(makeJoin(universe, "fact.d" + number + "=dimension" + number + ".id"));
    }
}

// Each fact has all dimensions, whose tables differ in width.
void addConstellation(Universe& universe, int factCount, int dimensionCount) {
    // The number of underscores is dimension * 5 % 12, so 0, 1, 2, 3 get 0, 5, 10, 3 of them. As 5
    // and 12 have no common factor, the first twelve dimensions all differ in padding.
    auto nameOf = [](int dimension) {
        return "dimension" + std::string(std::size_t(dimension * 5 % 12), '_') + std::to_string(dimension);
    };
    for (int i = 0; i < dimensionCount; i++)
        universe.Tables().Add({.name = nameOf(i), .columns = {{.name = "id"}, {.name = "name"}}});
    for (int fact = 0; fact < factCount; fact++) {
        TableValues table{.name = "fact" + std::to_string(fact)};
        for (int i = 0; i < dimensionCount; i++) table.columns.push_back({.name = "d" + std::to_string(i)});
        universe.Tables().Add(table);
        // Each fact is joined to every dimension, so 4 facts with 18 dimensions have 72 joins.
        for (int i = 0; i < dimensionCount; i++)
            universe.Joins().Add(
                makeJoin(universe, table.name + ".d" + std::to_string(i) + "=" + nameOf(i) + ".id"));
    }
}

}  // namespace

TEST(Arranging, LeavesEachJoinToBeFollowed) {
    struct Case {
        const char* universe;
        int crossings, behindTables;  // with direct lines
    };
    // The numbers are limits for direct lines, not exact counts; right-angled joins have to do
    // without these faults in both drawings.
    for (const Case& expected : {Case{"erp", 60, 2}, Case{"stars", 0, 0}}) {
        SCOPED_TRACE(expected.universe);
        ArrangedDrawing arranged("benchmarks/drawings/" + std::string(expected.universe) + ".universe");
        EXPECT_FALSE(arranged.HasOverlaps());
        LineFaults direct = arranged.FaultsWith(JoinLineStyle::direct);
        EXPECT_LE(direct.crossings, expected.crossings);
        EXPECT_LE(direct.behindTables, expected.behindTables);
        LineFaults rightAngled = arranged.FaultsWith(JoinLineStyle::orthogonal);
        EXPECT_EQ(rightAngled.behindTables, 0);
        EXPECT_EQ(rightAngled.onOthers, 0);
    }
}

TEST(Arranging, KeepsFactsApartFromTheirDimensions) {
    for (auto [factCount, dimensionCount] : {std::pair{3, 10}, {4, 18}, {6, 14}}) {
        SCOPED_TRACE(std::to_string(factCount) + " facts, " + std::to_string(dimensionCount) + " dimensions");
        ArrangedDrawing arranged(
            [&](Universe& universe) { addConstellation(universe, factCount, dimensionCount); });
        // The limit stays at 3 pairs although the joins grow from 30 to 84: a fact in the column
        // of its dimensions would exceed it quickly.
        EXPECT_LE(arranged.MergedJoins(), 3);
    }
}

TEST(Arranging, KnowsJoinsWhoseColumnIsGone) {
    ArrangedDrawing arranged("benchmarks/drawings/erp.universe");
    arranged.document.Run("Remove Columns", [](Universe& universe) {
        // Replaces all columns of four tables, so joins that named one of them lose the row they
        // led to but remain in the universe.
        for (const char* name : {"country", "job", "tax", "unit"})
            universe.Tables().Modify(universe.FindTable(name)->Id(),
                                     [](TableValues& values) { values.columns = {{.name = "other"}}; });
        return true;
    });
    // Arrange works from the drawing, which has to learn of the missing columns first. The limit
    // below is the one for the unchanged universe.
    arranged.drawing.Reload();
    arranged.Arrange();
    EXPECT_LE(arranged.FaultsWith(JoinLineStyle::direct).crossings, 60);
}

TEST(Arranging, KeepsTheColumnsOfASmallUniverse) {
    ArrangedDrawing shop("examples/shop/Shop.universe");
    std::map<std::string, std::pair<int, int>> places;
    // Places are compared in cells of 12, rounded down, so x from 144 to 155 counts as column 12
    // and smaller shifts go unnoticed.
    for (const TableShape& table : shop.drawing.Tables()) places[table.name] = {table.x / 12, table.y / 12};
    // The ten tables stand in eight columns that follow the joins from region to supplier_country;
    // order_line and employee share one, as do product and manager.
    EXPECT_EQ(places, (std::map<std::string, std::pair<int, int>>{{"region", {1, 7}},
                                                                  {"country", {12, 6}},
                                                                  {"customer", {24, 5}},
                                                                  {"orders", {37, 5}},
                                                                  {"order_line", {49, 1}},
                                                                  {"employee", {49, 10}},
                                                                  {"product", {60, 1}},
                                                                  {"manager", {60, 10}},
                                                                  {"supplier", {72, 6}},
                                                                  {"supplier_country", {84, 6}}}));
}

TEST(Arranging, MakesNoStripOfAChain) {
    ArrangedDrawing arranged([](Universe& universe) {
        constexpr int count = 13;
        for (int i = 0; i < count; i++)
            universe.Tables().Add({.name = "table_" + std::to_string(i),
                                   .columns = {{.name = "id"}, {.name = "next_id"}, {.name = "remark"}}});
        // The last table has no successor, so 13 tables get 12 joins.
        for (int i = 0; i + 1 < count; i++)
            universe.Joins().Add(makeJoin(
                universe, "table_" + std::to_string(i) + ".next_id=table_" + std::to_string(i + 1) + ".id"));
    });
    DrawingBox bounds = arranged.drawing.Bounds();
    // The shop's columns stand about 12 cells apart. At that distance 13 tables in one row would
    // begin their last column near cell 145, so a limit of 100 forces the chain to turn back.
    EXPECT_LT(bounds.right, 100 * 12);
    EXPECT_LT(bounds.bottom, 60 * 12);
    EXPECT_FALSE(arranged.HasOverlaps());
    EXPECT_EQ(arranged.FaultsWith(JoinLineStyle::orthogonal).behindTables, 0);
}

TEST(Arranging, GivesLargeDrawingsTheShapeOfASheet) {
    ArrangedDrawing large([](Universe& universe) { addLargeStructure(universe, 3500, 4200); });
    DrawingBox bounds = large.drawing.Bounds();
    // Right and bottom serve as width and height, since drawings begin near the origin. A drawing
    // 3000 wide has to be more than 2000 high.
    EXPECT_LT(std::max(bounds.right, bounds.bottom), 1.5 * std::min(bounds.right, bounds.bottom));
    EXPECT_FALSE(large.HasOverlaps());
}

TEST(Arranging, FoldsLongColumnsAndLeadsJoinsThroughTheirGaps) {
    ArrangedDrawing star([](Universe& universe) { addStar(universe, 60); });
    std::set<int> columns;
    for (const TableShape& table : star.drawing.Tables()) columns.insert(table.x);
    // A fact with one column of dimensions on either side would give three values of x; more means
    // that a column was folded.
    EXPECT_GT(columns.size(), 3u);
    EXPECT_EQ(star.FaultsWith(JoinLineStyle::orthogonal).behindTables, 0);
}

TEST(Arranging, LeavesAJoinThatAUserHasLedOnItsWay) {
    ArrangedDrawing shop("examples/shop/Shop.universe");
    // Called for its effect: it sets the right-angled style, whose lines have vertical parts to
    // move, and reloads.
    shop.FaultsWith(JoinLineStyle::orthogonal);
    ElementId id = findJoin(shop.document.Universe(), "customer.customer_id=orders.customer_id")->Id();
    // A copy, so that MovePart leaves the drawing alone and the expected lines outlast the reloads
    // below.
    JoinShape join = *shop.drawing.FindJoin(id);
    // Moves the vertical part one cell of 12 to the right, as dragging it would; storeRoute then
    // writes the route to the universe.
    join.MovePart(JoinShape::Part::firstVertical, {12, 0}, shop.drawing.Tables(), shop.settings);
    shop.document.Run("Move Join", [&](Universe& universe) {
        storeRoute(shop.drawing, universe, join);
        return true;
    });
    shop.drawing.Reload();
    // The drawing now has the lines from the stored route, before any new arrangement.
    EXPECT_EQ(shop.drawing.FindJoin(id)->Lines(), join.Lines());
    // Nothing moved since the last arrangement, so the tables keep their places and the route
    // still fits.
    shop.Arrange();
    EXPECT_EQ(shop.drawing.FindJoin(id)->Lines(), join.Lines());

    // Between tables that now stand in another way to each other it would lead nowhere.
    ElementId orders = shop.document.Universe().FindTable("orders")->Id();
    shop.document.Run("Move", [&](Universe& universe) {
        // 600 is 50 cells, which takes orders from row 5 to row 55, far below customer.
        moveElements(shop.drawing, universe, {{ElementKind::table, orders}}, {0, 600});
        return true;
    });
    shop.drawing.Reload();
    shop.Arrange();
    EXPECT_NE(shop.drawing.FindJoin(id)->Lines(), join.Lines());
}
