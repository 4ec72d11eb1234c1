/*
 * Checks where the structure drawing puts tables, how it leads the lines of joins and which
 * element it finds at a point. The drawing reads a universe and the settings. Refresh brings its
 * shapes up to date and arranges tables that have no place yet, and storePlaces writes the result
 * back, so that later drawings find it there. The tests therefore change the universe, call Draw
 * and then read the shapes. Places in the universe count grid steps, while shapes are measured in
 * units of which 12 make a step.
 */
#include "designeragent/structure/structure_drawing.h"

#include <gtest/gtest.h>

#include <ctime>

#include "designeragent/document/universe_document.h"
#include "designeragent/structure/drawing_changes.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/linked_universes.h"

using namespace reporting;

namespace {

// Each character is 6 wide.
int widthOf(std::string_view text) {
    // A fixed width in place of a real font keeps the widths of tables, and with them the expected
    // places, the same wherever the tests run.
    return int(text.size()) * 6;
}

class Drawing : public testing::Test {
protected:
    // The table gets no place here, which leaves it to the next Refresh to arrange it.
    ElementId Table(const std::string& name, std::initializer_list<const char*> columns) {
        TableValues values{.name = name};
        for (const char* column : columns) values.columns.push_back({.name = column});
        return universe.Tables().Add(std::move(values)).Id();
    }
    void Join(const char* text) { universe.Joins().Add(makeJoin(universe, text)); }
    void Draw() {  // as the structure window does
        // The order matters: the places must be worked out before they can be stored. Without the
        // second step the universe would not know them, and a drawing opened later would have to
        // arrange the tables itself.
        drawing.Refresh();
        storePlaces(drawing, universe);
    }

    // Gives grid steps instead of drawing units, so a table at x 108 is at 9. The table must be in
    // the drawing, so call Draw after adding it.
    DrawingPoint PlaceOf(ElementId id) {
        const TableShape& table = *drawing.FindTable(id);
        return {table.x / 12, table.y / 12};
    }

    Universe universe;
    DesignerSettings settings;
    // Declared last because it is built from the universe and the settings, and members are
    // initialised in the order of their declaration. It goes on reading both, which is why tests
    // can change either and refresh.
    StructureDrawing drawing{universe, settings, widthOf};
};

}  // namespace

TEST_F(Drawing, ArrangesTablesAroundTheMostJoinedOne) {
    ElementId a = Table("A", {"A_ID", "NAME"}), b = Table("B", {"B_ID", "NAME"}),
              c = Table("C", {"C_ID", "NAME"});
    ElementId fact = Table("FACT", {"A_ID", "B_ID", "C_ID"}), alone = Table("Z", {"Z_ID"});
    Join("FACT.A_ID=A.A_ID");
    Join("FACT.B_ID=B.B_ID");
    Join("FACT.C_ID=C.C_ID");
    Draw();
    // FACT has three joins and takes the middle, with B on its left and A and C on its right. Z
    // has no join and goes below them all.
    EXPECT_EQ(PlaceOf(b), (DrawingPoint{1, 4}));
    EXPECT_EQ(PlaceOf(fact), (DrawingPoint{9, 3}));
    EXPECT_EQ(PlaceOf(a), (DrawingPoint{17, 1}));
    EXPECT_EQ(PlaceOf(c), (DrawingPoint{17, 7}));
    EXPECT_EQ(PlaceOf(alone), (DrawingPoint{1, 13}));
    std::vector<int> verticals;
    // An elbow is the x of the vertical part of a line. Those to A and C run at 15, between FACT
    // at 9 and the tables at 17. The one to B runs at 7, between B at 1 and FACT.
    for (const JoinShape& join : drawing.Joins()) verticals.push_back(join.ends[0].elbow / 12);
    EXPECT_EQ(verticals, (std::vector{15, 7, 15}));

    // Arranged again, all stays where it is.
    arrangeAnew(drawing, universe);
    Draw();
    EXPECT_EQ(PlaceOf(fact), (DrawingPoint{9, 3}));
    EXPECT_EQ(PlaceOf(alone), (DrawingPoint{1, 13}));
}

