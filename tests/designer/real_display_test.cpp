// What only a display can show: a mouse that drags, and the clipboard between two programs.

#include <QProcess>
#include <QTest>

#include "designeragent/windows/catalogue/table_browser_dialog.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/joins/join_browser_dialog.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/files/universe_file.h"
#include "reporting/universe/join_text.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/virtual_display.h"

using namespace reporting;

// Each test here starts with HasDisplay and goes on only if that is true. In an ordinary run the
// test calls itself in a second program on a virtual display, and the result of that program
// becomes its own. The mouse and the keys come from xdotool, so the windows must really be visible
// at the places that are computed for it.
class RealDisplayTest : public PlinthTest {
protected:
    // Runs this test once more, in a program that has a display. There it answers true.
    bool HasDisplay() const {
        // Ends the recursion: the second program is started with this platform and so runs the
        // test body itself.
        if (QGuiApplication::platformName() == "xcb") return true;
        // Declared before the process, so it is destroyed after it and the display outlasts the
        // program that draws on it.
        VirtualDisplay display;
        const auto* test = testing::UnitTest::GetInstance()->current_test_info();
        QProcess program;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("QT_QPA_PLATFORM", "xcb");
        environment.insert("DISPLAY", QString::fromStdString(display.Name()));
        program.setProcessEnvironment(environment);
        program.setWorkingDirectory(QString::fromStdString(root));
        program.start(QCoreApplication::applicationFilePath(),
                      {QString("--gtest_filter=%1.%2").arg(test->test_suite_name(), test->name())});
        // The limit covers the whole test in the second program, including its own waiting for
        // xdotool and for the document.
        EXPECT_TRUE(program.waitForFinished(60'000));
        // A program of GoogleTest ends with 0 only if its tests passed. Otherwise its output is
        // shown here, as the failure itself happened over there.
        EXPECT_EQ(program.exitCode(), 0) << program.readAll().toStdString();
        return false;
    }
    // The program goes on meanwhile.
    static QString Do(const QString& actions) {
        QProcess xdotool;
        // Each word becomes an argument of its own, so the actions must be separated by exactly
        // one space, and no argument can contain one.
        xdotool.start("xdotool", actions.split(' '));
        // Waits while events are still handled. The mouse acts on windows of this same program,
        // which would not notice it during a blocking wait.
        EXPECT_TRUE(QTest::qWaitFor([&] { return xdotool.state() == QProcess::NotRunning; }, 30'000));
        return xdotool.readAll().trimmed();
    }
    QString PlaceOf(const QString& item) { return PlaceOf(item, shop->Classes().View()); }
    static QString PlaceOf(const QString& item, const QTreeView& view) {
        // Looks through all levels and takes the first exact match. The row must be expanded and
        // in sight, since a hidden one has an empty rectangle and the mouse would go to a wrong
        // place.
        QModelIndexList found = view.model()->match(view.model()->index(0, 0), Qt::DisplayRole, item, 1,
                                                    Qt::MatchExactly | Qt::MatchRecursive);
        EXPECT_EQ(found.size(), 1) << item.toStdString();
        // xdotool moves the mouse in coordinates of the screen, not of the widget.
        QPoint place = view.viewport()->mapToGlobal(view.visualRect(found.value(0)).center());
        return QString("mousemove %1 %2").arg(place.x()).arg(place.y());
    }
};

TEST_F(RealDisplayTest, TheMouseDragsAnObjectToAnotherClass) {
    if (!HasDisplay()) return;
    QTreeView& view = shop->Classes().View();
    view.expandAll();
    QModelIndex customers = dynamic_cast<ClassTreeModel&>(*view.model()).IndexOf(Class("Customers"));
    // Collapsed on purpose, as the test also wants to see the class opened by the drop. It comes
    // before the places are computed, because it shifts the rows below.
    view.collapse(customers);
    ElementReference region = Object("Geography", "Region");
    // The first 20 pixels are more than Qt needs to begin a drag. The pauses let the program
    // follow, and the last pixel gives the target one more move before the button is released.
    Do(PlaceOf("Region") + " mousedown 1 sleep 0.1 mousemove_relative 0 20 sleep 0.1 " +
       PlaceOf("Customers") + " sleep 0.2 mousemove_relative 1 0 sleep 0.2 mouseup 1");
    EXPECT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Move"; }));
    // The reference from before the move is still the same, so the object was moved and not
    // copied.
    EXPECT_EQ(Object("Customers", "Region"), region);
    EXPECT_TRUE(view.isExpanded(customers));
}

TEST_F(RealDisplayTest, TablesOfTheDatabaseBecomeClassesInTheTree) {
    if (!HasDisplay()) return;
    std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
    // The table is taken out of the universe first, so that the drop has something new to insert.
    Document().Run("Delete", [](Universe& changed) {
        changed.Remove({{ElementKind::table, changed.FindTable("order_line")->Id()}});
    });
    frame->Execute(DesignerCommand::showTableBrowser);
    auto* browser = frame->findChild<TableBrowserDialog*>();
    ASSERT_TRUE(browser);
    QPoint beside = shop->Classes().mapToGlobal(shop->Classes().rect().topRight());
    // Placed to the right of the tree, so that the browser doesn't cover the class on which the
    // table is dropped.
    browser->move(beside + QPoint(20, 0));
    ASSERT_TRUE(QTest::qWaitForWindowExposed(browser));
    Do(PlaceOf("order_line", *browser->findChild<QTreeView*>()) +
       " mousedown 1 sleep 0.1 mousemove_relative 0 -20 sleep 0.1 " + PlaceOf("Measures") +
       " sleep 0.2 mousemove_relative 1 0 sleep 0.2 mouseup 1");
    EXPECT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Insert Tables"; }));
    // The table becomes a class of its own name, with an object for its column.
    EXPECT_TRUE(Document().Universe().FindObject("order_line", "quantity"));
}

TEST_F(RealDisplayTest, TheMouseDragsAProposedJoinIntoTheStructure) {
    if (!HasDisplay()) return;
    std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
    // Serves both to find the join in the universe and to find its row in the browser, so it must
    // be written as the browser shows it.
    const char* text = "orders.employee_id=employee.employee_id";
    Document().Run("Delete", [&](Universe& changed) {
        changed.Remove({{ElementKind::join, findJoin(changed, text)->Id()}});
    });
    frame->Execute(DesignerCommand::showJoinBrowser);
    auto* browser = frame->findChild<JoinBrowserDialog*>();
    ASSERT_TRUE(browser);
    // Puts the two lower right corners together, which leaves the upper left of the drawing free
    // for the drop.
    browser->move(frame->geometry().bottomRight() - browser->rect().bottomRight());
    ASSERT_TRUE(QTest::qWaitForWindowExposed(browser));
    StructureCanvas& canvas = shop->Structure()->Canvas();
    // The join must land on empty ground, so the test stops if an element already lies there.
    ASSERT_FALSE(canvas.Drawing().ElementAt(canvas.PointAt({4, 4})));
    const QPoint place = canvas.viewport()->mapToGlobal(QPoint(4, 4));
    Do(PlaceOf(text, *browser->findChild<QTreeView*>()) +
       " mousedown 1 sleep 0.1 mousemove_relative 0 -20 sleep 0.1 " +
       QString("mousemove %1 %2").arg(place.x()).arg(place.y()) +
       " sleep 0.2 mousemove_relative 1 0 sleep 0.2 mouseup 1");
    EXPECT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Insert Joins"; }));
    EXPECT_TRUE(findJoin(Document().Universe(), text));
}

TEST_F(RealDisplayTest, TheMouseDragsATableIntoTheOtherViewOfTheDrawing) {
    if (!HasDisplay()) return;
    frame->Execute(DesignerCommand::showStructure);
    frame->Execute(DesignerCommand::splitStructure);
    std::vector<StructureCanvas*> views = shop->Structure()->Views().Canvases();
    // The second view needs its final size before places in it are computed.
    ASSERT_TRUE(QTest::qWaitFor([&] { return views[1]->isVisible() && views[1]->height() > 100; }));
    const StructureDrawing& drawing = views[0]->Drawing();
    ElementId region = Document().Universe().FindTable("region")->Id();
    // A copy from before the move, against which the new position is compared.
    DrawingBox box = drawing.FindTable(region)->Box();
    auto placeIn = [](StructureCanvas& view, DrawingPoint point) {
        QPoint place = view.viewport()->mapToGlobal(view.PlaceOf(point).toPoint());
        return QString("mousemove %1 %2").arg(place.x()).arg(place.y());
    };
    // The table is held 20 to the right of its left edge and dropped 48 further right. The hold is
    // kept, so the left edge goes from box.left to box.left + 48.
    DrawingPoint title{box.left + 20, box.top + 6}, free{title.x + 48, 12};
    Do(placeIn(*views[0], title) + " mousedown 1 sleep 0.1 mousemove_relative 0 20 sleep 0.1 " +
       placeIn(*views[1], free) + " sleep 0.2 mousemove_relative 1 0 sleep 0.2 mouseup 1");
    EXPECT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Move"; }));
    EXPECT_EQ(drawing.FindTable(region)->x, box.left + 48);
}

TEST_F(RealDisplayTest, AnotherProgramPastesWhatIsCopiedHere) {
    if (!HasDisplay()) return;
    Tree().Select(Class("Geography"));
    frame->Execute(DesignerCommand::copy);
    QString other = QString::fromStdString(folder.Path("Other.universe"));
    UniverseFile().Save(other.toStdString());
    QProcess program;
    program.start(QCoreApplication::applicationDirPath() + "/plinth", {other});
    QString number = QString::number(program.processId());
    // Asked again until it holds, because the window of the other program appears only after a
    // while. Without the focus the keys below would go elsewhere.
    auto hasFocus = [&] {
        Do("search --all --onlyvisible --pid " + number + " --name ^Plinth windowfocus");
        return Do("getwindowfocus getwindowpid") == number;
    };
    EXPECT_TRUE(QTest::qWaitFor(hasFocus, 20'000));
    // Under X11 the copied data stays with the program that copied it, so this one has to keep
    // handling events while the other pastes.
    Do("key ctrl+v ctrl+s");
    // Reads the saved file afresh at each try, so it proves that the class arrived with its
    // objects and was stored.
    EXPECT_TRUE(QTest::qWaitFor(
        [&] { return UniverseFile(other.toStdString()).Universe().FindObject("Geography", "Region"); },
        10'000));
    // The other program would stay open by itself. Waiting for its end keeps the process object
    // from being destroyed while it still runs.
    program.kill();
    program.waitForFinished();
}
