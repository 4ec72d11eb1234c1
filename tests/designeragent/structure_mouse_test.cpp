/*
 * Checks what presses, moves and keys do to the structure: they select, move, resize, lead lines
 * or link columns. The mouse object turns them into commands of the document, and the drawing
 * shows the result only after Refresh, which Drag does itself and the other tests do by hand. A
 * drag that links columns changes nothing but returns the drawn link. The name of the last undo
 * step tells whether a command was run.
 */
#include "designeragent/structure/structure_mouse.h"

#include <gtest/gtest.h>

#include "designeragent/structure/drawing_changes.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

namespace {

// Each character is 6 wide.
int widthOf(std::string_view text) {
    return int(text.size()) * 6;
}

class Mouse : public testing::Test {
protected:
    Mouse() {
        // Runs as a command, so there is a known undo step that tests can compare with later. The
        // places are set, so nothing depends on the arrangement.
        document.Run("Insert Tables", [&](Universe& changed) {
            one = changed.Tables().Add({.name = "one", .columns = Columns(20), .place = {{1, 1}}}).Id();
            two = changed.Tables().Add({.name = "two", .columns = Columns(3), .place = {{20, 5}}}).Id();
            join = changed.Joins().Add(makeJoin(changed, "one.a=two.c", Cardinality::oneToMany)).Id();
        });
        // The drawing was built as a member, before this body added the tables, and would still be
        // empty.
        drawing.Refresh();
    }

    static std::vector<TableColumn> Columns(int count) {
        std::vector<TableColumn> columns;
        // Columns are named a, b, c and so on, so row 1 of a table is b.
        for (int i = 0; i < count; i++) columns.push_back({.name = std::string(1, char('a' + i))});
        return columns;
    }

    std::optional<DrawnLink> Drag(DrawingPoint from, DrawingPoint to, StructureMouse::Keys keys = {}) {
        mouse.Press(from, keys);
        // The pointer passes a spot right beside the first one, so a drag consists of more than
        // one move.
        mouse.MoveTo({from.x + 1, from.y});
        mouse.MoveTo(to);
        std::optional<DrawnLink> link = mouse.Release();
        drawing.Refresh();
        return link;
    }
    void Click(DrawingPoint point, StructureMouse::Keys keys = {}) {
        mouse.Press(point, keys);
        mouse.Release();
    }

    const Universe& Shown() { return document.Universe(); }
    // Reads the place from the universe and not from the drawing. The table must have one, as both
    // get it in the constructor.
    GridPoint PlaceOf(ElementId table) { return *(*Shown().Tables().Find(table))->place; }
    DrawingPoint TitleOf(ElementId table) {
        return {drawing.FindTable(table)->x + 5, drawing.FindTable(table)->y + 5};
    }
    DrawingPoint RowOf(ElementId table, int column) {
        return {drawing.FindTable(table)->x + 5, drawing.FindTable(table)->RowCentreY(column)};
    }
    Selection Tables(std::initializer_list<ElementId> ids) {
        Selection selection;
        for (ElementId id : ids) selection.insert({ElementKind::table, id});
        return selection;
    }

    // Each of the objects below is built from those above it, so their order must stay.
    UniverseDocument document;
    ElementId one = 0, two = 0, join = 0;
    DesignerSettings settings;
    StructureDrawing drawing{document.Universe(), settings, widthOf};
    StructureCaret caret{document, drawing, settings, widthOf};
    StructureMouse mouse{document, drawing, settings, caret};
};

}  // namespace

TEST_F(Mouse, SelectsByClicksAndBands) {
    Click(TitleOf(one));
    EXPECT_EQ(Shown().Selected(), Tables({one}));
    Click(TitleOf(two), {.adds = true});
    // Adding a table that is selected already keeps it, whereas switching it takes it out again.
    Click(TitleOf(two), {.adds = true});
    EXPECT_EQ(Shown().Selected(), Tables({one, two}));
    Click(TitleOf(one), {.switches = true});
    EXPECT_EQ(Shown().Selected(), Tables({two}));

    Click({2000, 2000});
    EXPECT_TRUE(Shown().Selected().empty());
    // The caret goes to the nearest grid point: 2000 is 166.67 steps, so it lands on 167 * 12 =
    // 2004.
    EXPECT_EQ(caret.Place(), (DrawingPoint{2004, 2004}));
    Drag({0, 0}, {120, 400});  // reaches the join, but not its centre
    EXPECT_EQ(Shown().Selected(), Tables({one}));
    // Drawn from the lower right to the upper left, a band works too and takes both tables and the
    // join.
    Drag({1000, 1000}, {0, 0});
    EXPECT_EQ(Shown().Selected().size(), 3u);
    // Selecting is no command, so the step from the constructor is still the last one.
    EXPECT_EQ(document.UndoName(), "Insert Tables");
}

