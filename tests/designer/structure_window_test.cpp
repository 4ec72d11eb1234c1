/*
 * Drives the structure window through commands, simulated keys and mouse events, then checks the
 * document, the drawing and the undo name. Tests that need the canvas execute showStructure before
 * they look it up with findChild, and process pending events where scroll positions or sizes
 * matter. Points are given in drawing units, and PlaceOf turns them into viewport pixels, so a
 * test can aim at a table wherever the view is scrolled. The expected counts and names rest on the
 * universe the fixture opens, which starts with nine joins. Settings are changed ahead of the step
 * that is to read them, often before the window opens.
 */
#include <QCoreApplication>
#include <QDialog>
#include <QLineEdit>
#include <QListView>
#include <QMdiSubWindow>
#include <QScrollBar>
#include <QTest>
#include <QTimer>
#include <algorithm>

#include "designeragent/windows/structure/structure_list_area.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/keys.h"

using enum DesignerCommand;
using reporting::ElementKind;

using StructureWindowTest = PlinthTest;

// Compares the whole text of the document before and after, so an undo that restored tables but
// left their places changed would be noticed.
TEST_F(StructureWindowTest, MovesTablesWithTheKeyboardAndTakesItBack) {
    frame->Execute(showStructure);
    std::string before = Text();
    auto* canvas = frame->findChild<StructureCanvas*>();
    ASSERT_TRUE(canvas);
    EXPECT_EQ(canvas->Drawing().Joins().size(), 9u);
    EXPECT_FALSE(Document().IsModified());
    QWidget& window = *shop->Structure()->parentWidget();
    // The window is already open here, so the second showStructure has to restore it and not
    // merely find it.
    window.showMinimized();
    frame->Execute(showStructure);
    EXPECT_FALSE(window.isMinimized());

    // pressKeys is given no widget, so the focus decides who gets the keys. Tab selects an element
    // first, which the arrows with Shift then move.
    canvas->setFocus();
    pressKeys("Tab Shift+Right Shift+Down");
    EXPECT_EQ(Document().UndoName(), "Move");
    frame->Execute(arrangeTables);
    EXPECT_EQ(Document().UndoName(), "Arrange Tables");
    // Two moves by key and one arranging: three undos have to reach the starting text, and with it
    // the unmodified state.
    for (int i = 0; i < 3; i++) frame->Execute(undo);
    EXPECT_EQ(Text(), before);
    EXPECT_FALSE(Document().IsModified());
}

// Makes six different changes, keeps the text after each, then walks back and forth through them.
// One step that restores too little shows up by its name.
TEST_F(StructureWindowTest, TakesBackAndRepeatsEachChangeExactly) {
    frame->Settings().joinLineStyle = 2;
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    const reporting::Universe& universe = Document().Universe();
    // texts[i] is the text after i changes and names[i] the change that led to it. The empty first
    // name keeps both indexes in step, as the starting text has no change before it.
    std::vector<std::string> texts{Text()}, names{""};
    // Called right after a change. The text has to differ from the previous one, or the later undo
    // and redo checks would pass without proving anything.
    auto keep = [&](const char* name) {
        EXPECT_EQ(Document().UndoName(), name);
        EXPECT_NE(Text(), texts.back()) << name;
        texts.push_back(Text());
        names.push_back(name);
    };
    // Both ends are turned into pixels before the mouse is pressed, so scrolling or changes during
    // the drag can't shift the target.
    auto drag = [&](DrawingPoint from, DrawingPoint distance) {
        QPoint start = canvas->PlaceOf(from).toPoint(), end = canvas->PlaceOf(from + distance).toPoint();
        QTest::mousePress(canvas->viewport(), Qt::LeftButton, {}, start);
        QTest::mouseMove(canvas->viewport(), end);
        QTest::mouseRelease(canvas->viewport(), Qt::LeftButton, {}, end);
    };
    // Looks the table up anew and returns a copy of its box, because the drags and commands in
    // between change the drawing.
    auto boxOf = [&](const char* table) {
        return canvas->Drawing().FindTable(universe.FindTable(table)->Id())->Box();
    };

    // A little inside the upper left corner is the title, where a drag moves the table.
    drag({boxOf("region").left + 9, boxOf("region").top + 6}, {24, 96});
    keep("Move");
    // On the lower edge the same gesture resizes. Dragging up by 24 makes the table shorter.
    drag({boxOf("country").left + 9, boxOf("country").bottom}, {0, -24});
    keep("Resize");
    reporting::ElementId join =
        reporting::findJoin(universe, "customer.customer_id=orders.customer_id")->Id();
    Document().Select({{ElementKind::join, join}});
    const JoinShape& line = *canvas->Drawing().FindJoin(join);
    // Takes hold of the line at the x of its elbow, halfway down its box, and pulls it sideways.
    // The join was selected just before.
    drag({line.ends[0].elbow, line.Box().Centre().y}, {12, 0});
    keep("Move Join");
    canvas->setFocus();
    // The caret has to stand free, outside of tables, for typed letters to begin a note.
    canvas->Caret().ShowFree({24, 360});
    typeText("note");
    keep("Typing");
    frame->Execute(showColumns);
    keep("Show Columns");
    frame->Execute(arrangeTables);
    keep("Arrange Tables");

    // Stops at index 1, since undoing change i must give texts[i - 1]. With six changes the first
    // round undoes "Arrange Tables" and expects texts[5], the last expects texts[0].
    for (std::size_t i = texts.size() - 1; i > 0; i--) {
        frame->Execute(undo);
        EXPECT_EQ(Text(), texts[i - 1]) << names[i];
    }
    EXPECT_FALSE(Document().IsModified());
    // Runs the other way: the first redo has to give texts[1], the last one texts[6].
    for (std::size_t i = 1; i < texts.size(); i++) {
        frame->Execute(redo);
        EXPECT_EQ(Text(), texts[i]) << names[i];
    }
}

