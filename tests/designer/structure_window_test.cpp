#include "designeragent/windows/structure_pane.h"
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
    pressKeys("Tab Right Down");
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