TEST_F(Mouse, MovesWhatIsSelectedOrOneTableByItsTitle) {
    // 25 to the right is rounded to two steps and 12 up is one, so the place goes from 20, 5 to
    // 22, 4.
    Drag(TitleOf(two), TitleOf(two) + DrawingPoint{25, -12});
    EXPECT_EQ(PlaceOf(two), (GridPoint{22, 4}));
    EXPECT_EQ(PlaceOf(one), (GridPoint{1, 1}));

    document.Select(Tables({one, two}));
    // Dragging a row of a selected table moves the selection instead of drawing a link. The table
    // one is a single step from the edge, so both go just that far.
    Drag(RowOf(two, 1), RowOf(two, 1) - DrawingPoint{500, 0});
    EXPECT_EQ(PlaceOf(one), (GridPoint{0, 1}));
    EXPECT_EQ(PlaceOf(two), (GridPoint{21, 4}));
    EXPECT_EQ(document.UndoName(), "Move");

    std::string before = describeUniverse(Shown());
    mouse.Press(RowOf(two, 1), {});
    mouse.MoveTo({600, 600});
    mouse.Cancel();
    EXPECT_FALSE(mouse.Release());
    EXPECT_EQ(describeUniverse(Shown()), before);
}

TEST_F(Mouse, TakesTheKeysOfOneHoldAsOneCommand) {
    Drag(TitleOf(one), TitleOf(one) - DrawingPoint{12, 0});
    document.Select(Tables({one}));
    // The first step is blocked and must not be owed later: the table ends at 2, not at 1. One
    // Undo takes back all three steps but not the drag before them.
    for (int step : {-1, 1, 1}) {  // it is at the edge already
        mouse.MoveSelected({step, 0});
        drawing.Refresh();
    }
    mouse.EndKeys();
    EXPECT_EQ(PlaceOf(one), (GridPoint{2, 1}));
    document.Undo();
    EXPECT_EQ(PlaceOf(one), (GridPoint{0, 1}));
}

TEST_F(Mouse, ResizesATableAndKeepsItsRows) {
    DrawingBox box = drawing.FindTable(one)->Box();
    // Three rows of 12 up leave five columns shown. The key adds one more, and the table then
    // keeps its six when the general setting changes.
    Drag({box.left + 9, box.bottom}, {box.left + 9, box.bottom - 3 * 12});
    EXPECT_EQ(document.UndoName(), "Resize");
    EXPECT_EQ(drawing.FindTable(one)->ShownColumnCount(), 5);
    document.Select(Tables({one}));
    mouse.ResizeSelected(1);
    settings.shownColumnCount = 12;  // others follow it
    drawing.Refresh();
    EXPECT_EQ(drawing.FindTable(one)->ShownColumnCount(), 6);

    // Scrolling stops when the last row is visible: with 6 of 20 columns shown, the first can be
    // 14 at most. It leaves no undo step.
    drawing.ScrollTable(one, 100);
    EXPECT_EQ(drawing.FindTable(one)->FirstRow(), 14);
    EXPECT_EQ(drawing.FindTable(one)->RowAt(RowOf(one, 14)), 14);
    EXPECT_EQ(document.UndoName(), "Resize");
}

TEST_F(Mouse, LeadsAJoinThatAnotherLineStyleLeavesAsItIs) {
    settings.joinLineStyle = std::uint32_t(JoinLineStyle::orthogonal);
    drawing.Refresh();
    // The join has to be selected to be led. A drag from a line that is not selected draws a link.
    document.Select({{ElementKind::join, join}});
    int elbow = drawing.FindJoin(join)->ends[0].elbow;
    int middle = drawing.FindJoin(join)->Box().Centre().y;
    Drag({elbow, middle}, {elbow + 36, middle + 5});
    EXPECT_EQ(document.UndoName(), "Move Join");
    EXPECT_EQ(drawing.FindJoin(join)->ends[0].elbow, elbow + 36);

    // Going to direct lines and back must not lose the elbow that was stored.
    for (JoinLineStyle style : {JoinLineStyle::direct, JoinLineStyle::orthogonal}) {
        settings.joinLineStyle = std::uint32_t(style);
        drawing.Refresh();
    }
    EXPECT_EQ(drawing.FindJoin(join)->Lines()[0][1].x, elbow + 36);
    // It moves along with both of its tables.
    document.Select(Tables({one, two}));
    mouse.MoveSelected({2, 0});
    drawing.Refresh();
    // Two grid steps are 24, on top of the 36 from the drag.
    EXPECT_EQ(drawing.FindJoin(join)->ends[0].elbow, elbow + 60);
}

