/*
 * Walks the creation wizard through its pages as a user would, pressing buttons and keys, and
 * checks the draft universe, the summary text and the questions asked on the way. The pages come
 * in the order start, connection and name, strategies if asked for, classes, measures if there are
 * any to choose, summary. Messages are collected in `answers`, whose `confirms` is the reply to
 * the next question, so a test sets it before the step that asks. A few tests leave the wizard
 * aside and fill a tree directly.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <fstream>

#include "designeragent/windows/strategies/candidate_tree.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "designeragent/windows/wizard/draft_tree.h"
#include "reporting/connections/connection_list.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"
#include "windows/help/help_window.h"

using namespace reporting;

namespace {

// Connections are stored before the wizard is built. Tests that need other connections or another
// font therefore change those first and then replace `wizard` with a new one.
class CreationWizardTest : public PlinthTest {
protected:
    CreationWizardTest() {
        // Relative names and `folder.Path` must mean the same place, so the working directory has
        // to be the temporary folder. Working on a copy lets a test add a view or empty the
        // database.
        std::filesystem::copy(root / "examples/shop/shop.db", "shop.db");
        std::filesystem::copy(root / "examples/shop/strategies", folder.Path("config/orx/strategies"));
        reporting::ConnectionList().Store("", {.name = "Shop", .text = Database("shop.db")});
        wizard = std::make_unique<CreationWizard>(*frame);
        wizard->show();
    }

    std::string Database(const char* file) { return "DRIVER=SQLite3;DATABASE=" + folder.Path(file); }

    // Searches the current page alone and takes the first match, so the same call finds another
    // control after `next` or `back`. The page must have such a control, as the pointer is not
    // checked.
    template <class Control>
    Control& Find() {
        return *wizard->currentPage()->findChild<Control*>();
    }
    // Replaces the selection instead of adding to it. Names match the whole text at any depth, and
    // the first match counts. `at(0)` needs the item to be in the tree already, which is why tests
    // expand a table before naming its columns.
    void Select(QTreeWidget& tree, const std::vector<const char*>& names) {
        tree.clearSelection();
        for (const char* name : names)
            tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive).at(0)->setSelected(true);
    }
    // The text must match exactly, with the ampersand and the arrow. `FAIL` leaves only this
    // function, so the test goes on after a missing button.
    void Press(const QString& text) {
        for (QPushButton* button : wizard->currentPage()->findChildren<QPushButton*>()) {
            if (button->text() == text) return button->click();
        }
        FAIL() << "no button " << text.toStdString();
    }
    // Expects a wizard still on its first page. With `choosesStrategies` the second `next` stops
    // at the strategies page, and one more is needed to reach the classes. The blanks around the
    // name let tests see where it is trimmed.
    void GoToClasses(bool choosesStrategies = false) {
        Find<QCheckBox>().setChecked(choosesStrategies);
        wizard->next();
        Find<QLineEdit>().setText(" Trade ");
        wizard->next();
    }
    // Takes directories as well as files, so two equal sets mean that nothing was created or
    // removed in between.
    std::set<std::string> Files() const {
        std::set<std::string> files;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder.Path("")))
            files.insert(file.path());
        return files;
    }
    // Reads the first label of the current page, which is the summary only once the last page is
    // reached.
    std::string Summary() { return Find<QLabel>().text().toStdString(); }
    const Universe& Made() { return wizard->Draft().Universe(); }

    std::unique_ptr<CreationWizard> wizard;
};

}  // namespace

TEST_F(CreationWizardTest, LetsOnlySomeChangeConnections) {
    Rights& rights = Application::Current()->rights;
    for (auto [level, buttons] :
         {std::pair(RightLevel::usable, "New Edit Test"), std::pair(RightLevel::greyed, "(New) (Edit) Test"),
          std::pair(RightLevel::hidden, "Test")}) {
        // The level is set before the wizard is built, and each level gets a wizard of its own.
        rights.Set(42, level);
        CreationWizard opened(*frame);
        opened.show();
        opened.next();
        QStringList shown;
        for (QPushButton* button : opened.currentPage()->findChildren<QPushButton*>()) {
            // Mnemonics and dots are dropped, so a text like "&New..." reads "New". Parentheses
            // mark a button that is visible but disabled, and hidden ones are left out.
            QString text = button->text().remove('&').remove("...");
            if (button->isVisible()) shown << (button->isEnabled() ? text : '(' + text + ')');
        }
        EXPECT_EQ(shown.join(' ').toStdString(), buttons);
    }
}

TEST_F(CreationWizardTest, MakesAUniverseOfADatabase) {
    std::set<std::string> files = Files();
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    EXPECT_EQ(answers->messages.size(), 1);  // the name is missing
    Find<QLineEdit>().setText(" Trade ");
    // Leaving the page and returning must keep the name just as typed, blanks included.
    wizard->back();
    wizard->next();
    EXPECT_EQ(Find<QLineEdit>().text().toStdString(), " Trade ");
    wizard->next();
    Select(Find<DatabaseTree>(), {"customer", "orders", "order_line", "product"});
    Press("&Add >");
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    Find<DatabaseTree>().findItems("order_line", Qt::MatchExactly)[0]->setExpanded(true);
    Select(Find<DatabaseTree>(), {"quantity"});
    Press("&Sum >");
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    // Four tables and one sum are expected to give five classes.
    EXPECT_EQ(Summary(), "The universe has\n\n    5 classes\n    21 objects\n    3 joins");
    // Up to the summary the draft lives in memory alone, so the folder must look as it did at the
    // start.
    EXPECT_EQ(Files(), files);
    wizard->back();
    // The three joins belong to the summary step: going back takes them out of the draft again.
    EXPECT_EQ(Made().Joins().Count(), 0u);

    wizard->button(QWizard::HelpButton)->click();
    EXPECT_TRUE(wizard->findChild<HelpWindow*>());
    // Rejecting a wizard with work in it asks first. A refusal keeps it open, and only consent
    // closes it.
    answers->confirms = false;
    wizard->reject();
    EXPECT_TRUE(wizard->isVisible());
    answers->confirms = true;
    wizard->reject();
    EXPECT_FALSE(wizard->isVisible());
}

TEST_F(CreationWizardTest, LosesNothingWhenTheProgramIsKilledSoonAfter) {
    GoToClasses();
    Select(Find<DatabaseTree>(), {"region"});
    Press("&Add >");
    // Counted after the class is added and before the universe is shown, so only a file written
    // from then on ends the wait.
    std::size_t files = Files().size();
    frame->Universes().Show(wizard->Draft().Result());
    EXPECT_TRUE(QTest::qWaitFor([&] { return Files().size() > files; }, 20'000));  // the recovery copy
}

TEST_F(CreationWizardTest, LeavesSelectedWhatIsSeen) {
    GoToClasses();
    Select(Find<DatabaseTree>(), {"order_line", "region"});
    Press("&Add >");
    wizard->next();
    Find<DatabaseTree>().findItems("order_line", Qt::MatchExactly)[0]->setExpanded(true);
    Select(Find<DatabaseTree>(), {"quantity"});
    Press("&Sum >");
    ClassTreePane& classes = frame->Universes().Show(wizard->Draft().Result()).Classes();
    // Several classes and objects were made, yet only the current element may be selected. The
    // view is checked apart from the tree's own selection, and must have just its first row.
    EXPECT_EQ(classes.Tree().Selected(), Selection{classes.Tree().Current()});
    EXPECT_EQ(classes.View().selectionModel()->selectedIndexes(),
              QModelIndexList{classes.View().model()->index(0, 0)});
}

TEST_F(CreationWizardTest, UndoesWhatWasDoneWithClassesButNoStepOfItsOwn) {
    GoToClasses();
    Select(Find<DatabaseTree>(), {"region"});
    Press("&Add >");
    const std::size_t objects = Made().Objects().Count();
    Find<DraftTree>().Select({{ElementKind::object, (*Made().Objects().begin())->Id()}});
    Press("< &Remove");
    // The keys go to whatever has the focus, so the window must have it before they are sent.
    ASSERT_TRUE(waitForFocusIn(*wizard));
    pressKeys("Ctrl+Z");
    EXPECT_EQ(Made().Objects().Count(), objects);
    pressKeys("Ctrl+Shift+Z");
    EXPECT_EQ(Made().Objects().Count(), objects - 1);
    // With n objects after the adding, the removal leaves n - 1, undo gives n and redo n - 1. Of
    // these four undos the first gives n again, the second 0, and the other two find nothing more
    // to undo. The name must survive them, since giving it is a step of the wizard.
    pressKeys("Ctrl+Z Ctrl+Z Ctrl+Z Ctrl+Z");
    EXPECT_EQ(Made().Objects().Count(), 0u);
    EXPECT_EQ(Made().Definition().name, "Trade");
}

TEST_F(CreationWizardTest, LetsClassesBeChangedOnTheWay) {
    GoToClasses();
    Select(Find<DatabaseTree>(), {"region", "country"});
    Press("&Add >");
    auto& made = Find<DraftTree>();
    made.Select({{ElementKind::classKind, Made().Classes().FindByName("region")->Id()}});
    made.setFocus();
    // Return in this tree must open the properties of the selected class and not trigger the
    // wizard's default button, hence the check that the page is unchanged.
    QTest::keyClick(&made, Qt::Key_Return);
    EXPECT_EQ(wizard->currentId(), CreationWizard::classesPage);
    auto* sheet = wizard->findChild<ItemPropertySheet*>();
    ASSERT_TRUE(sheet && sheet->isVisible());
    sheet->findChild<QLineEdit*>("name")->setText("Parts of the World");
    sheet->accept();
    EXPECT_TRUE(Made().Classes().FindByName("Parts of the World"));
    QTest::keyClick(&made, Qt::Key_Delete);
    EXPECT_EQ(Made().Classes().Count(), 1u);
    // Everything on the classes page is selected when it is left. Remove on the measures page must
    // not reach that selection, so the three objects of the remaining class stay.
    made.selectAll();
    wizard->next();
    Press("< &Remove");  // it takes only what is shown
    EXPECT_EQ(Made().Objects().Count(), 3u);
}

TEST_F(CreationWizardTest, ReturnAddsWhatIsSelectedInTheOffers) {
    GoToClasses();
    ASSERT_TRUE(waitForFocusIn(*wizard));
    Find<DatabaseTree>().setFocus();
    Select(Find<DatabaseTree>(), {"region"});
    // Return must add the selected table here, where it could also have moved the wizard to the
    // next page.
    pressKeys("Return");
    EXPECT_EQ(Made().Classes().Count(), 1u);
    EXPECT_EQ(wizard->currentId(), CreationWizard::classesPage);
}

TEST_F(CreationWizardTest, LetsAClickChooseOneOfManyClasses) {
    GoToClasses();
    Select(Find<DatabaseTree>(), {"region", "country"});
    Press("&Add >");
    QTreeView& made = Find<DraftTree>();
    EXPECT_EQ(made.selectionModel()->selectedRows().size(), 2);
    QPoint country = made.visualRect(made.model()->index(1, 0)).center();
    QTest::mouseClick(made.viewport(), Qt::LeftButton, {}, country);
    // An editor that opens on a delayed single click would appear only after the double-click
    // interval, so the check for its absence has to wait longer than that.
    QTest::qWait(QApplication::doubleClickInterval() + 100);
    EXPECT_EQ(made.selectionModel()->selectedRows().size(), 1);
    EXPECT_FALSE(made.findChild<QLineEdit*>());  // for a name
}

TEST_F(CreationWizardTest, TakesTheTablesOfAllOwners) {
    DatabaseTree tree;
    tree.takesAllOwners = true;
    DatabaseContents contents;
    contents.tables = {{"shop", "north", "orders"}, {"shop", "south", "orders"}};
    tree.Show(contents);
    // Both owners have a table called orders. Choosing the one top-level item must yield both, not
    // just the first.
    tree.topLevelItem(0)->setSelected(true);
    EXPECT_EQ(tree.ChosenTables(), contents.tables);
}

TEST_F(CreationWizardTest, OpensTheDatabaseInUseAlone) {
    DatabaseTree tree;
    DatabaseContents contents;
    contents.tables = {{"club", "", "members"}, {"performance_schema", "", "global_status"}};
    // The qualifier names the database in use: the item for "club" opens and the other stays
    // closed.
    contents.qualifier = "club";
    tree.Show(contents);
    EXPECT_TRUE(tree.topLevelItem(0)->isExpanded());
    EXPECT_FALSE(tree.topLevelItem(1)->isExpanded());
}

TEST_F(CreationWizardTest, LeavesOutWhatCannotBeRead) {
    // SQLite accepts a view on a table that does not exist and complains only when it is read. The
    // command needs the sqlite3 program on the path.
    ASSERT_EQ(std::system("sqlite3 shop.db 'CREATE VIEW broken AS SELECT x FROM gone'"), 0);
    GoToClasses();
    Select(Find<DatabaseTree>(), {"broken", "region", "country"});
    Press("&Add >");
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("broken: no such table"));
    wizard->next();
    wizard->next();
    // The view was reported once, when it was added, and later pages must not repeat it. Of three
    // chosen names two tables remain, with one join between them.
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(Made().Tables().Count(), 2u);
    EXPECT_EQ(Made().Joins().Count(), 1u);
    EXPECT_EQ(Summary().find("no joins"), std::string::npos);
    wizard->back();
    wizard->back();
    // This table has no join to region or country, so the summary must now name it.
    Select(Find<DatabaseTree>(), {"product"});
    Press("&Add >");
    wizard->next();
    wizard->next();
    EXPECT_NE(Summary().find("product has no joins"), std::string::npos) << Summary();
}

TEST_F(CreationWizardTest, ProposesWhatAStrategySays) {
    GoToClasses(true);
    EXPECT_EQ(faultsOf(*wizard), "");
    Find<QComboBox>().setCurrentText("Shop classes");
    wizard->next();
    Select(Find<CandidateTree>(), {"Customers", "Goods"});
    Press("&Add >");
    EXPECT_EQ(Made().Objects().Count(), 4u);
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();  // there is no page for measures
    EXPECT_TRUE(
        Summary().starts_with("The universe has\n\n    2 classes\n    4 objects\n    0 joins\n\nWithout "));
    // Two steps back lead from the summary over the classes to the strategies. Without a class
    // strategy the classes page offers the database's own tables in place of candidates.
    wizard->back();
    wizard->back();
    Find<QComboBox>().setCurrentText("None");
    wizard->next();
    EXPECT_EQ(Find<DatabaseTree>().topLevelItemCount(), 8);
}

TEST_F(CreationWizardTest, FindsTheSameJoinsWhenStrategiesAreLookedAtAndLeft) {
    for (bool looksAtStrategies : {false, true}) {
        wizard = std::make_unique<CreationWizard>(*frame);
        wizard->show();
        GoToClasses(looksAtStrategies);
        // The strategies page is passed without changing anything, which must give the same nine
        // joins as never seeing it.
        if (looksAtStrategies) wizard->next();
        Find<DatabaseTree>().selectAll();
        Press("&Add >");
        wizard->next();
        wizard->next();
        EXPECT_EQ(Made().Joins().Count(), 9u) << Summary();
    }
    // The last round went through the strategies page, so three steps back from the summary, over
    // measures and classes, end there.
    for (int page = 0; page < 3; page++) wizard->back();
    // `Find` would give the first box, but the join strategy is in the second, so it is looked up
    // among its siblings.
    Find<QComboBox>().parentWidget()->findChildren<QComboBox*>()[1]->setCurrentText("None");
    for (int page = 0; page < 3; page++) wizard->next();
    EXPECT_EQ(Made().Definition().joinStrategy, "None");
    EXPECT_EQ(Made().Joins().Count(), 0u);
}

TEST_F(CreationWizardTest, KeepsItsButtonsOnASmallScreenWithLargeLetters) {
    const QFont usual = QApplication::font();
    QFont large = usual;
    large.setPointSizeF(usual.pointSizeF() * 1.75);
    QApplication::setFont(large);
    wizard = std::make_unique<CreationWizard>(*frame);
    wizard->show();
    constexpr int screenWithoutTitle = 570;
    auto look = [&] {
        // Pending layout events must run first, or the size hint could still be that of the page
        // before.
        QCoreApplication::processEvents();
        EXPECT_LE(wizard->minimumSizeHint().expandedTo(wizard->minimumSize()).height(), screenWithoutTitle)
            << wizard->currentPage()->title().toStdString();
    };
    look();
    GoToClasses(true);
    look();
    // Starts on the strategies page and makes one step for each page id from classes to summary.
    for (int page = CreationWizard::classesPage; page <= CreationWizard::summaryPage; page++) {
        wizard->next();
        look();
    }
    // The font belongs to the whole application and would carry over into later tests.
    QApplication::setFont(usual);
}

TEST_F(CreationWizardTest, CountsMarkedColumnsOfMarkedTables) {
    GoToClasses();
    wizard->next();
    auto& tables = Find<DatabaseTree>();
    for (const char* name : {"country", "region"})
        tables.findItems(name, Qt::MatchExactly).at(0)->setExpanded(true);
    Select(tables, {"country", "country_name", "region", "region_name"});
    Press("&Count >");
    // Four items are marked, two tables and a column in each, but a table whose column is marked
    // adds no count of its own: two objects, not four.
    EXPECT_EQ(Made().Objects().Count(), 2u);
}

TEST_F(CreationWizardTest, AsksBeforeAnotherDatabaseTakesTheClasses) {
    std::filesystem::copy(root / "examples/shop/shop.db", "other.db");
    reporting::ConnectionList().Store("", {.name = "Other", .text = Database("other.db")});
    wizard = std::make_unique<CreationWizard>(*frame);
    wizard->show();
    GoToClasses();
    Select(Find<DatabaseTree>(), {"region"});
    Press("&Add >");
    wizard->back();
    // With two connections, 1 minus the row picks the other one, whichever is current.
    Find<QListWidget>().setCurrentRow(1 - Find<QListWidget>().currentRow());
    answers->confirms = false;
    wizard->next();
    // A refusal must keep both the page and the table already added, while consent moves on with
    // an empty draft.
    EXPECT_EQ(wizard->currentId(), CreationWizard::connectionPage);
    EXPECT_EQ(Made().Tables().Count(), 1u);
    answers->confirms = true;
    wizard->next();
    EXPECT_EQ(wizard->currentId(), CreationWizard::classesPage);
    EXPECT_EQ(Made().Tables().Count(), 0u);
}

TEST_F(CreationWizardTest, KnowsTheDatabaseAfterAnotherThatFailed) {
    reporting::ConnectionList connections;
    // Stored under its existing name, the connection is replaced, so the list has Shop in row 0
    // and Broken in row 1.
    connections.Store("Shop",
                      {.name = "Shop", .text = Database("shop.db"), .parameters = {{"NO_DISTINCT", "Yes"}}});
    connections.Store("", {.name = "Broken", .text = "DRIVER=None"});
    wizard = std::make_unique<CreationWizard>(*frame);
    wizard->show();
    GoToClasses();
    wizard->next();
    // The columns of region are loaded before the switch to the failing connection. They are
    // selected further down without expanding the table again, so they must still be there.
    Find<DatabaseTree>().findItems("region", Qt::MatchExactly).at(0)->setExpanded(true);
    wizard->back();
    wizard->back();
    Find<QListWidget>().setCurrentRow(1);
    wizard->next();
    ASSERT_EQ(wizard->currentId(), CreationWizard::connectionPage);
    Find<QListWidget>().setCurrentRow(0);
    wizard->next();
    wizard->next();
    Select(Find<DatabaseTree>(), {"region_name"});
    Press("&Count >");
    ASSERT_EQ(Made().Objects().Count(), 1u);
    // Shop's parameters must apply again after the failed attempt: with NO_DISTINCT the count is
    // written without "distinct".
    EXPECT_EQ((**Made().Objects().begin())->select, "count(region.region_name)");
}

TEST_F(CreationWizardTest, TellsWhenADatabaseHasNoTables) {
    std::ofstream("shop.db").flush();  // an empty file is a database without tables
    GoToClasses();
    // Joining all messages also proves that there was just one. The user is told but not stopped,
    // so the classes page is still reached.
    EXPECT_EQ(answers->messages.join('|').toStdString(),
              "The database answers, but no tables were found. Is this the right database?");
    EXPECT_EQ(wizard->currentId(), CreationWizard::classesPage);
}

TEST_F(CreationWizardTest, StaysAwayFromTheStartOfWhoDoesNotWantIt) {
    CreationWizard atStart(*frame, true);
    atStart.show();
    // The second box is the one about starting with the wizard. Its choice must be saved even
    // though the wizard is then rejected.
    atStart.currentPage()->findChildren<QCheckBox*>().at(1)->click();
    atStart.reject();
    DesignerSettings kept;
    kept.Load();
    EXPECT_FALSE(kept.startsWizard);
}

TEST_F(CreationWizardTest, NeedsItsComponent) {
    // The component's function returns false, so the call below must come back without opening a
    // wizard, which would block the test.
    frame->Application().modules.Add("quarl", {}, [](const reporting::ComponentContext&) { return false; });
    frame->RunCreationWizard();  // which would wait for its user
    EXPECT_EQ(frame->Universes().All().size(), 1u);
}