TEST_F(StructureWindowTest, ShowsTablesAfterArrangingThem) {
    // The 400 tables make the drawing much higher than the viewport, so that there is a middle to
    // scroll to.
    Document().Run("Insert Tables", [](reporting::Universe& universe) {
        for (int i = 0; i < 400; i++)
            universe.Tables().Add({.name = "single" + std::to_string(i), .columns = {{.name = "id"}}});
    });
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    // From halfway down, arranging could leave the view at a place where the tables no longer are.
    canvas->verticalScrollBar()->setValue(canvas->verticalScrollBar()->maximum() / 2);
    frame->Execute(arrangeTables);
    const TableShape& region = *canvas->Drawing().FindTable(Document().Universe().FindTable("region")->Id());
    // Meets is enough: a part of the table in sight will do, it needn't be seen whole.
    EXPECT_TRUE(region.Box().Meets(canvas->Visible()));
}

TEST_F(StructureWindowTest, JoinsColumnsWithTheKeyboardAlone) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    const reporting::Universe& universe = Document().Universe();
    // Gives a point within the row of a column, 12 units in from the left edge of its table.
    // Columns count from 0, so column 1 of "region" is region_name.
    auto rowOf = [&](const char* name, int column) {
        const TableShape& table = *canvas->Drawing().FindTable(universe.FindTable(name)->Id());
        return DrawingPoint{table.x + 12, table.RowCentreY(column)};
    };
    // Does with Shift and the arrows what a drag does with the mouse. It counts on 12 units for
    // each press and only goes right, so the target must not lie left of the start.
    auto join = [&](DrawingPoint from, DrawingPoint to) {
        canvas->Caret().ShowFree(from);
        // keyPress and not keyClick, which would let go of Shift after each step and end the
        // gesture too early.
        for (; from.x < to.x; from.x += 12) QTest::keyPress(canvas, Qt::Key_Right, Qt::ShiftModifier);
        for (; from.y < to.y; from.y += 12) QTest::keyPress(canvas, Qt::Key_Down, Qt::ShiftModifier);
        // Also corrects a step too far down. For a target 30 units lower, three presses of Down
        // reach 36 and one of Up goes back to 24, which is still within 12 of the target.
        for (; from.y > to.y; from.y -= 12) QTest::keyPress(canvas, Qt::Key_Up, Qt::ShiftModifier);
        // Letting go of Shift completes the gesture, as releasing the button does for the mouse.
        QTest::keyRelease(canvas, Qt::Key_Shift);
    };
    // The database that would tell the cardinality is missing.
    frame->Settings().detectsCardinalities = true;
    join(rowOf("region", 1), rowOf("country", 1));
    // Switched off again, so that later joins add no message of this kind to the counts below.
    frame->Settings().detectsCardinalities = false;
    // The missing database is told of once, and the join is made all the same.
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(Document().UndoName(), "New Join");
    EXPECT_TRUE(reporting::findJoin(universe, "region.region_name=country.country_name"));

    // A join that exists, written the other way round.
    join(rowOf("customer", 0), rowOf("orders", 1));
    EXPECT_EQ(answers->messages.size(), 2);
    // The nine joins from the start and the one between region and country. The repeated one adds
    // a message but no join.
    EXPECT_EQ(universe.Joins().Count(), 10u);

    // A further column of one side leaves the cardinality where it was.
    const reporting::Join& known = *reporting::findJoin(universe, "customer.customer_id=orders.customer_id");
    // The second point of the join's first line is a place on the join itself. Ending the gesture
    // there extends this join instead of making a new one.
    DrawingPoint line = canvas->Drawing().FindJoin(known.Id())->Lines()[0][1];
    join(rowOf("customer", 1), {line.x, line.y});
    EXPECT_EQ(Document().UndoName(), "Add Column to Join");
    // Finds which end belongs to orders, as the order of the ends isn't fixed here. The other end
    // is then 1 - orders, and the expected cardinality turns round with it.
    std::size_t orders = known->ends[0].table == universe.FindTable("orders")->Id() ? 0 : 1;
    EXPECT_EQ(known->ends[1 - orders].columns, (std::vector<std::string>{"customer_id", "customer_name"}));
    EXPECT_EQ(known->cardinality,
              orders == 0 ? reporting::Cardinality::manyToOne : reporting::Cardinality::oneToMany);

    // What was written by hand goes after a question alone.
    const std::string written = known->text + " and customer.customer_name>'M'";
    Document().Run("Edit Join", [&](reporting::Universe& changed) {
        changed.Joins().Modify(known.Id(), [&](reporting::JoinValues& values) { values.text = written; });
    });
    // The question is answered with no. The text must stay as written, and the recorded question
    // proves that it was asked at all.
    answers->confirms = false;
    join(rowOf("customer", 2), {line.x, line.y});
    EXPECT_EQ(known->text, written);
    EXPECT_FALSE(answers->questions.empty());
}

// Stretches a selection from the upper left corner by the keyboard and checks one table inside it
// and one outside.
TEST_F(StructureWindowTest, SelectsAPageOfTablesWithTheKeyboard) {
    frame->Execute(showStructure);
    // Page Down goes by the height of the viewport, which has to be settled first.
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({0, 0});
    // At 12 units a step, 60 steps make the selected area 720 units wide before Page Down gives it
    // its height.
    for (int i = 0; i < 60; i++) QTest::keyPress(canvas, Qt::Key_Right, Qt::ShiftModifier);
    QTest::keyPress(canvas, Qt::Key_PageDown, Qt::ShiftModifier);
    QTest::keyRelease(canvas, Qt::Key_Shift);
    const reporting::Universe& universe = Document().Universe();
    EXPECT_TRUE(universe.Selected().contains({ElementKind::table, universe.FindTable("employee")->Id()}));
    // A page reaches employee but not supplier. Without this check a selection of everything would
    // pass too.
    EXPECT_FALSE(universe.Selected().contains({ElementKind::table, universe.FindTable("supplier")->Id()}));
}

