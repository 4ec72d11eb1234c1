/*
 * Drives the dialogs and browsers for joins, tables, aliases and values against a copy of the shop
 * database. Dialogs come from shop->Dialogs(), from a frame command that leaves them among the
 * frame's children, or straight from their constructor. The tests find controls by name, accept or
 * reject, and then compare the universe, the name of the next undo step and the messages,
 * questions and results gathered in answers. Menus and modal editors block their caller while they
 * are open, so a timer set beforehand has to work them.
 */
#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QDropEvent>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTableView>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

#include "designeragent/catalogue/table_records.h"
#include "designeragent/windows/catalogue/database_tree.h"
#include "designeragent/windows/catalogue/table_browser_dialog.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/joins/join_browser_dialog.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "designeragent/windows/tables/alias_dialog.h"
#include "designeragent/windows/tables/view_values_dialog.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;
using enum DesignerCommand;

class StructureDialogsTest : public PlinthTest {
protected:
    StructureDialogsTest() {
        std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
        // The canvas and its drawing, which many tests read, belong to the structure pane that
        // this command shows.
        frame->Execute(showStructure);
    }

    const Universe& Shop() { return Document().Universe(); }
};

TEST_F(StructureDialogsTest, HaveNoFaults) {
    const StructureDialogs& dialogs = shop->Dialogs();
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.JoinDialog(Shop().Joins()[0].Id()); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.NewJoinDialog(); }), "");
    // The dialogs for renaming and counting are given no id and go by the selection, so a table
    // has to be selected before they are made.
    Document().Select({{ElementKind::table, Shop().Tables()[0].Id()}});
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.RenameDialog(); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.CountDialog(); }), "");
    auto makeAliasDialog = [&] { return std::make_unique<AliasDialog>(nullptr, Document(), "region", true); };
    EXPECT_EQ(faultsAtAllFontSizes(makeAliasDialog), "");
}

