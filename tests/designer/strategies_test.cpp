/*
 * Checks how strategies reach the user: the fields that choose them, the browser that lists what
 * they propose, and the ways a proposal enters the universe by button, drop or paste. The fixture
 * puts the shop database and its strategy files into the test's folder. Propose() then names a
 * strategy in the definition, opens the browser and selects items in its tree. From there the
 * tests act through commands and controls, and read the universe and the gathered answers.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QPushButton>
#include <QTest>

#include "designeragent/windows/parameters/parameter_pages.h"
#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "designeragent/windows/strategies/candidate_browser_dialog.h"
#include "designeragent/windows/strategies/candidate_tree.h"
#include "designeragent/windows/strategies/strategy_fields.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;
using enum DesignerCommand;

class StrategiesInWindows : public PlinthTest {
protected:
    StrategiesInWindows() {
        // A plain copy of a directory creates the last directory of the target path but not its
        // parents, so config/orx has to exist before the strategies are copied.
        std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
        std::filesystem::copy(root / "examples/shop/strategies", folder.Path("config/orx/strategies"));
    }

    // The browser with the items of these names selected.
    CandidateTree& Propose(const std::vector<const char*>& names) {
        // The strategy has to be in the definition before the browser opens, since the items
        // looked for below are its proposals.
        Document().Run("Parameters", [](Universe& changed) {
            changed.ModifyDefinition(
                [](UniverseDefinition& definition) { definition.objectStrategy = "Shop classes"; });
        });
        frame->Execute(showCandidateBrowser);
        auto& tree = findControl<CandidateTree>(*frame->findChild<CandidateBrowserDialog*>(), "candidates");
        tree.clearSelection();
        for (const char* name : names)
            tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive).at(0)->setSelected(true);
        return tree;
    }
    const Universe& Shop() { return Document().Universe(); }
};

TEST_F(StrategiesInWindows, AreChosenInFields) {
    StrategyFields fields(Shop().Definition());
    // The boxes are known by position: 0 is stored as the object strategy and 2 as the table
    // strategy. A change of their order breaks this test and the next.
    QList<QComboBox*> choices = fields.findChildren<QComboBox*>();
    choices[0]->setCurrentText("Shop classes");
    choices[2]->setCurrentText("Shop tables");
    UniverseDefinition definition = Shop().Definition();
    fields.Store(definition);
    EXPECT_EQ(definition.objectStrategy, "Shop classes");
    EXPECT_EQ(definition.tableStrategy, "Shop tables");
    EXPECT_EQ(definition.joinStrategy, Shop().Definition().joinStrategy);
}

TEST_F(StrategiesInWindows, AreListedAnewForAnotherConnection) {
    UniverseParametersSheet sheet(*shop);
    QComboBox& tables = *sheet.findChild<StrategyFields*>()->findChildren<QComboBox*>()[2];
    tables.setCurrentText("Shop tables");
    // The list was filled before this file existed, so "Added" can only be found if the signal has
    // the folder read again. The choice made before must survive that.
    folder.Write("config/orx/strategies/Added.sql", "-- tables: Those added\nSELECT 1");
    Q_EMIT sheet.findChild<DefinitionPage*>()->connectionChanged();
    EXPECT_GE(tables.findText("Added"), 0);
    EXPECT_EQ(tables.currentText(), "Shop tables");
}

TEST_F(StrategiesInWindows, InsertClassesWithTheirTables) {
    EXPECT_FALSE(frame->StateOf(showCandidateBrowser).isEnabled);
    // With product gone, inserting Goods has to bring back the table its objects need.
    Document().Run("Delete", [](Universe& changed) {
        changed.Remove({{ElementKind::table, changed.FindTable("product")->Id()}});
    });
    Propose({"Goods", "Customers"});
    auto* browser = frame->findChild<CandidateBrowserDialog*>();
    EXPECT_EQ(faultsOf(*browser), "");
    findControl<QPushButton>(*browser, "insert").click();
    EXPECT_EQ(Document().UndoName(), "Insert Objects");
    EXPECT_TRUE(Shop().FindObject("Goods", "Average price"));
    EXPECT_TRUE(Shop().FindTable("product"));
    ASSERT_EQ(answers->messages.size(), 1);  // the shop has customers already
    EXPECT_TRUE(answers->messages[0].endsWith(": Customers"));
    // Classes and tables went in as one step, so a single undo takes the table away again.
    frame->Execute(undo);
    EXPECT_FALSE(Shop().FindTable("product"));

    Tree().Select(Class("Geography"));
    Propose({"Customers"});
    findControl<QPushButton>(*browser, "insert").click();
    EXPECT_EQ(Tree().Current(), Class("Geography"));  // nothing was inserted
}

TEST_F(StrategiesInWindows, LetObjectsBeDroppedAndPasted) {
    CandidateTree& tree = Propose({"Category"});
    ElementReference customers = Class("Customers");
    auto& model = dynamic_cast<ClassTreeModel&>(*shop->Classes().View().model());
    CandidateData data(tree.Chosen());
    QModelIndex place = model.IndexOf(customers);
    ASSERT_TRUE(model.canDropMimeData(&data, Qt::CopyAction, -1, 0, place));
    // Row -1 means onto the class itself, not between its children. The object may arrive after
    // this call returns, hence the wait.
    model.dropMimeData(&data, Qt::CopyAction, -1, 0, place);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Shop().FindObject("Customers", "Category"); }));
    frame->Execute(undo);

    // The first action of the tree has to fill the clipboard. The dropped object was undone above,
    // so the last check can only be met by the paste.
    tree.actions().at(0)->trigger();
    frame->activateWindow();
    frame->Execute(showStructure);
    shop->Structure()->Canvas().setFocus();
    ASSERT_TRUE(frame->StateOf(paste).isEnabled);
    Tree().Select(customers);
    frame->Execute(paste);
    EXPECT_TRUE(Shop().FindObject("Customers", "Category"));
    // The clipboard outlives the test, and later tests shouldn't find a candidate in it.
    QApplication::clipboard()->clear();
}