// F6 goes from the canvas to the list of tables, and from there out of the window to the classes.
TEST_F(StructureWindowTest, IsLeftWithTheKeyboard) {
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    StructurePane& pane = *shop->Structure();
    pane.Canvas().setFocus();
    pressKeys("F6");
    EXPECT_TRUE(pane.Views().Lists()->ViewOf(ElementKind::table).hasFocus());
    pressKeys("F6");
    EXPECT_TRUE(shop->Classes().View().hasFocus());
}

// The table is removed by a command while the mouse button still holds its lower edge.
TEST_F(StructureWindowTest, ForgetsADragWhenItsTableGoes) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    const TableShape& region = canvas->Drawing().Tables().front();
    // A copy, because region refers into the drawing and its shape goes with the table. The mouse
    // still needs the old place afterwards.
    DrawingBox box = region.Box();
    QTest::mousePress(canvas->viewport(), Qt::LeftButton, {},
                      canvas->PlaceOf({box.left + 9, box.bottom}).toPoint());
    Document().Run("Delete", [&](reporting::Universe& universe) {
        universe.Remove({{ElementKind::table, region.id}});
    });
    // Far enough below the old edge to resize the table if the drag were still alive.
    QPoint below = canvas->PlaceOf({box.left + 9, box.bottom + 60}).toPoint();
    QTest::mouseMove(canvas->viewport(), below);
    QTest::mouseRelease(canvas->viewport(), Qt::LeftButton, {}, below);
    // A drag that went on would have put a change of its own after the deletion.
    EXPECT_EQ(Document().UndoName(), "Delete");
}

// A double click on the title would change the table. In a read-only universe it has to give
// exactly one message instead.
TEST_F(StructureWindowTest, TellsThatATableOfAReadOnlyUniverseStaysAsItIs) {
    Document().isReadOnly = true;
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    DrawingBox box = canvas->Drawing().Tables().front().Box();
    QTest::mouseDClick(canvas->viewport(), Qt::LeftButton, {},
                       canvas->PlaceOf({box.left + 9, box.top + 5}).toPoint());
    EXPECT_EQ(answers->messages, QStringList{"Shop is open for reading only."});
}

// The button is pressed on a title, but the next move arrives with no button held, as happens when
// the release went to another window.
TEST_F(StructureWindowTest, ForgetsADragWhoseReleaseWentElsewhere) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    DrawingBox box = canvas->Drawing().Tables().front().Box();
    QPoint title = canvas->PlaceOf({box.left + 9, box.top + 5}).toPoint(), away = title + QPoint(60, 60);
    QTest::mousePress(canvas->viewport(), Qt::LeftButton, {}, title);
    // Built by hand so that the event says no button is down. That is how the canvas can tell that
    // it missed the release.
    QMouseEvent move(QEvent::MouseMove, away, canvas->viewport()->mapToGlobal(away), Qt::NoButton,
                     Qt::NoButton, Qt::NoModifier);
    QApplication::sendEvent(canvas->viewport(), &move);
    // The late release must not complete the move either, though it comes 60 pixels away from the
    // press.
    QTest::mouseRelease(canvas->viewport(), Qt::LeftButton, {}, away);
    EXPECT_FALSE(Document().IsModified());
}

// Both canvases show the same document, so a drag in the second has to be drawn in the first while
// it is still going on.
TEST_F(StructureWindowTest, BothPartsShowWhatIsDragged) {
    frame->Execute(showStructure);
    frame->Execute(splitStructure);
    QCoreApplication::processEvents();
    std::vector<StructureCanvas*> canvases = shop->Structure()->Views().Canvases();
    DrawingBox box = canvases[0]->Drawing().Tables().front().Box();
    // The box is in drawing units and holds for both canvases, but the pixels must come from the
    // canvas that gets the mouse, as each has its own scroll position.
    auto place = [&](int distance) {
        return canvases[1]->PlaceOf({box.left + 9 + distance, box.top + 5 + distance}).toPoint();
    };
    // Taken before the press, so that it can serve for both comparisons: different during the drag
    // and the same after Escape.
    QImage before = canvases[0]->viewport()->grab().toImage();
    QTest::mousePress(canvases[1]->viewport(), Qt::LeftButton, {}, place(0));
    QTest::mouseMove(canvases[1]->viewport(), place(48));
    EXPECT_NE(canvases[0]->viewport()->grab().toImage(), before);
    // Escape gives up the drag with the button still down. Nothing of the dragged outline may
    // remain in the other part.
    QTest::keyClick(canvases[1], Qt::Key_Escape);
    EXPECT_EQ(canvases[0]->viewport()->grab().toImage(), before);
}

// The view follows a free caret below the drawing and comes back once nothing is there any more.
TEST_F(StructureWindowTest, ScrollsAsFarAsTheCaretGoesAndBack) {
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    QScrollBar& bar = *canvas->verticalScrollBar();
    for (int i = 0; i < 90; i++) QTest::keyClick(canvas, Qt::Key_Down);
    // The view has to keep up with the caret, however far 90 steps lead beyond the first page.
    EXPECT_TRUE(canvas->viewport()->rect().contains(canvas->PlaceOf(canvas->Caret().Place()).toPoint()));
    typeText("n");
    // The note now stands where the caret was, so the view stays scrolled down to it.
    EXPECT_GT(bar.value(), 0);
    frame->Execute(undo);
    // Undo takes the note away, and with it the reason to be scrolled.
    EXPECT_EQ(bar.value(), 0);
}