TEST_F(StructureDialogsTest, EditAJoin) {
    // With this setting accept() checks the text first. The country table has no column town, so
    // the dialog reports it and the universe keeps its text.
    frame->Settings().checksSqlOnOk = true;
    // The reference is read again after the edit, so modifying a join must leave the Join object
    // where it is.
    const Join& join = Shop().Joins()[1];
    ASSERT_EQ(join->text, "customer.country_code=country.country_code");
    std::string before = Text();
    auto dialog = shop->Dialogs().JoinDialog(join.Id());
    auto& text = findControl<QPlainTextEdit>(*dialog, "text");
    text.undo();
    EXPECT_EQ(text.toPlainText().toStdString(), join->text) << "nothing was typed yet";
    text.setPlainText("customer.city=country.town");
    dialog->accept();
    EXPECT_NE(answers->messages.value(0).indexOf("town"), -1);
    EXPECT_EQ(Text(), before);

    // The check button reports the same fault as accept() did, which makes two messages. Text that
    // passes adds to the results instead.
    findControl<QPushButton>(*dialog, "check").click();
    EXPECT_EQ(answers->messages.size(), 2);
    text.setPlainText("customer.city=country.country_name");
    findControl<QPushButton>(*dialog, "check").click();
    EXPECT_EQ(answers->results.size(), 1);
    dialog->accept();
    // The columns of the ends are worked out from the text: "customer.city=country.country_name"
    // gives city for the first end.
    EXPECT_EQ(join->ends[0].columns, std::vector<std::string>{"city"});
    EXPECT_EQ(Document().UndoName(), "Edit Join");
    frame->Execute(undo);
    EXPECT_EQ(Text(), before);

    // Accepting a dialog in which nothing was changed must not add an undo step. The edit above
    // was undone already, so the name is empty.
    dialog = shop->Dialogs().JoinDialog(join.Id());
    dialog->accept();
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(StructureDialogsTest, KeepAComparisonForFurtherJoinsOnceAJoinHasIt) {
    // Each case types a join with "=" and then picks a comparison by its index. Rejecting keeps 0.
    // Picking 2 but typing "=" over it also keeps 0, because the stored join doesn't have the
    // comparison that was picked. Picking 3 and accepting keeps 3. The setting lasts from case to
    // case, so the one that changes it comes last.
    const struct {
        int chosen;
        const char* typedLater;
        bool isStored;
        unsigned kept;
    } cases[] = {{2, nullptr, false, 0},
                 {2, "orders.order_date=customer.customer_since", true, 0},
                 {3, nullptr, true, 3}};
    for (const auto& [chosen, typedLater, isStored, kept] : cases) {
        auto dialog = shop->Dialogs().NewJoinDialog();
        auto& text = findControl<QPlainTextEdit>(*dialog, "text");
        text.setPlainText("orders.order_date=customer.customer_since");
        findControl<QComboBox>(*dialog, "comparison").setCurrentIndex(chosen);
        if (typedLater) text.setPlainText(typedLater);
        isStored ? dialog->accept() : dialog->reject();
        EXPECT_EQ(frame->Settings().defaultJoinOperator, kept) << text.toPlainText().toStdString();
    }
}

TEST_F(StructureDialogsTest, NeverRunTheTextOfAJoin) {
    auto dialog = shop->Dialogs().NewJoinDialog();
    auto& text = findControl<QPlainTextEdit>(*dialog, "text");
    // The order matters: the second text needs the region table for its result, so it would fail
    // if the first had been run. The first is refused with a message.
    for (const char* typed :
         {"region.region_id=1; DROP TABLE region", "region.region_id=country.region_id"}) {
        text.setPlainText(typed);
        findControl<QPushButton>(*dialog, "check").click();
    }
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(answers->results.size(), 1);  // the table is still there
}

TEST_F(StructureDialogsTest, InsertTablesAgainAndRenameThem) {
    ElementId region = Shop().FindTable("region")->Id();
    Document().Select({{ElementKind::table, region}});
    // The name region is taken, so the copy is an alias called region2 that points back to the id
    // of the original.
    frame->Execute(duplicateTables);
    const Table* alias = Shop().FindTable("region2");
    ASSERT_TRUE(alias);
    EXPECT_EQ((*alias)->aliasOf, region);
    const StructureDrawing& drawing = shop->Structure()->Canvas().Drawing();
    DrawingBox box = drawing.FindTable(alias->Id())->Box();
    // The new table needs a place of its own: its box may not meet the box of another table.
    for (const TableShape& table : drawing.Tables())
        EXPECT_TRUE(table.id == alias->Id() || !table.Box().Meets(box)) << table.name;

    // No id is passed, so this relies on duplicateTables leaving the new alias selected.
    auto dialog = shop->Dialogs().RenameDialog();
    // Another table is called country already. The dialog refuses with a message and stays usable
    // for a second try.
    findControl<QLineEdit>(*dialog, "name").setText("country");
    dialog->accept();
    EXPECT_EQ(answers->messages.size(), 1);
    findControl<QLineEdit>(*dialog, "name").setText("part of the world");
    dialog->accept();
    EXPECT_EQ((*alias)->name, "part of the world");
    // Two undos take back the renaming and the alias. Nothing is left after them, so the refused
    // name added no step.
    frame->Execute(undo);
    frame->Execute(undo);
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(StructureDialogsTest, CallTheWayOutWhatItIs) {
    // While more tables follow, there is a Cancel button and leaving the dialog stops the whole
    // insertion. For the last table there is none, and leaving only skips that table.
    for (bool moreFollow : {true, false}) {
        AliasDialog dialog(nullptr, Document(), "region", moreFollow);
        auto* ends = dialog.findChild<QDialogButtonBox*>();
        EXPECT_EQ(ends->button(QDialogButtonBox::Cancel) != nullptr, moreFollow);
        dialog.reject();
        EXPECT_EQ(dialog.answer.choice, moreFollow ? AliasAnswer::Choice::stop : AliasAnswer::Choice::skip);
    }
}

TEST_F(StructureDialogsTest, StandStillWhenACardinalityComesAndGoes) {
    // All cardinalities are cleared first, so the dialog opens without one and the clicks below
    // make it appear.
    Document().Run("Forget", [](Universe& changed) {
        for (const Join* join : changed.Joins())
            changed.Joins().Modify(join->Id(), [](JoinValues& values) { values.cardinality = {}; });
    });
    auto dialog = shop->Dialogs().JoinDialog(Shop().Joins()[0].Id());
    dialog->show();
    auto places = [&] {
        // Pending layout work has to be done before measuring, or the old places would be read and
        // a jump missed.
        QCoreApplication::processEvents();
        QList<QRect> all{dialog->geometry()};
        for (const char* name : {"leftIsMany", "detect", "rightIsOne", "text", "isDotted"}) {
            auto& control = findControl<QWidget>(*dialog, name);
            // Positions are taken relative to the dialog. Its own geometry comes first in the
            // list, so growing or moving shows up too.
            all << QRect(control.mapTo(dialog.get(), QPoint()), control.size());
        }
        return all;
    };
    const QList<QRect> before = places();
    findControl<QRadioButton>(*dialog, "leftIsMany").click();
    findControl<QRadioButton>(*dialog, "rightIsOne").click();
    // The sentence must really have appeared, otherwise unchanged places would prove nothing.
    EXPECT_NE(findControl<QLabel>(*dialog, "sentence").text(), "");
    EXPECT_EQ(places(), before);
    findControl<QGroupBox>(*dialog, "cardinality").setChecked(false);
    EXPECT_EQ(places(), before);
}

TEST_F(StructureDialogsTest, InsertTablesOfTheDatabase) {
    Document().Run("Delete", [](Universe& changed) {
        // One table is now missing from the universe and the other is still there, so a single
        // insertion covers both a plain table and an alias.
        changed.Remove({{ElementKind::table, changed.FindTable("order_line")->Id()}});
    });
    frame->Settings().detectsJoinsOnInsert = frame->Settings().createsClassesForTables = true;
    frame->Execute(showTableBrowser);
    auto* browser = frame->findChild<TableBrowserDialog*>();
    ASSERT_TRUE(browser);
    auto& tree = findControl<QTreeWidget>(*browser, "tables");
    for (const char* name : {"order_line", "region"})
        tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive)[0]->setSelected(true);
    findControl<QPushButton>(*browser, "insert").click();
    // Only region is asked about, because a table of that name exists. It arrives as the alias
    // region2, while order_line keeps its own name.
    EXPECT_EQ(answers->questions, QStringList{"region"});
    const Table* inserted = Shop().FindTable("order_line");
    ASSERT_TRUE(inserted);
    EXPECT_EQ((*inserted)->columns.size(), 5u);
    EXPECT_EQ((*inserted)->columns[0].key, ColumnKey::foreign);
    EXPECT_TRUE((*Shop().FindTable("region2"))->IsAlias());
    EXPECT_EQ(Document().UndoName(), "Insert Tables");
    EXPECT_FALSE(shop->Structure()->Canvas().Caret().IsShown());  // keys are for the new tables
    // The join comes from detectsJoinsOnInsert and the object below from createsClassesForTables.
    // Both belong to the one step "Insert Tables".
    EXPECT_TRUE(findJoin(Shop(), "order_line.order_id=orders.order_id"));
    EXPECT_TRUE(Shop().FindObject("order_line", "discount"));

    // Looking into a table lists its columns.
    QTreeWidgetItem* region = tree.findItems("region", Qt::MatchExactly | Qt::MatchRecursive)[0];
    region->setExpanded(true);
    EXPECT_EQ(region->childCount(), 2);
    EXPECT_EQ(faultsOf(*browser), "");
}

// To the caret, then beside what is selected. The drawing places the others.
TEST_F(StructureDialogsTest, InsertTablesWhereTheUserIs) {
    // insert() below looks a table up by its own name. If the table were still there, the new one
    // would be an alias and the place of the old one would be returned.
    for (const char* table : {"order_line", "region", "product", "customer"}) {
        Document().Run("Delete", [&](Universe& changed) {
            changed.Remove({{ElementKind::table, changed.FindTable(table)->Id()}});
        });
    }
    frame->Execute(showStructure);
    StructureCanvas& canvas = shop->Structure()->Canvas();
    int unit = int(frame->Settings().gridUnit);
    // Boxes are measured in drawing units and places in grid steps, hence the division. Five steps
    // under the lowest edge is free space: with a unit of 12 and a bottom of 240 it is row 25.
    int below = canvas.Drawing().Bounds().bottom / unit + 5;
    frame->Execute(showTableBrowser);
    auto* browser = frame->findChild<TableBrowserDialog*>();
    ASSERT_TRUE(browser);
    auto insert = [&](const char* name) {
        auto& tree = findControl<QTreeWidget>(*browser, "tables");
        tree.clearSelection();
        tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive)[0]->setSelected(true);
        findControl<QPushButton>(*browser, "insert").click();
        return (*Shop().FindTable(name))->place;
    };
    // The caret takes drawing units, so column 3 is 3 * unit. The table lands on exactly that grid
    // place.
    canvas.Caret().ShowFree({3 * unit, below * unit});
    EXPECT_EQ(insert("region"), (GridPoint{3, below}));
    // The caret is used up by the insertion. If it stayed, the next table would go to it and not
    // beside the selection.
    EXPECT_FALSE(canvas.Caret().IsShown());
    // The selection is the table just inserted. The next one starts two steps right of its edge in
    // the same row, so an edge at 15 gives column 17.
    int right = canvas.Drawing().BoxOfSelection()->right / unit;
    EXPECT_EQ(insert("order_line"), (GridPoint{right + 2, below}));
    // With neither caret nor selection the drawing chooses the place, which has to be under the
    // row used so far.
    Document().Select({});
    EXPECT_GT(insert("product")->y, below);
}