TEST_F(Mouse, LeadsBothVerticalPartsOfAJoinByTheKeyboard) {
    settings.joinLineStyle = std::uint32_t(JoinLineStyle::orthogonal);
    settings.hasAutomaticJoinSides = false;
    document.Run("Test", [&](Universe& changed) {
        // The line leaves one on its left and two on its right, so it has a vertical part at each
        // end.
        chooseSides(drawing, changed, join, {true, false});  // around both tables
    });
    drawing.Refresh();
    document.Select({{ElementKind::join, join}});
    std::array<int, 2> before{drawing.FindJoin(join)->ends[0].elbow, drawing.FindJoin(join)->ends[1].elbow};
    // With true the keys lead the second vertical part, by 3 * 12 = 36. Without it they lead the
    // first.
    mouse.MoveSelected({3, 0}, true);
    drawing.Refresh();
    EXPECT_EQ(drawing.FindJoin(join)->ends[0].elbow, before[0]);
    EXPECT_EQ(drawing.FindJoin(join)->ends[1].elbow, before[1] + 36);
    mouse.MoveSelected({-2, 0});
    drawing.Refresh();
    EXPECT_EQ(drawing.FindJoin(join)->ends[0].elbow, before[0] - 24);
}

TEST_F(Mouse, LinksColumnsWithEachOtherAndWithJoins) {
    auto link = Drag(RowOf(one, 1), RowOf(two, 0) + DrawingPoint{15, 0});
    ASSERT_TRUE(link);
    EXPECT_EQ(link->from, (ColumnReference{one, 1}));
    EXPECT_EQ(link->to, (ColumnReference{two, 0}));
    // The point where the pointer takes a row decides the side: 5 from the left edge leaves on the
    // left, 20 on the right.
    EXPECT_EQ(link->leavesLeft, (std::array{true, false}));
    // A drag that ends in the row where it began, or on nothing, draws no link.
    EXPECT_FALSE(Drag(RowOf(one, 1), RowOf(one, 1) + DrawingPoint{9, 2}));
    EXPECT_FALSE(Drag(RowOf(one, 1), {2000, 2000}));

    // Meanwhile the line runs as that of the join will.
    settings.joinLineStyle = std::uint32_t(JoinLineStyle::orthogonal);
    drawing.Refresh();
    mouse.Press(RowOf(one, 1), {});
    mouse.MoveTo(RowOf(two, 0));
    // Has to be read before Cancel, which ends the drag and with it the line.
    auto shown = mouse.OnTop({0, 0, 1000, 1000}).lines;
    mouse.Cancel();
    document.Run("New Join",
                 [](Universe& changed) { changed.Joins().Add(makeJoin(changed, "one.b=two.a")); });
    drawing.Refresh();
    EXPECT_EQ(shown, drawing.Joins().back().Lines());

    DrawingPoint onJoin = drawing.FindJoin(join)->Lines()[0][1];
    link = Drag(RowOf(one, 1), onJoin);
    ASSERT_TRUE(link);
    EXPECT_EQ(link->join, join);
    // A link can also start at a join and end at a column.
    link = Drag(onJoin, RowOf(two, 0));
    ASSERT_TRUE(link);
    EXPECT_EQ(link->to, (ColumnReference{two, 0}));
}

TEST_F(Mouse, TakesWhatIsSeenAndNoSelectedLineBehindIt) {
    const DrawingPoint hidden = drawing.FindJoin(join)->Box().Centre();
    ASSERT_TRUE(drawing.FindJoin(join)->IsNear(hidden, 12));
    ElementId above = 0;
    document.Run("Insert Tables", [&](Universe& changed) {
        // Puts the new table over the centre of the join, so the line still runs there but cannot
        // be seen.
        GridPoint place{hidden.x / 12 - 2, hidden.y / 12 - 3};
        above = changed.Tables().Add({.name = "above", .columns = Columns(6), .place = place}).Id();
    });
    drawing.Refresh();

    // Tries the hidden point as the start and as the end of a drag.
    for (auto [from, to] : {std::pair(hidden, RowOf(one, 1)), {RowOf(one, 1), hidden}}) {
        document.Select({{ElementKind::join, join}});
        EXPECT_EQ(mouse.PointerAt(hidden), StructureMouse::Pointer::item);
        std::optional<DrawnLink> link = Drag(from, to, {.adds = true});  // the join stays selected
        ASSERT_TRUE(link);
        // 0 stands for no join: the link takes the table in front, though the line behind it is
        // selected and near.
        EXPECT_EQ(link->join, 0u);
        EXPECT_EQ((from == hidden ? link->from : link->to)->table, above);
    }
}