// Showing a table may scroll the view to a place it would not otherwise have. A click into free
// space then clears the selection but must not make the view jump.
TEST_F(StructureWindowTest, StaysAtAClickWhereATableWasBroughtIntoSight) {
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    const reporting::ElementId table = Document().Universe().FindTable("region")->Id();
    Document().Run("Move", [&](reporting::Universe& universe) {
        universe.Tables().Modify(table, [](reporting::TableValues& values) { values.place = {5, 200}; });
    });
    Document().Select({{ElementKind::table, table}});
    canvas->ShowSelection();
    const int shown = canvas->verticalScrollBar()->value();
    // If nothing had been scrolled, the comparison at the end would hold without proving anything.
    ASSERT_GT(shown, 0);
    const QRect visible = canvas->viewport()->rect();
    // Clicks three quarters of the way down the viewport, clear of the table. At a height of 400
    // pixels this is about 300.
    QTest::mouseClick(canvas->viewport(), Qt::LeftButton, {},
                      visible.center() + QPoint(0, visible.height() / 4));
    EXPECT_FALSE(canvas->Drawing().HasSelection());
    EXPECT_EQ(canvas->verticalScrollBar()->value(), shown);
}

// With centresOnSelection set, selecting a join has to bring the tables at both of its ends into
// sight, whether it is chosen by a command or by a click.
TEST_F(StructureWindowTest, BringsWhatIsSelectedIntoSight) {
    frame->Settings().centresOnSelection = true;
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    const reporting::Join& join =
        *reporting::findJoin(Document().Universe(), "supplier.country_code=supplier_country.country_code");
    // Asks for the centres of both tables. In the drawing, end.table is an index into Tables(),
    // while in a reporting::Join it is the id of the table.
    auto areTablesVisible = [&] {
        QRectF visible = canvas->viewport()->rect();
        return std::ranges::all_of(canvas->Drawing().FindJoin(join.Id())->ends, [&](const auto& end) {
            return visible.contains(canvas->PlaceOf(canvas->Drawing().Tables()[end.table].Box().Centre()));
        });
    };
    // The tables must be out of sight at first, or selecting the join would have nothing to do.
    ASSERT_FALSE(areTablesVisible());
    Document().Select({{ElementKind::join, join.Id()}});
    EXPECT_TRUE(areTablesVisible());

    // Also when only an end of it can be seen where it is clicked.
    Document().Select({});
    // A point on the join just beside its first end, 6 units along the line.
    DrawingPoint edge = canvas->Drawing().FindJoin(join.Id())->Lines()[0][0] + DrawingPoint{6, 0};
    QScrollBar& bar = *canvas->horizontalScrollBar();
    // Puts the edge 9 pixels inside the right border of the viewport. With a width of 800 and the
    // edge at x 500, the bar goes back by 291 and the edge lands at 791.
    bar.setValue(bar.value() - canvas->viewport()->width() + int(canvas->PlaceOf(edge).x()) + 9);
    // Makes sure that the scrolling really hid a table again before the click.
    ASSERT_FALSE(areTablesVisible());
    QTest::mouseClick(canvas->viewport(), Qt::LeftButton, {}, canvas->PlaceOf(edge).toPoint());
    EXPECT_TRUE(areTablesVisible());
}

// Zooms all the way in on a selected table and checks that it is still in sight. Without this the
// view could drift away from it a little with each step.
TEST_F(StructureWindowTest, ZoomsWhereSomethingIsSelected) {
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->SetZoomIndex(0);
    for (const char* name : {"region", "order_line"}) {
        const TableShape& table = *canvas->Drawing().FindTable(Document().Universe().FindTable(name)->Id());
        Document().Select({{ElementKind::table, table.id}});
        // The loops below end only because zoomIn and zoomOut change the zoom index. If a command
        // were disabled here, the test would hang and not fail.
        canvas->ShowSelection();
        while (canvas->ZoomIndex() < DrawingView::largestZoom) frame->Execute(zoomIn);
        // The second loop then goes back to the smallest zoom, so the next table starts from the
        // same place as the first.
        EXPECT_TRUE(canvas->Visible().Contains(table.Box().Centre())) << name;
        while (canvas->ZoomIndex() > 0) frame->Execute(zoomOut);
    }
}

// showColumns acts on the selected tables, or on all of them when nothing is selected.
TEST_F(StructureWindowTest, ShowsTheSameColumnsInAllTables) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    const reporting::Universe& universe = Document().Universe();
    reporting::ElementId orders = universe.FindTable("orders")->Id();
    Document().Select({{ElementKind::table, orders}});
    frame->Execute(showColumns);
    EXPECT_EQ(canvas->Drawing().FindTable(orders)->ShownColumnCount(), 0);
    // Only orders was selected, so another table keeps its columns.
    EXPECT_EQ((*universe.FindTable("region"))->rows, reporting::TableRows::allColumns);
    Document().Select({});
    // The tables start out unequal here, since orders was changed before. They have to end up
    // equal, so it wouldn't do to switch each one on from its own state.
    frame->Execute(showColumns);
    for (const reporting::Table* table : universe.Tables())
        EXPECT_EQ((*table)->rows, universe.Tables()[0]->rows) << (*table)->name;
}

// The status shows the caret's place in steps of 12 units. From x 24 one step right leads to 36,
// which is 3, and y 600 is 50.
TEST_F(StructureWindowTest, TellsWhereTheCaretStandsUntilAJoinIsSelected) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({24, 600});
    pressKeys("Right");
    EXPECT_EQ(StatusText(), "3, 50");
    Document().Select({{ElementKind::join, Document().Universe().Joins()[1].Id()}});
    // With a join selected there is no caret to tell of, so the old text has to go.
    EXPECT_EQ(StatusText(), "");
}

// Scrolling may reuse what is already painted. This compares such a picture, pixel by pixel, with
// one painted completely at the same place.
TEST_F(StructureWindowTest, ShowsTheSameScrolledAsPaintedAnew) {
    frame->Settings().joinLineStyle = 3;
    frame->Settings().cardinalityNotation = 3;
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->SetZoomIndex(7);
    auto picture = [&] {  // without the edges, where Qt draws halves of letters otherwise
        return canvas->viewport()->grab(canvas->viewport()->rect().adjusted(20, 0, -20, 0)).toImage();
    };
    // The result isn't needed, but the canvas has to be painted once before there is anything to
    // scroll.
    picture();
    // Goes both ways, so that the newly uncovered strip lies once on the right and once on the
    // left.
    for (int way : {37, 150, -60}) {
        QScrollBar& bar = *canvas->horizontalScrollBar();
        bar.setValue(bar.value() + way);
        QImage scrolled = picture();
        // Painted anew without moving, so any difference comes from the scrolling.
        canvas->Repaint();
        EXPECT_EQ(scrolled, picture()) << way;
    }
}