TEST_F(StructureDialogsTest, MakeClassesOfTablesThatAreDroppedOnTheTree) {
    TableBrowserDialog browser(*shop);
    // The browser is constructed here and not opened by the command, so the test has to load the
    // tables itself.
    ASSERT_TRUE(browser.Load());
    auto& tables = findControl<DatabaseTree>(browser, "tables");
    tables.findItems("region", Qt::MatchExactly | Qt::MatchRecursive)[0]->setSelected(true);
    TableData data(tables.Contents(), tables.ChosenTables());
    EXPECT_EQ(data.text(), "region");

    // Dropping on the tree asks for classes by itself, so they must be made even though this
    // setting is off.
    frame->Settings().createsClassesForTables = false;
    auto& model = dynamic_cast<ClassTreeModel&>(*shop->Classes().View().model());
    // Row 1 with an invalid parent means between the first and second classes at the top level, so
    // the new class gets index 1.
    ASSERT_TRUE(model.canDropMimeData(&data, Qt::CopyAction, 1, 0, {}));
    model.dropMimeData(&data, Qt::CopyAction, 1, 0, {});
    ASSERT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Insert Tables"; }));
    ElementReference added = Class("region2");  // the structure has the table already
    EXPECT_EQ(Tree().Items().IndexOf(added), 1u);
    EXPECT_EQ(Tree().Current(), added);
    // The object has to select from the alias region2. Naming region would read from the other
    // table in the structure.
    EXPECT_EQ((*Shop().FindObject("region2", "region_name"))->select, "region2.region_name");
}

