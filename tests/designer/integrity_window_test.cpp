/*
 * Runs the integrity check of a universe against real databases and tests the dialogs for its
 * options and its report. shop->Integrity() starts the check, keeps the options and hands out the
 * report, which emits finished at the end; the tests have to run the event loop to receive it.
 * What was found is read from the model behind the tree view "results", mostly by the text of a
 * line. Some tests change the document or stop the server while the report is open, because it has
 * to cope with both.
 */
#include <QApplication>
#include <QCheckBox>
#include <QElapsedTimer>
#include <QLabel>
#include <QPushButton>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QTreeView>

#include "designeragent/windows/check/integrity_options_dialog.h"
#include "designeragent/windows/check/integrity_report_dialog.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "tests/designer/plinth_test.h"
#include "tests/postgres_server.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;

namespace {

class IntegrityWindowTest : public PlinthTest {
protected:
    // The copy keeps the example unchanged when a test alters the database. Copying throws if
    // there is a shop.db already, so each test needs a working directory without one.
    IntegrityWindowTest() { std::filesystem::copy(root / "examples/shop/shop.db", "shop.db"); }

    // Starts a check and waits up to 20 seconds for its end. The spy is created after the start,
    // so this relies on finished being emitted later, from the event loop, and not within the
    // call.
    void Check() {
        shop->Integrity().Check(false);
        ASSERT_TRUE(QSignalSpy(Report(), &IntegrityReportDialog::finished).wait(20000));
    }
    IntegrityReportDialog* Report() { return shop->Integrity().Report(); }
    QTreeView& Results() { return findControl<QTreeView>(*Report(), "results"); }
    // Searches all levels of the results for a line with exactly this text and gives the first, or
    // an invalid index if there is none. The report must exist.
    QModelIndex Find(const QString& text) {
        QAbstractItemModel& model = *Results().model();
        QModelIndexList found =
            model.match(model.index(0, 0), Qt::DisplayRole, text, 1, Qt::MatchExactly | Qt::MatchRecursive);
        return found.isEmpty() ? QModelIndex() : found.first();
    }
};

}  // namespace

TEST_F(IntegrityWindowTest, HaveNoFaults) {
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<IntegrityOptionsDialog>(*shop); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<IntegrityReportDialog>(*shop); }), "");
}

TEST_F(IntegrityWindowTest, ShowsWhatWasFoundAndOutlivesIt) {
    const Join& last = Document().Universe().Joins()[6];  // at the right end of the drawing
    ElementId join = last.Id();
    // Id and text are copied because the join is deleted further down, while its line in the
    // report is still looked up by this text.
    QString text = QString::fromStdString(last->text);
    ElementReference city = Object("Customers", "City");
    Document().Run("Break", [&](Universe& universe) {
        universe.Contexts().Add({.name = "Empty"});
        universe.Objects().Modify(city.id, [](ObjectValues& values) { values.select = "customer.town"; });
    });
    Check();
    Results().setCurrentIndex(Find(text));
    EXPECT_EQ(Document().Universe().Selected(), (Selection{{ElementKind::join, join}}));
    ASSERT_TRUE(shop->Structure());
    QApplication::processEvents();  // it opens with its own view first
    StructureCanvas& canvas = shop->Structure()->Canvas();
    // The join is at the right end, so the canvas must have scrolled to show it.
    EXPECT_GT(canvas.horizontalScrollBar()->value(), 0);

    // The tree is switched away from objects, so that Return on the finding has to bring it back
    // before City can be current.
    Tree().Show(TreeMode::conditions);
    QModelIndex objects = Find("Objects: 1 finding");
    ASSERT_TRUE(objects.isValid());
    // The findings are children of the line that counts them; this is the first and only one.
    Results().setCurrentIndex(objects.model()->index(0, 0, objects));
    Results().setFocus();
    QTest::keyClick(&Results(), Qt::Key_Return);
    EXPECT_TRUE(Report()->isVisible());
    EXPECT_EQ(Tree().Current(), city);
    ASSERT_TRUE(shop->Classes().Sheets().Sheet());
    EXPECT_EQ(shop->Classes().Sheets().Sheet()->Item(), city);

    Document().Run("Delete", [&](Universe& universe) { universe.Remove({{ElementKind::join, join}}); });
    Results().setCurrentIndex(objects);
    // The report keeps the line of the deleted join. Choosing it must say that the element is gone
    // instead of looking for it in the drawing.
    Results().setCurrentIndex(Find(text));
    EXPECT_EQ(findControl<QLabel>(*Report(), "state").text(), "This element no longer exists.");
    shop->Integrity().Check(false);  // closing the program ends it
}

