/*
 * Checks the commands that bring a universe in line with its database, along with detecting
 * cardinalities and linking another universe. The fixture copies the shop database, and
 * ChangeDatabase() alters that copy behind the universe's back with the sqlite3 program. A command
 * then compares the two, and the tests read the universe, the undo steps and the messages,
 * questions and results in answers.
 */
#include <gtest/gtest.h>

#include <QDialog>
#include <QLineEdit>
#include <cstdlib>

#include "reporting/universe/join_text.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"

using namespace reporting;

namespace {

class StructureUpdatesTest : public PlinthTest {
protected:
    // The path is relative, so the current directory has to be the test's own folder, or the tests
    // would share and alter one database.
    StructureUpdatesTest() { std::filesystem::copy(root / "examples/shop/shop.db", "shop.db"); }
    static void ChangeDatabase(const std::string& sql) {
        // The SQL stands in single quotes for the shell, so it may not contain any itself. A
        // failed ASSERT ends only this function and the test goes on.
        ASSERT_EQ(std::system(("sqlite3 shop.db '" + sql + "'").c_str()), 0);
    }
    void Do(DesignerCommand command) { frame->Execute(command); }
    const Universe& Present() { return Document().Universe(); }
};

}  // namespace

TEST_F(StructureUpdatesTest, TakesTheColumnsOfTheDatabaseOver) {
    Do(DesignerCommand::refreshStructure);
    EXPECT_EQ(answers->results.size(), 1);
    EXPECT_FALSE(Document().IsModified());
    Document().Select({{ElementKind::table, Present().FindTable("region")->Id()}});
    Do(DesignerCommand::refreshStructure);  // compares no other one
    EXPECT_TRUE(answers->results.back().contains("region"));
    Document().Select({});

    // The new column can simply be taken over. The renamed ones break the join to region and the
    // objects that select from it.
    ChangeDatabase(
        "ALTER TABLE product ADD COLUMN weight INTEGER; ALTER TABLE region RENAME region_id TO number;"
        "ALTER TABLE region RENAME region_name TO title");
    // Sign names no column itself but refers to Region through @Select, so it shows that objects
    // broken at second hand are reported too.
    Document().Run("Test", [](Universe& changed) {
        const ElementId owner = changed.Classes().FindByName("Geography")->Id();
        return changed.AddObject({.name = "Sign", .select = "upper(@Select(Geography\\Region))"}, owner)
                   .Id() != 0;
    });
    Do(DesignerCommand::refreshStructure);
    EXPECT_TRUE(Present().FindColumn(*Present().FindTable("product"), "weight"));
    EXPECT_FALSE(findJoin(Present(), "country.region_id=region.region_id"));  // as it was confirmed
    ASSERT_EQ(answers->questions.size(), 2);
    EXPECT_TRUE(answers->questions[1].contains("The selected joins"));
    ASSERT_EQ(answers->messages.size(), 1);
    for (const char* name : {"Geography\\Region", "Geography\\Sign"})
        EXPECT_TRUE(answers->messages[0].contains(name)) << name;
    EXPECT_EQ(Document().UndoName(), "Delete");
    // The three steps are the "Test" above, the refresh and the deletion of the joins, which is a
    // step of its own.
    for (int step = 0; step < 3; step++) Document().Undo();
    EXPECT_FALSE(Document().IsModified());
}

TEST_F(StructureUpdatesTest, TellsWhatTheDatabaseLacks) {
    ChangeDatabase("DROP TABLE region");
    Do(DesignerCommand::refreshStructure);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("region"));

    // Without the file nothing can be compared. The message must be about that and not claim that
    // tables are missing.
    std::filesystem::remove("shop.db");
    Do(DesignerCommand::refreshStructure);
    EXPECT_EQ(answers->messages.size(), 2);  // not a word of tables
    EXPECT_FALSE(answers->messages[1].contains("lacks the tables"));
}

TEST_F(StructureUpdatesTest, PutsTheMarksOfTheDatabaseAroundNames) {
    const ElementId object = Present().Objects()[0].Id();
    // The name and the quote mark of the definition change together, so the universe is consistent
    // before the refresh. The refresh then has to rewrite both names with the marks the database
    // uses.
    Document().Run("Test", [&](Universe& changed) {
        changed.Objects().Modify(object,
                                 [](ObjectValues& values) { values.select = "`region`.`region_name`"; });
        changed.ModifyDefinition([](UniverseDefinition& definition) { definition.sqlNames.quote = "`"; });
    });
    Do(DesignerCommand::refreshStructure);
    EXPECT_EQ((*Present().Objects().Find(object))->select, "\"region\".\"region_name\"");
}

TEST_F(StructureUpdatesTest, DetectsCardinalities) {
    const Join* join = findJoin(Present(), "supplier.country_code=supplier_country.country_code");
    ASSERT_TRUE(join);
    ElementId id = join->Id();
    Document().Run("Test", [&](Universe& changed) {
        // The database will say many to one, so this gives the detection something to change. The
        // first run is refused and must leave it, the second is confirmed.
        changed.Joins().Modify(id, [](JoinValues& values) { values.cardinality = Cardinality::oneToOne; });
    });
    answers->confirms = false;
    Document().Select({{ElementKind::join, id}});
    Do(DesignerCommand::detectCardinalities);
    EXPECT_EQ((*Present().Joins().Find(id))->cardinality, Cardinality::oneToOne);
    answers->confirms = true;
    Do(DesignerCommand::detectCardinalities);
    EXPECT_EQ((*Present().Joins().Find(id))->cardinality, Cardinality::manyToOne);
    EXPECT_EQ(Document().UndoName(), "Detect Cardinalities");

    // No database tells it of such a join, which is selected.
    const std::string between = "orders.order_date>customer.customer_since";
    ElementReference added{ElementKind::join};
    Document().Run(
        "Test", [&](Universe& changed) { added.id = changed.Joins().Add(makeJoin(changed, between)).Id(); });
    // The selection is emptied so that the one found afterwards can only come from the command.
    Document().Select({});
    Do(DesignerCommand::detectCardinalities);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(Present().Selected(), Selection{added});
    answers->questions.clear();
    // The join without a cardinality is still there, so detecting contexts has to ask about it
    // first. value(0) gives an empty string if no question came, which fails the check without a
    // crash.
    Do(DesignerCommand::detectContexts);
    EXPECT_TRUE(answers->questions.value(0).contains("no cardinality"));
}

TEST_F(StructureUpdatesTest, LinksOtherUniverses) {
    // The shop is linked to a copy of itself under another name, so the number of classes has to
    // double.
    std::filesystem::copy(shopPath, "Base.universe");
    answers->files = {QString::fromStdString(folder.Path("Base.universe"))};
    std::size_t before = Present().Classes().Count();
    Do(DesignerCommand::linkUniverse);
    EXPECT_EQ(Present().Classes().Count(), 2 * before);
    EXPECT_EQ(Document().UndoName(), "Link Universe");
    Do(DesignerCommand::linkUniverse);  // once more is refused
    EXPECT_EQ(answers->messages.size(), 1);
}