TEST_F(StructureDialogsTest, TakeTablesOutOfAnotherDesigner) {
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    StructureCanvas& canvas = shop->Structure()->Canvas();
    auto drop = [&](const std::string& table) {
        // Only the record format is set, so the canvas can't rely on a TableData object. The data
        // is gone when the lambda returns, so whatever is inserted later must have been read by
        // then.
        QMimeData dragged;  // as it comes from another program
        dragged.setData(TableData::type, QByteArray::fromStdString(writeTableRecords({{"", "", table}})));
        QPointF place = canvas.PlaceOf({24, canvas.Drawing().Bounds().bottom + 60});
        QDragEnterEvent enter(place.toPoint(), Qt::CopyAction, &dragged, Qt::LeftButton, {});
        // The events are sent by hand, so the entering that comes before a drop has to be sent
        // too. Both go to the viewport, which receives the mouse and drag events of a scroll area.
        QCoreApplication::sendEvent(canvas.viewport(), &enter);
        EXPECT_TRUE(enter.isAccepted());
        QDropEvent dropped(place, Qt::CopyAction, &dragged, Qt::LeftButton, {});
        QCoreApplication::sendEvent(canvas.viewport(), &dropped);
    };
    drop("region");
    ASSERT_TRUE(QTest::qWaitFor([&] { return Document().UndoName() == "Insert Tables"; }));
    EXPECT_TRUE(Shop().FindTable("region2"));  // the structure has the table already
    // An unknown table ends in a message. It is the first one, so dropping region gave none.
    drop("nowhere");
    ASSERT_TRUE(QTest::qWaitFor([&] { return !answers->messages.isEmpty(); }));
    EXPECT_EQ(answers->messages.front(), "The database of this universe has no table nowhere.");
}