// With two rows shown, the columns of a table scroll within its box. The position belongs to each
// table and outlives a change of selection.
TEST_F(StructureWindowTest, ScrollsTheColumnsOfALongTable) {
    frame->Settings().shownColumnCount = 2;
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    reporting::ElementId orders = Document().Universe().FindTable("orders")->Id();
    Document().Select({{ElementKind::table, orders}});
    pressKeys("Down Down PgDown");
    // The last two rows are now shown, 3 and 4 counted from 0.
    EXPECT_EQ(canvas->Drawing().FindTable(orders)->FirstRow(), 3);
    reporting::ElementId country = Document().Universe().FindTable("country")->Id();
    Document().Select({{ElementKind::table, country}});
    // Another table has a position of its own and still begins at its first row.
    EXPECT_EQ(canvas->Drawing().FindTable(country)->FirstRow(), 0);
    Document().Select({{ElementKind::table, orders}});
    EXPECT_EQ(canvas->Drawing().FindTable(orders)->FirstRow(), 3);
    // Scrolling within a table is a matter of the view and makes no change to the document.
    EXPECT_FALSE(Document().IsModified());
    pressKeys("Ctrl+Shift+Down");
    EXPECT_EQ(canvas->Drawing().FindTable(orders)->ShownColumnCount(), 3);
    // A third row is shown, but there are none below. The first row goes back from 3 to 2, so that
    // the last one stays at the lower edge: 2 + 3 is again 5.
    EXPECT_EQ(canvas->Drawing().FindTable(orders)->FirstRow(), 2);
}

// Deleting a table takes along its alias and the joins of both. One undo has to bring everything
// back.
TEST_F(StructureWindowTest, DeletesATableWithItsAliasAndJoins) {
    frame->Execute(showStructure);
    frame->findChild<StructureCanvas*>()->setFocus();
    Document().Select({{ElementKind::table, Document().Universe().FindTable("country")->Id()}});
    frame->Execute(clear);
    EXPECT_EQ(Document().Universe().Tables().Count(), 8u);
    // Three of the nine joins led to the table or its alias.
    EXPECT_EQ(Document().Universe().Joins().Count(), 6u);
    frame->Execute(undo);
    EXPECT_EQ(Document().Universe().Joins().Count(), 9u);
}

// Edits a join by its formula: first with a table name that doesn't exist, then with a column that
// does.
TEST_F(StructureWindowTest, ChangesAJoinInTheFormulaBar) {
    frame->Execute(showStructure);
    const reporting::Join& join = Document().Universe().Joins()[1];
    Document().Select({{ElementKind::join, join.Id()}});
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");

    // A refused text stays, and so does the selection.
    Document().formula.Type("custmer.city=country.country_name");
    EXPECT_THROW(Document().formula.Accept(), reporting::UniverseError);
    // Selecting something else accepts the pending text first, so it is refused for the same
    // reason and nothing is left half done.
    EXPECT_THROW(Document().Select({}), reporting::UniverseError);
    EXPECT_EQ(Document().formula.Text(), "custmer.city=country.country_name");
    EXPECT_NE(Document().formula.Refusal(), "");
    // The join itself keeps its old text until a formula is accepted.
    EXPECT_EQ(join->text, "customer.country_code=country.country_code");

    Document().formula.Type("customer.city=country.country_name");
    Document().formula.Accept();
    EXPECT_EQ(join->ends[0].columns, std::vector<std::string>{"city"});
    // Only the column at one end has changed, and the cardinality stays as it was.
    EXPECT_EQ(join->cardinality, reporting::Cardinality::manyToOne);
    EXPECT_EQ(Document().UndoName(), "Edit Join");
    frame->Execute(undo);
    // The join is still selected, so the formula bar has to follow the undo.
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");
}

// Leaves a wrong formula for three places in turn: the classes, the canvas and the list of joins.
// Each time there must be one message, the typed text must stay and the focus must return.
TEST_F(StructureWindowTest, AWrongFormulaIsToldOfAndStaysWhenItIsLeft) {
    frame->Settings().checksSqlOnOk = true;
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    const reporting::Join& join = Document().Universe().Joins()[1];
    auto& joins = frame->findChild<StructureListArea*>()->ViewOf(ElementKind::join);
    QWidget* const places[] = {&shop->Classes(), frame->findChild<StructureCanvas*>(), &joins};
    for (QWidget* place : places) {
        // Needed in each round, as the round before may have left another window in front.
        frame->Execute(showStructure);
        Document().Select({{ElementKind::join, join.Id()}});
        frame->Execute(editFormula);
        pressKeys("End");
        typeText("x");
        // The x at the end turns country_code into country_codex, a column that doesn't exist.
        const std::string typed = join->text + "x";
        // Counts start anew for each place. Otherwise messages of the round before would be
        // included.
        answers->messages.clear();
        place->setFocus();
        EXPECT_EQ(answers->messages.size(), 1) << place->metaObject()->className();
        // The click that led away does nothing else, and the user is back in the formula bar.
        QTest::mouseClick(frame->findChild<StructureCanvas*>()->viewport(), Qt::LeftButton, {}, {3, 3});
        // Lets whatever the click has queued run first, so a second message would be counted below
        // and the focus has settled.
        QCoreApplication::processEvents();
        EXPECT_EQ(answers->messages.size(), 1);
        FormulaEdit& edit = frame->findChild<FormulaBar*>()->Edit();
        EXPECT_TRUE(edit.hasFocus());
        EXPECT_EQ(edit.text().toStdString(), typed);
        EXPECT_EQ(join->text, "customer.country_code=country.country_code");
        frame->Execute(editItem);  // opens no dialog in front of it
        EXPECT_EQ(answers->messages.size(), 2);
        // Escape gives the typed text up. Only then can the next round select and edit the join
        // again.
        pressKeys("Escape");
        EXPECT_EQ(edit.text().toStdString(), join->text);
    }
}