TEST_F(IntegrityWindowTest, StopsWhileTheRowsOfALargeTableAreCompared) {
    // The view yields 500 million rows, so that comparing them takes long enough to be
    // interrupted.
    ASSERT_EQ(
        std::system("sqlite3 shop.db 'CREATE VIEW visit AS WITH RECURSIVE numbers(place) AS (SELECT 1 "
                    "UNION ALL SELECT place + 1 FROM numbers LIMIT 500000000) SELECT place FROM numbers'"),
        0);
    QString join = "visit.place=region.region_id";
    Document().Run("Add", [&](Universe& universe) {
        ElementId visit = universe.Tables().Add({.name = "visit", .columns = {{.name = "place"}}}).Id();
        ElementId region = universe.FindTable("region")->Id();
        universe.Joins().Add({.text = join.toStdString(),
                              .ends = {JoinEnd{visit, {"place"}}, JoinEnd{region, {"region_id"}}}});
        // A join without cardinality gives the check something to find before it comes to the new
        // join, which stands last. That is the one finding counted below.
        universe.Joins().Modify(universe.Joins()[0].Id(),
                                [](JoinValues& values) { values.cardinality = Cardinality::unknown; });
    });
    CheckOptions options;
    // With the other checks off, nothing but cardinalities can delay the moment waited for.
    options.isOn.fill(false);
    options.isOn[std::size_t(Check::cardinalities)] = true;
    IntegrityReportDialog report(*shop);
    // The dialog lives on the stack, so closing it must not delete it.
    report.setAttribute(Qt::WA_DeleteOnClose, false);
    QSignalSpy finished(&report, &IntegrityReportDialog::finished);
    report.RunIntegrityCheck(options);
    QAbstractItemModel& model = *findControl<QTreeView>(report, "results").model();
    auto lastLine = [&] { return model.index(model.rowCount() - 1, 0).data().toString(); };
    // Escape may only be sent once the comparison of the large view has begun; sent earlier, it
    // would test something else.
    ASSERT_TRUE(QTest::qWaitFor([&] { return lastLine() == "Checking " + join; }, 20000));
    EXPECT_EQ(model.rowCount(model.index(0, 0)), 1);  // what was found until then
    QTest::keyClick(&findControl<QTreeView>(report, "results"), Qt::Key_Escape);
    ASSERT_TRUE(finished.wait(5000));
    EXPECT_EQ(lastLine(), "Stopped");
}

TEST_F(IntegrityWindowTest, LivesWithAServerThatRefusesItOrDoesNotAnswer) {
    PostgresServer server("CREATE TABLE region (region_id INT PRIMARY KEY)\n", "secret");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Document().Run("Connect", [&](Universe& universe) {
        universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.connectionText = server.ConnectionText(); });
    });
    // The answers are used up in turn: the first check gets the wrong password and can check
    // nothing, the second connects. This database has only the table region, so customer is
    // reported as missing.
    answers->passwords = {"wrong", "secret"};
    Check();
    EXPECT_TRUE(Find("Not checked: Structure, Objects, Joins, Conditions, Cardinalities").isValid());
    Check();
    EXPECT_TRUE(Find("customer: not in the database").isValid());

    // From here on the server accepts no work but doesn't refuse it either, so the check hangs
    // while connecting. Closing the report must not wait for that.
    server.Freeze();
    shop->Integrity().Check(false);
    ASSERT_TRUE(QTest::qWaitFor([&] { return Find("Connecting to the database").isValid(); }, 5000));
    QElapsedTimer clock;
    clock.start();
    Report()->close();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !Report(); }, 5000));
    EXPECT_LT(clock.elapsed(), 5000);  // drivers wait for minutes
}

TEST_F(IntegrityWindowTest, KeepsItsOptionsWithTheUniverse) {
    auto click = [](QDialog& dialog, const char* box) { findControl<QCheckBox>(dialog, box).click(); };
    {
        IntegrityOptionsDialog dialog(*shop);
        auto& master = findControl<QCheckBox>(dialog, "master");
        auto& ok = *findControl<QDialogButtonBox>(dialog, "ends").button(QDialogButtonBox::Ok);
        EXPECT_EQ(master.checkState(), Qt::Checked);
        click(dialog, "loops");
        EXPECT_EQ(master.checkState(), Qt::PartiallyChecked);
        EXPECT_TRUE(ok.isEnabled());
        // A click on the partly checked master box clears all boxes, and the next one ticks them
        // all. With nothing ticked there is nothing to check, so OK is disabled.
        master.click();
        EXPECT_EQ(master.checkState(), Qt::Unchecked);
        EXPECT_FALSE(ok.isEnabled());
        master.click();
        EXPECT_EQ(master.checkState(), Qt::Checked);
        master.click();
        // Everything is off at this point, so these clicks leave exactly structure and loops on,
        // the first and sixth entries of isOn below.
        click(dialog, "structure");
        click(dialog, "loops");
        findControl<QAbstractButton>(dialog, "thorough").click();
        dialog.accept();
    }
    // Changed options don't mark the document as modified, yet Save must write them with the
    // universe.
    EXPECT_FALSE(Document().IsModified());
    ASSERT_TRUE(shop->Save());
    frame->Execute(DesignerCommand::closeUniverse);
    // Closing ended the old window, so shop has to be set again before the helpers, which all go
    // through it, can be used.
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    CheckOptions options{.isOn = {true, false, false, false, false, true, false}, .isThorough = true};
    EXPECT_EQ(shop->Integrity().Options(), options);
    Check();
    // One top line for each of the two checks that are on.
    EXPECT_EQ(Results().model()->rowCount(), 2);
    EXPECT_TRUE(Find("Structure: nothing found").isValid());
}

TEST_F(IntegrityWindowTest, OpensWithTheUniverseWhenTheUserWantsIt) {
    EXPECT_FALSE(Report());
    shop->Integrity().SetOptions({.isOn = {true, false, false, false, false, false, false}});
    ASSERT_TRUE(shop->Save());
    frame->Execute(DesignerCommand::closeUniverse);
    // Must be set before the universe is opened, as it is opening that starts the check.
    frame->Settings().checksIntegrityAfterOpen = true;
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    ASSERT_TRUE(Report());
    auto endOfCheck = [this] { return QSignalSpy(Report(), &IntegrityReportDialog::finished).wait(20000); };
    ASSERT_TRUE(endOfCheck());
    const int checked = Results().model()->rowCount();
    // The universe was saved with only the first check on, so more than one line shows that the
    // check after opening isn't limited to those options. "again" must repeat the same checks and
    // give as many lines.
    EXPECT_GT(checked, 1);

    findControl<QPushButton>(*Report(), "again").click();
    ASSERT_TRUE(endOfCheck());
    EXPECT_EQ(Results().model()->rowCount(), checked);
}