TEST_F(StructureDialogsTest, TellWhenADatabaseHasNoTables) {
    folder.Write("shop.db");  // an empty file is a database without tables
    TableBrowserDialog browser(*shop);
    // Having no tables is no failure to load: Load() returns true and the user is told in a
    // message.
    ASSERT_TRUE(browser.Load());
    EXPECT_EQ(answers->messages.join('|').toStdString(), textAboutNoTables);
}

TEST_F(StructureDialogsTest, KeepValuesFromUsersWhoMayNotSeeThem) {
    TableBrowserDialog browser(*shop);
    ASSERT_TRUE(browser.Load());
    auto& tree = findControl<QTreeWidget>(browser, "tables");
    tree.setCurrentItem(tree.topLevelItem(0));
    auto menu = [&] {
        QStringList entries;
        // The menu blocks the signal below until it is closed. The timer has to be set first; it
        // fires while the menu is open, notes the entries and closes it, and only then can menu()
        // return.
        QTimer::singleShot(0, [&] {
            auto* shown = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            for (const QAction* entry : shown->actions())
                entries << (entry->isEnabled() ? entry->text() : "no " + entry->text());
            shown->close();
        });
        Q_EMIT tree.customContextMenuRequested(tree.visualItemRect(tree.topLevelItem(0)).center());
        return entries.join(", ");
    };
    Rights& rights = Application::Current()->rights;
    EXPECT_EQ(menu(), "Show &Values, &Insert");
    // Right 93 governs Show Values: greyed leaves the entry but disables it, which is noted as "no
    // ", and hidden takes it out of the menu.
    rights.Set(93, RightLevel::greyed);
    EXPECT_EQ(menu(), "no Show &Values, &Insert");
    rights.Set(93, RightLevel::hidden);
    EXPECT_EQ(menu(), "&Insert");
    // The frame's command obeys the same right, even with a table selected.
    Document().Select({{ElementKind::table, Shop().Tables()[0].Id()}});
    EXPECT_FALSE(frame->StateOf(showValues).isEnabled);
}

TEST_F(StructureDialogsTest, ProposeJoinsWithoutChangingTheUniverse) {
    // Taking two joins away leaves at least two for the browser to propose.
    Document().Run("Delete", [](Universe& changed) {
        for (const char* text :
             {"orders.employee_id=employee.employee_id", "product.supplier_id=supplier.supplier_id"})
            changed.Remove({{ElementKind::join, findJoin(changed, text)->Id()}});
    });
    std::string before = Text();
    frame->Execute(showJoinBrowser);
    auto* browser = frame->findChild<JoinBrowserDialog*>();
    ASSERT_TRUE(browser);
    auto& joins = findControl<QTreeWidget>(*browser, "joins");
    const StructureDrawing& drawing = shop->Structure()->Canvas().Drawing();
    int proposals = joins.topLevelItemCount();
    ASSERT_GE(proposals, 2);
    EXPECT_EQ(drawing.ProposedJoins().size(), std::size_t(joins.selectedItems().size()));
    // Making an item current narrows the selection to it. The drawing shows just the selected
    // proposals, so one is left, and the text of the universe stays as it was.
    joins.setCurrentItem(joins.topLevelItem(0));
    EXPECT_EQ(drawing.ProposedJoins().size(), 1u);
    EXPECT_EQ(Text(), before);

    // This adds to the selection, so two joins are inserted. They leave the list and make up for
    // the two deleted, which gives nine again.
    joins.topLevelItem(1)->setSelected(true);
    findControl<QPushButton>(*browser, "insert").click();
    EXPECT_EQ(Shop().Joins().Count(), 9u);
    EXPECT_EQ(joins.topLevelItemCount(), proposals - 2);
    EXPECT_EQ(Document().UndoName(), "Insert Joins");
    EXPECT_EQ(faultsOf(*browser), "");
    browser->close();
    // Closing only schedules the deletion of the browser. Sending the deferred deletions carries
    // it out, after which the drawing must hold no proposals.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(drawing.ProposedJoins().empty());
}