TEST_F(StructureWindowTest, AJoinChosenInTheListIsInTheFormulaBarWhateverElseIsSelected) {
    // Something is selected among the classes too, which must not keep the chosen join out of the
    // formula bar.
    Tree().Select(Class("Geography"));
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    QListView& joins = shop->Structure()->Views().Lists()->ViewOf(ElementKind::join);
    joins.setFocus();
    joins.setCurrentIndex(joins.model()->index(1, 0));
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");
    EXPECT_TRUE(frame->StateOf(editFormula).isEnabled);

    // What can't be left is chosen again, and told of once.
    Document().formula.Type("wrong");
    joins.setCurrentIndex(joins.model()->index(2, 0));
    // The list is set right only after the refusal, so the events have to run before its selection
    // is read.
    QCoreApplication::processEvents();
    EXPECT_EQ(joins.selectionModel()->selectedIndexes(), QModelIndexList{joins.model()->index(1, 0)});
    EXPECT_EQ(answers->messages.size(), 1);
    // Drops the refused text, which would otherwise still be pending when the test ends.
    Document().formula.Cancel();
}

// Follows a note from its first letter through undo, cut and paste, then checks a second one at
// the edge of the drawing.
TEST_F(StructureWindowTest, TypesNotesAndTakesThemBackWhole) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({24, 600});
    typeText("abc+ ");
    // A reference to the list in the document, so it shows the state after each command without
    // being fetched again.
    const auto& notes = Document().Universe().Notes();
    ASSERT_EQ(notes.Count(), 1u);
    EXPECT_EQ(notes[0]->text, "abc+ ");
    frame->Execute(undo);
    // Five letters typed in a row make one undo step, and the note goes with them.
    EXPECT_EQ(notes.Count(), 0u);
    frame->Execute(redo);
    EXPECT_EQ(notes[0]->text, "abc+ ");

    canvas->Caret().PutAt({24, 600});
    // Selects "ab" from the start of the note, so that the cut leaves "c+ " with its space at the
    // end.
    pressKeys("Home Shift+Right Shift+Right");
    frame->Execute(cut);
    EXPECT_EQ(notes[0]->text, "c+ ");
    pressKeys("End");
    frame->Execute(paste);
    EXPECT_EQ(notes[0]->text, "c+ ab");
    EXPECT_EQ(Document().UndoName(), "Paste");
    // Escape leaves the text, but the note stays selected as a whole.
    pressKeys("Escape");
    EXPECT_EQ(Document().Universe().Selected(), (reporting::Selection{{ElementKind::note, notes[0].Id()}}));

    Document().Select({});
    canvas->Caret().ShowFree({2400, 0});  // at the upper edge
    typeText("above");
    ASSERT_EQ(notes.Count(), 2u);
    EXPECT_EQ(notes[1]->text, "above");
    // A note begun at the very top must be moved down as far as needed, since nothing may lie
    // above 0.
    EXPECT_GE(canvas->Drawing().Notes()[1].Box().top, 0);
}

// Copies two tables, the join between them and a note. The originals remain, so the pasted tables
// become aliases with a 2 after their names.
TEST_F(StructureWindowTest, PastesTablesWithJoinsAndNotesAsAliases) {
    frame->resize(1600, 1000);  // so that both tables have room, however wide the letters are
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({24, 600});
    typeText("n");
    const reporting::Universe& universe = Document().Universe();
    Document().Select(
        {{ElementKind::table, universe.FindTable("customer")->Id()},
         {ElementKind::table, universe.FindTable("orders")->Id()},
         {ElementKind::join, reporting::findJoin(universe, "orders.customer_id=customer.customer_id")->Id()},
         {ElementKind::note, universe.Notes()[0].Id()}});
    frame->Execute(copy);
    canvas->Caret().ShowFree({0, 1200});
    frame->Execute(paste);
    const reporting::Table* alias = universe.FindTable("orders2");
    ASSERT_TRUE(alias);
    EXPECT_EQ((*alias)->aliasOf, universe.FindTable("orders")->Id());
    // The pasted join has to connect the two aliases and not lead back to the originals.
    EXPECT_TRUE(reporting::findJoin(universe, "orders2.customer_id=customer2.customer_id"));
    ASSERT_EQ(universe.Notes().Count(), 2u);
    DrawingBox pastedBox = *canvas->Drawing().BoxOfSelection();  // whose corner can be seen
    EXPECT_TRUE(
        canvas->viewport()->rect().contains(canvas->PlaceOf({pastedBox.left, pastedBox.top}).toPoint()));
    // They stand to each other as before.
    const StructureDrawing& drawing = canvas->Drawing();
    // The distance between the two notes is the measure. If both tables are shifted by just as
    // much, the group has kept its arrangement.
    DrawingPoint shift{drawing.Notes()[1].x - drawing.Notes()[0].x,
                       drawing.Notes()[1].y - drawing.Notes()[0].y};
    for (const char* table : {"orders", "customer"}) {
        DrawingBox original = drawing.FindTable(universe.FindTable(table)->Id())->Box();
        DrawingBox pasted = drawing.FindTable(universe.FindTable(table + std::string("2"))->Id())->Box();
        EXPECT_EQ(pasted.left, original.left + shift.x) << table;
        EXPECT_EQ(pasted.top, original.top + shift.y) << table;
    }
    // Two tables, a join and a note: what was pasted is selected in place of the originals.
    EXPECT_EQ(universe.Selected().size(), 4u);
}

