#include <QCoreApplication>
#include <QListView>
#include <QScrollBar>

#include "designeragent/windows/structure_list_area.h"
#include "designeragent/windows/structure_pane.h"
#include "outside/mavik/universe/join_text.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/keys.h"

using enum DesignerCommand;
using mavik::ElementKind;

using StructureWindowTest = PlinthTest;

TEST_F(StructureWindowTest, MovesTablesWithTheKeyboardAndTakesItBack) {
    std::string before = Text();
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    ASSERT_TRUE(canvas);
    EXPECT_EQ(canvas->Drawing().Joins().size(), 9u);
    EXPECT_FALSE(Document().IsModified());

    canvas->setFocus();
    pressKeys("Tab Shift+Right Shift+Down");
    EXPECT_EQ(Document().UndoName(), "Move");
    frame->Execute(arrangeTables);
    EXPECT_EQ(Document().UndoName(), "Arrange Tables");
    for (int i = 0; i < 3; i++) frame->Execute(undo);
    EXPECT_EQ(Text(), before);
}

TEST_F(StructureWindowTest, DeletesATableWithItsAliasAndJoins) {
    frame->Execute(showStructure);
    frame->findChild<StructureCanvas*>()->setFocus();
    Document().Select({{ElementKind::table, Document().Universe().FindTable("country")->Id()}});
    frame->Execute(clear);
    EXPECT_EQ(Document().Universe().Tables().Count(), 8u);
    EXPECT_EQ(Document().Universe().Joins().Count(), 6u);
    frame->Execute(undo);
    EXPECT_EQ(Document().Universe().Joins().Count(), 9u);
}

TEST_F(StructureWindowTest, ChangesAJoinInTheFormulaBar) {
    frame->Execute(showStructure);
    const mavik::Join& join = Document().Universe().Joins()[1];
    Document().Select({{ElementKind::join, join.Id()}});
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");

    Document().formula.Type("custmer.city=country.country_name");
    EXPECT_THROW(Document().formula.Accept(), mavik::UniverseError);
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");

    Document().formula.Type("customer.city=country.country_name");
    Document().formula.Accept();
    EXPECT_EQ(join->ends[0].columns, std::vector<std::string>{"city"});
    EXPECT_EQ(join->cardinality, mavik::Cardinality::manyToOne);
    EXPECT_EQ(Document().UndoName(), "Edit Join");
    frame->Execute(undo);
    EXPECT_EQ(Document().formula.Text(), "customer.country_code=country.country_code");
}

TEST_F(StructureWindowTest, TypesNotesAndTakesThemBackWhole) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    canvas->Caret().ShowFree({24, 600});
    typeText("abc+ ");
    const auto& notes = Document().Universe().Notes();
    ASSERT_EQ(notes.Count(), 1u);
    EXPECT_EQ(notes[0]->text, "abc+ ");
    frame->Execute(undo);
    EXPECT_EQ(notes.Count(), 0u);
    frame->Execute(redo);
    EXPECT_EQ(notes[0]->text, "abc+ ");

    canvas->Caret().PutAt({24, 600});
    pressKeys("Home Shift+Right Shift+Right");
    frame->Execute(cut);
    EXPECT_EQ(notes[0]->text, "c+ ");
    pressKeys("End");
    frame->Execute(paste);
    EXPECT_EQ(notes[0]->text, "c+ ab");
    EXPECT_EQ(Document().UndoName(), "Paste");
    pressKeys("Escape");
    EXPECT_EQ(Document().Universe().Selected(), (mavik::Selection{{ElementKind::note, notes[0].Id()}}));
}

TEST_F(StructureWindowTest, PastesTablesWithJoinsAndNotesAsAliases) {
    frame->Execute(showStructure);
    auto* canvas = frame->findChild<StructureCanvas*>();
    canvas->setFocus();
    frame->Execute(arrangeTables);
    canvas->Caret().ShowFree({24, 600});
    typeText("n");
    const mavik::Universe& universe = Document().Universe();
    Document().Select(
        {{ElementKind::table, universe.FindTable("customer")->Id()},
         {ElementKind::table, universe.FindTable("orders")->Id()},
         {ElementKind::join, mavik::findJoin(universe, "orders.customer_id=customer.customer_id")->Id()},
         {ElementKind::note, universe.Notes()[0].Id()}});
    frame->Execute(copy);
    canvas->Caret().ShowFree({0, 1200});
    frame->Execute(paste);
    const mavik::Table* alias = universe.FindTable("orders2");
    ASSERT_TRUE(alias);
    EXPECT_EQ((*alias)->aliasOf, universe.FindTable("orders")->Id());
    EXPECT_TRUE(mavik::findJoin(universe, "orders2.customer_id=customer2.customer_id"));
    EXPECT_EQ(universe.Notes().Count(), 2u);
    EXPECT_EQ(universe.Selected().size(), 4u);
}

TEST_F(StructureWindowTest, ListsFollowTheDrawingAndLeadIt) {
    frame->Execute(showStructure);
    frame->Execute(showStructureLists);
    StructureListArea& lists = *shop->Structure()->Views().Lists();
    QListView& joins = lists.ViewOf(ElementKind::join);
    const mavik::Universe& universe = Document().Universe();
    Document().Select({{ElementKind::join, universe.Joins()[2].Id()}});
    EXPECT_EQ(joins.selectionModel()->selectedIndexes(), QModelIndexList{joins.model()->index(2, 0)});

    joins.setFocus();
    joins.setCurrentIndex(joins.model()->index(4, 0));
    mavik::ElementReference chosen{ElementKind::join, universe.Joins()[4].Id()};
    EXPECT_EQ(universe.Selected(), mavik::Selection{chosen});
    frame->Execute(clear);
    EXPECT_FALSE(universe.Exists(chosen));
    EXPECT_EQ(joins.model()->rowCount(), 8);
}

TEST_F(StructureWindowTest, IsDividedAndScrolledAsBeforeWhenOpenedAgain) {
    frame->Execute(showStructure);
    frame->Execute(splitStructure);
    QCoreApplication::processEvents();
    auto canvases = shop->Structure()->Views().Canvases();
    ASSERT_EQ(canvases.size(), 2u);
    canvases[0]->SetZoomIndex(8);
    canvases[1]->SetZoomIndex(7);
    canvases[0]->horizontalScrollBar()->setValue(123);
    int scrolled = canvases[0]->horizontalScrollBar()->value();
    EXPECT_GT(scrolled, 0);
    EXPECT_FALSE(Document().IsModified());
    frame->Execute(save);
    StartProgram();
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    frame->Execute(showStructure);
    QCoreApplication::processEvents();
    canvases = shop->Structure()->Views().Canvases();
    ASSERT_EQ(canvases.size(), 2u);
    EXPECT_EQ(canvases[0]->ZoomIndex(), 8);
    EXPECT_EQ(canvases[1]->ZoomIndex(), 7);
    EXPECT_NEAR(canvases[0]->horizontalScrollBar()->value(), scrolled, 1);
}