TEST_F(StructureDialogsTest, CountRows) {
    const Table& region = *Shop().FindTable("region");
    Document().Select({{ElementKind::table, region.Id()}});
    auto dialog = shop->Dialogs().CountDialog();
    findControl<QRadioButton>(*dialog, "isFixed").setChecked(true);
    // The number is far above 2147483647, the largest 32-bit int. It is refused with a message,
    // and the dialog can still be used.
    findControl<QLineEdit>(*dialog, "number").setText("99999999999");
    dialog->accept();
    EXPECT_EQ(answers->messages.size(), 1);
    // Counting asks the database, where region has four rows. Accepting also turns on the display
    // of row counts.
    findControl<QRadioButton>(*dialog, "countsAll").setChecked(true);
    dialog->accept();
    EXPECT_EQ(region->rowCount, 4);
    EXPECT_TRUE(frame->Settings().areRowCountsShown);
}

TEST_F(StructureDialogsTest, ShowValuesUntilTheirTableIsGone) {
    ElementId region = Shop().FindTable("region")->Id();
    shop->Dialogs().ShowValues(region);
    // QPointer turns null when the window is destroyed, so the checks at the end can't touch a
    // deleted object.
    QPointer<ViewValuesDialog> window = frame->findChild<ViewValuesDialog*>();
    ASSERT_TRUE(window);
    auto& values = findControl<QTableView>(*window, "values");
    EXPECT_EQ(values.model()->columnCount(), 2);
    // A second call reuses the open window and narrows it to one column. The model is fetched anew
    // for each check, as it may have been replaced.
    shop->Dialogs().ShowValues(region, "region_name");
    EXPECT_EQ(values.model()->columnCount(), 1);
    EXPECT_EQ(frame->findChildren<ViewValuesDialog*>().size(), 1);

    Document().Run("Rename", [&](Universe& changed) {
        // The two tables swap names in one call; one after the other, the first new name would
        // collide with a table that still has it. The window follows the id, so its title now says
        // country.
        reporting::renameTables(changed,
                                {{region, "country"}, {Shop().FindTable("country")->Id(), "region"}});
    });
    EXPECT_EQ(window->windowTitle(), "Values of region_name in country");

    Document().Run("Delete", [&](Universe& changed) { changed.Remove({{ElementKind::table, region}}); });
    // Once the table is deleted, the window may be gone or only hidden. The deferred deletion that
    // follows settles it.
    EXPECT_TRUE(!window || !window->isVisible());
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(window);
}

TEST_F(StructureDialogsTest, TheSqlEditorChangesTheJoinInTheDialog) {
    auto dialog = shop->Dialogs().JoinDialog(Shop().Joins()[1].Id());
    dialog->show();
    for (const char* typed : {"customr.city=country.country_name", "customer.city=country.country_name"}) {
        // The click below blocks while the editor is open, so the timer is set first and runs
        // inside that call. This also keeps typed valid for the lambda. A failed ASSERT leaves
        // only the lambda, not the test.
        QTimer::singleShot(0, [&] {
            auto* editor = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(editor);
            EXPECT_EQ(faultsOf(*editor), "");
            findControl<QPlainTextEdit>(*editor, "text").setPlainText(typed);
            findControl<QPushButton>(*editor, "check").click();
            editor->accept();
        });
        findControl<QPushButton>(*dialog, "editSql").click();
        // The editor hands its text over even when the check complained, as with "customr".
        EXPECT_EQ(findControl<QPlainTextEdit>(*dialog, "text").toPlainText(), typed);
    }
    EXPECT_EQ(answers->messages.size(), 2);  // by the check, and for the columns that can't be shown
    EXPECT_EQ(answers->results.size(), 1);
    // The customer table is named first in the text, yet its columns are in the right list: the
    // sides of the dialog needn't follow the text.
    EXPECT_EQ(findControl<QListWidget>(*dialog, "rightColumns").selectedItems()[0]->text(), "city");
}