// After a cut the names are free again, so the tables return under their own names and with their
// join, not as aliases.
TEST_F(StructureWindowTest, TablesThatAreCutAndPastedKeepTheJoinsBetweenThem) {
    frame->Execute(showStructure);
    const reporting::Universe& universe = Document().Universe();
    Document().Select({{ElementKind::table, universe.FindTable("orders")->Id()},
                       {ElementKind::table, universe.FindTable("customer")->Id()}});
    frame->Execute(cut);
    EXPECT_FALSE(findJoin(universe, "orders.customer_id=customer.customer_id"));
    auto* canvas = frame->findChild<StructureCanvas*>();
    // The caret is placed after the cut, so it decides where the tables go.
    canvas->Caret().ShowFree({240, 1200});
    frame->Execute(paste);
    EXPECT_TRUE(findJoin(universe, "orders.customer_id=customer.customer_id"));
    auto cornerOfPasted = [&] {
        const DrawingBox pasted = *canvas->Drawing().BoxOfSelection();
        return DrawingPoint{pasted.left, pasted.top};
    };
    EXPECT_EQ(cornerOfPasted(), (DrawingPoint{240, 1200}));
    // This time the caret is placed before the cut and must not decide. The tables go back to
    // where they were cut.
    canvas->Caret().ShowFree({0, 0});
    frame->Execute(cut);
    frame->Execute(paste);
    EXPECT_EQ(cornerOfPasted(), (DrawingPoint{240, 1200})) << "they come back to their place";
    frame->Execute(cut);
    // Takes the name in capitals while the table is cut. Names are the same whatever their case,
    // so the pasted table has to become orders2.
    Document().Run("Insert Table",
                   [](reporting::Universe& changed) { changed.Tables().Add({.name = "ORDERS"}); });
    frame->Execute(paste);
    EXPECT_TRUE(universe.FindTable("orders2")) << "its name is taken";
}

// Checks both directions: a selection in the document marks its row in the list, and a row chosen
// in the list becomes the selection.
TEST_F(StructureWindowTest, ListsFollowTheDrawingAndLeadIt) {
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    StructureListArea& lists = *shop->Structure()->Views().Lists();
    QListView& joins = lists.ViewOf(ElementKind::join);
    const reporting::Universe& universe = Document().Universe();
    Document().Select({{ElementKind::join, universe.Joins()[2].Id()}});
    EXPECT_EQ(joins.selectionModel()->selectedIndexes(), QModelIndexList{joins.model()->index(2, 0)});

    // What is selected in other lists stays selected, but isn't deleted with it.
    reporting::ElementReference table{ElementKind::table, universe.FindTable("orders")->Id()};
    Document().Select({table});
    joins.setFocus();
    joins.setCurrentIndex(joins.model()->index(4, 0));
    // Holds kind and id rather than the join itself, so it can still be asked about after the
    // deletion.
    reporting::ElementReference chosen{ElementKind::join, universe.Joins()[4].Id()};
    EXPECT_EQ(universe.Selected(), (reporting::Selection{chosen, table}));
    frame->Execute(clear);
    EXPECT_FALSE(universe.Exists(chosen));
    EXPECT_TRUE(universe.Exists(table));
    // One of the nine joins is gone, and its row with it.
    EXPECT_EQ(joins.model()->rowCount(), 8);
}

// The table is selected before the lists exist. They have to scroll to it when they open, not just
// when the selection changes.
TEST_F(StructureWindowTest, ListsOpenAtWhatIsSelected) {
    frame->Execute(showStructure);
    Document().Select({{ElementKind::table, Document().Universe().FindTable("supplier_country")->Id()}});
    frame->Execute(showStructureLists);
    // Positions and heights of rows can be relied on only once the list has been laid out.
    QCoreApplication::processEvents();
    QListView& tables = shop->Structure()->Views().Lists()->ViewOf(ElementKind::table);
    QRect selected = tables.visualRect(tables.selectionModel()->selectedIndexes().front());
    EXPECT_GE(selected.top(), 0);
    EXPECT_LE(selected.bottom(), tables.viewport()->height());
}

TEST_F(StructureWindowTest, ATableChosenInTheListIsSeenAndRenamed) {
    // Placed far away from the other tables, so that it can't be in sight unless the canvas
    // scrolls.
    Document().Run("Insert Tables", [](reporting::Universe& universe) {
        universe.Tables().Add({.name = "far", .columns = {{.name = "id"}}, .place = {{300, 300}}});
    });
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    QCoreApplication::processEvents();
    StructureCanvas& canvas = shop->Structure()->Canvas();
    const reporting::Universe& universe = Document().Universe();
    reporting::ElementReference join{ElementKind::join, universe.Joins()[0].Id()};
    Document().Select({join});  // elsewhere, and stays selected
    QListView& tables = shop->Structure()->Views().Lists()->ViewOf(ElementKind::table);
    tables.setFocus();
    QAbstractItemModel& names = *tables.model();
    // match looks from the first row on. If there were no such name, value(0) would give an
    // invalid index and not crash.
    tables.setCurrentIndex(names.match(names.index(0, 0), Qt::DisplayRole, "far").value(0));
    EXPECT_TRUE(Document().Universe().Selected().contains(join));
    DrawingPoint place = canvas.Drawing().FindTable(universe.FindTable("far")->Id())->Box().Centre();
    EXPECT_TRUE(canvas.viewport()->rect().contains(canvas.PlaceOf(place).toPoint()));

    // F2 opens a modal dialog that holds the test up until it closes. The timer has to be running
    // before that, so it can fill in the dialog from within its event loop.
    QTimer typing;
    QObject::connect(&typing, &QTimer::timeout, [&] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        // The timer also fires before the dialog is open and after it has closed, and then has
        // nothing to do.
        if (!dialog) return;
        dialog->findChild<QLineEdit*>("name")->setText("near");
        dialog->accept();
    });
    typing.start(1);
    QCoreApplication::processEvents();  // commands follow the selection
    pressKeys("F2");
    EXPECT_TRUE(universe.FindTable("near"));
}