TEST_F(Drawing, ShowsTheWaysThroughTheExample) {
    // The path is relative, so the tests have to run in the directory that holds the examples.
    const UniverseDocument shop("examples/shop/Shop.universe");
    // No Refresh is needed here, as the constructor already fills the drawing.
    const StructureDrawing arranged(shop.Universe(), settings, widthOf);
    std::map<std::string, std::pair<int, int>> places;
    for (const TableShape& table : arranged.Tables()) places[table.name] = {table.x / 12, table.y / 12};
    // Two rows run side by side after orders: order_line and product at height 1, employee and
    // manager at height 10. Equal x means that tables share a column of the arrangement.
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

// The joins of each side leave the fact in the order of their columns.
TEST_F(Drawing, SortsColumnsByWhatTheyAreJoinedWith) {
    // Tables and joins are added in a shuffled order, so that the order of adding cannot yield the
    // expected result by chance.
    constexpr std::array order{5, 2, 7, 0, 4, 1, 6, 3};
    std::array<ElementId, order.size()> dimensions{};
    Table("fact", {"d0", "d1", "d2", "d3", "d4", "d5", "d6", "d7"});
    // Stored by number and not by turn, so the loop below meets the dimensions in the order of the
    // columns d0 to d7.
    for (int number : order)
        dimensions[std::size_t(number)] = Table("dimension" + std::to_string(number), {"id", "name"});
    for (int number : order)
        Join(("fact.d" + std::to_string(number) + "=dimension" + std::to_string(number) + ".id").c_str());
    Draw();
    std::map<int, int> lowest;  // in each column
    for (ElementId dimension : dimensions) {
        DrawingPoint place = PlaceOf(dimension);
        // A column not met before starts at 0 in the map. From then on each dimension must stand
        // lower than the previous one in its column.
        EXPECT_GT(place.y, lowest[place.x]);
        lowest[place.x] = place.y;
    }
    // Two columns mean that the dimensions are spread over both sides of the fact.
    EXPECT_EQ(lowest.size(), 2u);
}

TEST_F(Drawing, PutsGroupsOfJoinedTablesBelowEachOther) {
    for (const char* group : {"a", "b"}) {
        Table(group + std::string("1"), {"id"}), Table(group + std::string("2"), {"id"});
        Join((group + std::string("1.id=") + group + "2.id").c_str());
    }
    Draw();
    // The shapes are expected in the order of adding: a1, a2, b1, b2.
    const std::vector<TableShape>& tables = drawing.Tables();
    EXPECT_EQ(tables[0].y, tables[1].y);
    EXPECT_EQ(tables[2].y, tables[3].y);
    EXPECT_GT(tables[2].y, tables[0].Box().bottom);
    EXPECT_EQ(tables[2].x, tables[0].x);
}

TEST_F(Drawing, ArrangedTablesCoverNothing) {
    for (int i = 0; i < 100; i++) {
        // Names of different lengths, two or three columns and some tables without rows give boxes
        // of many sizes.
        const std::string name = "table_" + std::string(std::size_t(i % 7), 'x') + std::to_string(i);
        ElementId table = i % 3 ? Table(name, {"id", "other", "day"}) : Table(name, {"id", "other"});
        if (i % 4 == 0) universe.Tables().Modify(table, [](auto& values) { values.rows = TableRows::none; });
        // Table i / 3 has been added by now, since i / 3 is never above i. Only for 0 would it be
        // the table itself, and 0 gets no join, like each tenth table after it.
        const std::string other = universe.Tables()[std::size_t(i / 3)]->name;
        if (i % 10 > 0) Join((name + ".other=" + other + ".id").c_str());
    }
    Draw();
    // Each pair is compared in both directions, and a table is not compared with itself.
    for (const TableShape& table : drawing.Tables()) {
        for (const TableShape& other : drawing.Tables())
            EXPECT_TRUE(&table == &other || !table.Box().Meets(other.Box())) << table.name << other.name;
    }
}

TEST_F(Drawing, LeadsLinesAnewWithTheTables) {
    Table("left", {"a"}), Table("right", {"x"});
    Join("left.a=right.x");
    Draw();
    // Stores the line as a route of its own, which the next Refresh reads back from the universe.
    // Arranging anew must drop it, because it was led for the old places of the tables.
    storeRoute(drawing, universe, drawing.Joins()[0]);
    Draw();
    EXPECT_TRUE(drawing.Joins()[0].isRouted);
    arrangeAnew(drawing, universe);
    Draw();
    EXPECT_FALSE(drawing.Joins()[0].isRouted);
}

TEST_F(Drawing, PutsTablesWithoutJoinsInRows) {
    std::vector<ElementId> ids;
    // Numbers from 10 to 20 keep the names equally long, so the tables are equally wide and the
    // distances even.
    for (int i = 0; i < 11; i++) ids.push_back(Table("T" + std::to_string(10 + i), {"c"}));
    Draw();
    // Ten tables fit in a row, each 72 after the last: 12 + 1 * 72 = 84 and 12 + 9 * 72 = 660. The
    // eleventh starts the second row at x 12.
    EXPECT_EQ(drawing.FindTable(ids[1])->x, 84);
    EXPECT_EQ(drawing.FindTable(ids[9])->x, 660);
    EXPECT_EQ(drawing.FindTable(ids[9])->y, 12);
    EXPECT_EQ(drawing.FindTable(ids[10])->x, 12);
    EXPECT_EQ(drawing.FindTable(ids[10])->y, 72);
}

TEST_F(Drawing, MovesTheSelectionTogetherAndKeepsItInside) {
    ElementId one = Table("one", {"c"}), two = Table("two", {"c"});
    Draw();
    universe.Select({{ElementKind::table, one}, {ElementKind::table, two}});
    // The table one stands at x 12, so the selection can go left by 12 and not by 360. The 30 down
    // is 2.5 grid steps and becomes 3, which is 36.
    DrawingPoint distance = limitedMove(drawing, universe.Selected(), {-360, 30});
    EXPECT_EQ(distance, (DrawingPoint{-12, 36}));
    moveElements(drawing, universe, universe.Selected(), distance);
    Draw();
    EXPECT_EQ(PlaceOf(one), (DrawingPoint{0, 4}));
    EXPECT_EQ(PlaceOf(two), (DrawingPoint{6, 4}));

    // A new table leaves the others where they are.
    ElementId late = Table("late", {"c"});
    Draw();
    EXPECT_EQ(PlaceOf(two), (DrawingPoint{6, 4}));
    EXPECT_GT(PlaceOf(late).y, 4);
}

TEST_F(Drawing, PutsNewTablesInRowsBelowTheOthers) {
    ElementId old = Table("old", {"id"});
    // With a place of its own the table counts as arranged and must stay there, while the two
    // added later have none.
    universe.Tables().Modify(old, [](TableValues& values) { values.place = {{3, 4}}; });
    universe.Notes().Add({.text = "A note", .place = {3, 20}});
    ElementId order = Table("order", {"id", "customer"}), customer = Table("customer", {"id"});
    Join("order.customer=customer.id");
    Draw();
    EXPECT_EQ(PlaceOf(old), (DrawingPoint{3, 4}));
    // The note at height 20 counts too, so the new tables start at 22 and not right below the old
    // table.
    EXPECT_EQ(PlaceOf(order), (DrawingPoint{1, 22}));
    EXPECT_GT(PlaceOf(customer).x, PlaceOf(order).x);
    EXPECT_EQ(PlaceOf(customer).y, PlaceOf(order).y);
}

TEST_F(Drawing, ShowsLinkedTablesBelowTheOthersAsTheyAreArrangedThere) {
    Universe linked;
    for (int x : {2, 30}) {
        linked.Tables().Add(
            {.name = "linked" + std::to_string(x), .columns = {{.name = "id"}}, .place = {{x, 3}}});
    }
    ElementId own = Table("own", {"id"});
    Draw();
    // The distance is asked for after Draw, when the universe knows the places of its own tables.
    // It moves the linked tables down as a whole: they keep x 2 and 30 and a common height.
    std::uint32_t link = addLink(universe, "linked", linked, distanceOfLinked(universe));
    // This table has the same place in the linked universe as linked2. It arrives with the refresh
    // and has to go below instead of covering the other.
    linked.Tables().Add({.name = "late", .columns = {{.name = "id"}}, .place = {{2, 3}}});
    refreshLink(universe, link, linked);
    Draw();
    DrawingPoint first = PlaceOf(universe.FindTable("linked2")->Id());
    EXPECT_EQ(first.x, 2);
    EXPECT_GT(first.y, PlaceOf(own).y + 3);
    EXPECT_EQ(PlaceOf(universe.FindTable("linked30")->Id()), (DrawingPoint{30, first.y}));
    EXPECT_GT(PlaceOf(universe.FindTable("late")->Id()).y, first.y + 3);
}

TEST_F(Drawing, FindsRowsAndLines) {
    ElementId left = Table("left", {"a", "b"}), right = Table("right", {"x", "y"});
    Join("left.b=right.y");
    Draw();
    const TableShape& table = *drawing.FindTable(left);
    // Row 1 is b, and 5 below its centre is still inside it. The title is no row and gives -1.
    EXPECT_EQ(table.RowAt({table.x + 5, table.RowCentreY(1) + 5}), 1);
    EXPECT_EQ(table.RowAt({table.x + 5, table.y + 3}), -1);
    const JoinShape& join = drawing.Joins().front();
    DrawingPoint edge = join.EdgePoint(0, 1, drawing.Tables());
    EXPECT_EQ(drawing.ElementAt({edge.x + 6, edge.y})->kind, ElementKind::join);
    EXPECT_EQ(drawing.ElementAt({drawing.FindTable(right)->x + 3, drawing.FindTable(right)->y + 3})->id,
              right);
    EXPECT_EQ(drawing.ElementAt({5000, 5000}), std::nullopt);
}

TEST_F(Drawing, LeavesTablesWhereTheyAreWhenOthersGo) {
    ElementId one = Table("one", {"c"}), two = Table("two", {"c"}), three = Table("three", {"c"});
    Draw();
    DrawingPoint place = PlaceOf(three);
    universe.Remove({{ElementKind::table, one}});
    Draw();
    EXPECT_EQ(PlaceOf(three), place);
    // Built from the universe alone, so it shows that the stored places, and not what the first
    // drawing remembers, keep the third table where it was.
    StructureDrawing opened(universe, settings, widthOf);
    EXPECT_EQ(opened.FindTable(three)->x, place.x * 12);
    EXPECT_NE(PlaceOf(two), place);
}

TEST_F(Drawing, FollowsEachChangeAsIfItWereLoadedAnew) {
    settings.joinLineStyle = std::uint32_t(JoinLineStyle::orthogonal);
    ElementId left = Table("left", {"a", "b"}), right = Table("right", {"x", "y"});
    Join("left.b=right.y");
    Draw();
    // Compares the drawing that followed the change with one built from scratch. Draw comes first
    // and stores the places, so both work from the same universe. The text names the change in a
    // failure.
    auto expectSame = [&](const char* change) {
        Draw();
        StructureDrawing anew(universe, settings, widthOf);
        for (std::size_t i = 0; i < anew.Tables().size(); i++)
            EXPECT_EQ(drawing.Tables()[i].Box(), anew.Tables()[i].Box()) << change;
        for (std::size_t i = 0; i < anew.Joins().size(); i++) {
            EXPECT_EQ(drawing.Joins()[i].Lines(), anew.Joins()[i].Lines()) << change;
            EXPECT_EQ(drawing.Joins()[i].cardinality, anew.Joins()[i].cardinality) << change;
        }
    };
    UniverseSnapshot before = universe.TakeSnapshot();
    moveElements(drawing, universe, {{ElementKind::table, right}}, {120, 60});
    expectSame("moved");
    universe.Tables().Modify(left, [](TableValues& values) { values.rows = TableRows::joinedColumns; });
    expectSame("other rows");
    universe.Joins().Modify(universe.Joins()[0].Id(),
                            [](JoinValues& values) { values.cardinality = Cardinality::manyToOne; });
    expectSame("cardinality");
    // The new column comes first and pushes y one row down, so the end of the join has to move
    // although the join itself did not change.
    universe.Tables().Modify(
        right, [](TableValues& values) { values.columns.insert(values.columns.begin(), {.name = "new"}); });
    expectSame("new column");
    universe.Restore(before);
    expectSame("undone");
}

TEST_F(Drawing, KeepsTheSidesOfAJoinThatAUserChose) {
    settings.hasAutomaticJoinSides = false;
    Table("left", {"a"}), Table("right", {"x"});
    Join("left.a=right.x");
    Draw();
    ElementId join = universe.Joins()[0].Id();
    // The ends face each other at first: the line leaves the first table on its right and the
    // second on its left.
    EXPECT_FALSE(drawing.FindJoin(join)->ends[0].leavesLeft);
    EXPECT_TRUE(drawing.FindJoin(join)->ends[1].leavesLeft);
    chooseSides(drawing, universe, join, {true, true});
    // The old drawing is not refreshed here. The new one can know the choice only from the
    // universe.
    StructureDrawing opened(universe, settings, widthOf);
    EXPECT_TRUE(opened.FindJoin(join)->ends[0].leavesLeft);
}

TEST_F(Drawing, LeavesEndsAtTheirSidesWhenTheUserWantsThat) {
    settings.hasAutomaticJoinSides = false;
    ElementId left = Table("left", {"a"}), right = Table("right", {"x"});
    Join("right.x=left.a");
    Draw();
    ElementId join = universe.Joins()[0].Id();
    auto sides = [&](const StructureDrawing& shown) {
        const JoinShape& shape = *shown.FindJoin(join);
        return std::array{shape.ends[0].leavesLeft, shape.ends[1].leavesLeft};
    };
    EXPECT_EQ(sides(drawing), sides(StructureDrawing(universe, settings, widthOf)));
    // Taken before the move. The table further left then jumps 600 to the right, past the other,
    // where automatic sides would turn the ends round.
    std::array before = sides(drawing);
    moveElements(drawing, universe, {{ElementKind::table, PlaceOf(left).x < PlaceOf(right).x ? left : right}},
                 {600, 0});
    Draw();
    EXPECT_EQ(sides(drawing), before);
    EXPECT_EQ(sides(StructureDrawing(universe, settings, widthOf)), before);
}

TEST_F(Drawing, DirectLinesOfSeveralColumnsMeetBetweenTheirTables) {
    ElementId left = Table("left", {"a", "b"}), right = Table("right", {"x", "y"});
    Join("left.a=right.x AND left.b=right.y");
    Draw();
    storeRoute(drawing, universe, drawing.Joins()[0]);  // as if a user had led it
    moveElements(drawing, universe, {{ElementKind::table, right}}, {600, 240});
    Draw();
    // The first line ends at the point where the lines of both conditions meet, halfway between
    // the facing edges of the two tables.
    DrawingPoint meeting = drawing.Joins()[0].Lines()[0].back();
    EXPECT_EQ(meeting.x, (drawing.FindTable(left)->Box().right + drawing.FindTable(right)->x) / 2);
    // The right table went down by 240, so the meeting point has to follow it. With the route
    // stored before the move it would still lie beside the left table.
    EXPECT_GT(meeting.y, drawing.FindTable(left)->Box().bottom);
}

TEST_F(Drawing, ShowsJoinsWhoseColumnIsGone) {
    ElementId left = Table("left", {"a"}), right = Table("right", {"x"});
    Join("left.a=right.x");
    // The column goes after the join was made, so the join still names x but no row is left for
    // it.
    universe.Tables().Modify(right, [](TableValues& values) { values.columns = {{.name = "other"}}; });
    ElementId alone = Table("alone", {"a"});
    Draw();
    ASSERT_EQ(drawing.Joins().size(), 1u);
    EXPECT_GT(PlaceOf(alone).y, PlaceOf(right).y);  // which stands beside what it is joined with
    moveElements(drawing, universe, {{ElementKind::table, right}}, {60, 60});
    Draw();
    // Without a row the line ends at a fixed height, 12 below the top of the table, and moves
    // along with it. The other end keeps its row.
    EXPECT_EQ(drawing.Joins()[0].Lines()[0].back().y, drawing.FindTable(right)->y + 12);
    EXPECT_EQ(drawing.Joins()[0].Lines()[0].front().y, drawing.FindTable(left)->RowCentreY(0));
}

TEST_F(Drawing, ReachesAroundCountsBelowTables) {
    settings.areRowCountsShown = true;
    ElementId table = Table("one", {"c"});
    universe.Tables().Modify(table, [](TableValues& values) { values.rowCount = 13; });
    Draw();
    // The count is drawn below the box and is not part of it, so the bounds have to reach 12
    // further.
    EXPECT_EQ(drawing.Bounds().bottom, drawing.FindTable(table)->Box().bottom + 12);
}

TEST_F(Drawing, ShowsALargeUniverseSoon) {
    for (int i = 0; i < 5000; i++)
        Table("table_" + std::to_string(i), {"id", "other_id", "name", "size", "day"});
    // Each table leads to the one with a tenth of its number, as 4321 to 432, which gives a tree
    // with up to ten joins from below. The first table leads nowhere, hence 4999 joins.
    for (int i = 1; i < 5000; i++)
        Join(("table_" + std::to_string(i) + ".other_id=table_" + std::to_string(i / 10) + ".id").c_str());
    // This is processor time, so waiting for other programs does not count. Building the universe
    // is left out of it.
    std::clock_t start = std::clock();
    drawing.Refresh();
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
    EXPECT_EQ(drawing.Joins().size(), 4999u);
}

TEST_F(Drawing, FindsJoinsFarDown) {
    for (int i = 0; i < 5000; i++) Table("table_" + std::to_string(i), {"id", "name", "size", "day", "note"});
    // Draws before the join exists, so that the last two tables keep their places at the end of
    // the rows. Joined earlier, they would be arranged above the tables without joins.
    Draw();
    Join("table_4998.id=table_4999.id");
    Draw();
    const JoinShape& join = drawing.Joins().front();
    // 0x7fff is 32767, the largest signed number of 16 bits, so the search must also work for
    // points beyond that range.
    EXPECT_GT(join.Box().top, 0x7fff);
    EXPECT_EQ(drawing.ElementAt(join.Lines()[0][1])->kind, ElementKind::join);
}