TEST_F(StructureDialogsTest, KeepWhatWasTypedForAJoin) {
    const QString typed = "customer.city = country.country_name";
    auto dialog = shop->Dialogs().NewJoinDialog();
    dialog->show();
    // Keys go to the active window, so without this the typing below would be lost.
    ASSERT_TRUE(IsActive(dialog.get()));
    auto& text = findControl<QPlainTextEdit>(*dialog, "text");
    auto& columns = findControl<QListWidget>(*dialog, "leftColumns");
    text.setFocus();
    pressKeys("Ctrl+A");
    typeText(typed);
    columns.setFocus();
    columns.setCurrentRow(0);  // by a stray click
    // Choosing a column writes the text anew from the lists.
    EXPECT_NE(text.toPlainText(), typed);
    text.setFocus();
    // One Ctrl+Z must bring back the typed text with its spaces. The rewriting therefore has to be
    // a single step in the editor's history, which setPlainText() would clear.
    pressKeys("Ctrl+Z");
    EXPECT_EQ(text.toPlainText(), typed);
}

TEST_F(StructureDialogsTest, AskBeforeAChoiceReplacesTheTextOfAJoin) {
    const reporting::ElementId id = Shop().Joins()[1].Id();
    auto text = [&] { return (*Shop().Joins().Find(id))->text; };
    // The added condition can't be expressed by choosing columns, so a choice would lose it. That
    // is what the question is about.
    const std::string chosen = text(), written = chosen + " and customer.city<>'Rome'";
    const struct {
        std::string text;
        const char* keys;  // typed ahead, as soon as the dialog is there
        bool isColumnChosen, confirms;
        int questions;
        // In the first three cases the text has the extra condition. A column chosen and refused
        // leaves it, one confirmed replaces it, and typing alone asks nothing and changes nothing.
        // Text that the lists can express is replaced without a question in the last case.
        bool isReplaced;
    } cases[] = {{written, "", true, false, 1, false},
                 {written, "", true, true, 1, true},
                 {written, "o", false, true, 0, false},
                 {chosen, "o", false, true, 0, false},
                 {chosen, "", true, false, 0, true}};
    for (const auto& test : cases) {
        // Some cases leave another text behind, so each one starts by writing its own.
        Document().Run("Write", [&](Universe& changed) {
            changed.Joins().Modify(id, [&](auto& join) { join = withText(changed, join, test.text); });
        });
        answers->questions.clear();
        answers->confirms = test.confirms;
        auto dialog = shop->Dialogs().JoinDialog(id);
        dialog->show();
        ASSERT_TRUE(IsActive(dialog.get()));
        typeText(test.keys);
        auto& columns = findControl<QListWidget>(*dialog, "leftColumns");
        // The row picked must differ from the current one, or nothing would change: from row 1 it
        // goes to 2, from any other to 1.
        if (test.isColumnChosen) columns.setCurrentRow(columns.currentRow() == 1 ? 2 : 1);
        dialog->accept();
        EXPECT_EQ(answers->questions.size(), test.questions) << test.text;
        EXPECT_EQ(answers->questions.join(' ').contains(QString::fromStdString(written)), test.questions > 0);
        EXPECT_EQ(text() != test.text, test.isReplaced) << test.text;
        // Only a refused question keeps the dialog open after accept(), so that the user can go on
        // editing.
        EXPECT_EQ(dialog->isVisible(), test.questions && !test.confirms);
    }
}