// Tab goes round the tables, joins and notes, and Backtab goes the other way.
TEST_F(StructureWindowTest, TabVisitsTablesJoinsAndNotes) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({24, 600});
    typeText("note");
    Document().Select({{ElementKind::table, Document().Universe().Tables()[3].Id()}});
    reporting::Selection visited, all = canvas->Drawing().AllElements();
    // As many presses as there are elements: to reach them all, Tab may neither skip one nor visit
    // one twice.
    for (std::size_t i = 0; i < all.size(); i++) {
        pressKeys("Tab");
        // merge takes the elements out of its argument, so it is given a copy and the document
        // keeps its selection.
        visited.merge(reporting::Selection(Document().Universe().Selected()));
    }
    EXPECT_EQ(visited, all);
    pressKeys("Tab Backtab");
    // After the full round the start is selected again. One step forward and one back must return
    // to it.
    EXPECT_EQ(Document().Universe().Selected().begin()->id, Document().Universe().Tables()[3].Id());

    // The free caret stops where a join crosses its line.
    const JoinShape& join = canvas->Drawing().Joins()[0];
    Document().Select({});
    // Starts at the left edge, at the height of the middle of a join, so that moving right along
    // this line meets a join.
    canvas->Caret().ShowFree({0, join.Box().Centre().y});
    auto isOnJoin = [&] {
        auto element = canvas->Drawing().ElementAt(canvas->Caret().Place());
        return element && element->kind == ElementKind::join;
    };
    // At most ten presses, so a caret that stops nowhere makes the test fail and not run on.
    for (int i = 0; i < 10 && !isOnJoin(); i++) pressKeys("Tab");
    EXPECT_TRUE(isOnJoin());
}

// Saves a divided window, starts the program again and expects the same parts, zooms and scroll
// position.
TEST_F(StructureWindowTest, IsDividedAndScrolledAsBeforeWhenOpenedAgain) {
    frame->Execute(showStructure);
    frame->Execute(splitStructure);
    QCoreApplication::processEvents();
    auto canvases = shop->Structure()->Views().Canvases();
    ASSERT_EQ(canvases.size(), 2u);
    // Two different zooms, so that parts restored in the wrong order would be noticed.
    canvases[0]->SetZoomIndex(8);
    canvases[1]->SetZoomIndex(7);
    canvases[0]->horizontalScrollBar()->setValue(123);
    // Read back, because the bar limits a value that is beyond its range.
    int scrolled = canvases[0]->horizontalScrollBar()->value();
    EXPECT_GT(scrolled, 0);
    // Dividing, zooming and scrolling don't count as changes to the document.
    EXPECT_FALSE(Document().IsModified());
    frame->Execute(save);
    StartProgram();
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    // The structure window has to open along with the universe, without showStructure.
    ASSERT_TRUE(shop->Structure());
    QCoreApplication::processEvents();
    // Fetched again, as the earlier pointers belong to the window from before the restart.
    canvases = shop->Structure()->Views().Canvases();
    ASSERT_EQ(canvases.size(), 2u);
    EXPECT_EQ(canvases[0]->ZoomIndex(), 8);
    EXPECT_EQ(canvases[1]->ZoomIndex(), 7);
    // One pixel of difference is allowed for rounding between saving and opening.
    EXPECT_NEAR(canvases[0]->horizontalScrollBar()->value(), scrolled, 1);
}

TEST_F(StructureWindowTest, ListsAreFilteredAndEditedByTheKeyboardToo) {
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    StructureListArea& lists = *shop->Structure()->Views().Lists();
    QAbstractItemModel& joins = *lists.ViewOf(ElementKind::join).model();
    const reporting::Universe& universe = Document().Universe();
    Document().Select({{ElementKind::table, universe.FindTable("region")->Id()}});
    frame->Execute(listJoinsOfTables);
    // Only the joins of the selected table are listed, and region has one.
    EXPECT_EQ(joins.rowCount(), 1);
    frame->Execute(listTablesOfJoins);  // two lists never follow each other
    // Switching on the other direction switches the first off, so the joins are listed in full
    // again.
    EXPECT_EQ(joins.rowCount(), 9);

    EXPECT_FALSE(frame->StateOf(editItem).isEnabled);
    Document().Select({{ElementKind::join, universe.Joins()[0].Id()}});
    EXPECT_EQ(frame->StateOf(editItem).menuText, "Join Propertie&s...");
    // Now the tables follow the join: just the two at its ends are left.
    EXPECT_EQ(lists.ViewOf(ElementKind::table).model()->rowCount(), 2);
    lists.ViewOf(ElementKind::join).setFocus();
    std::size_t joinCount = universe.Joins().Count();
    // With the focus in the list, cut works on a join alone.
    frame->Execute(cut);
    EXPECT_EQ(universe.Joins().Count(), joinCount - 1);
    // The same selection of a single join, but with the focus in the canvas.
    shop->Structure()->Views().Canvas().setFocus();
    Document().Select({{ElementKind::join, universe.Joins()[0].Id()}});
    EXPECT_FALSE(frame->StateOf(cut).isEnabled);  // where it could only delete
    EXPECT_TRUE(frame->StateOf(clear).isEnabled);
}

// Needs no frame, only the lists themselves on the document. At first the second list is three
// times as wide as the first.
TEST_F(StructureWindowTest, ListsKeepTheProportionsOfTheirWidths) {
    StructureListArea lists(Document());
    lists.resize(700, 150);
    lists.show();
    EXPECT_NEAR(lists.sizes()[1], 3 * lists.sizes()[0], 5);
    lists.setSizes({200, 300, 200});
    // Twice the width should double each list: 200 becomes 400 and 300 becomes 600. A few pixels
    // of tolerance are left for the handles between them.
    lists.resize(1400, 150);
    EXPECT_NEAR(lists.sizes()[0], 400, 5);
    EXPECT_NEAR(lists.sizes()[1], 600, 5);
}
