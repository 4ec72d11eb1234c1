#include <gtest/gtest.h>

#include "designeragent/loops/context_choice.h"
#include "designeragent/loops/context_edit.h"
#include "designeragent/loops/loop_aliases.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

namespace {

class LoopsTest : public testing::Test {
protected:
    void Add(std::initializer_list<const char*> tables, std::initializer_list<const char*> joins) {
        for (const char* name : tables) universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
        for (const char* join : joins) universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    }

    Universe universe;
};

}  // namespace

TEST_F(LoopsTest, AliasesHaveNamesThatCanBeChanged) {
    Add({"line", "customer", "supplier", "staff", "country", "country_text"},
        {"line.x=customer.x", "line.x=supplier.x", "line.x=staff.x", "customer.x=country.x",
         "supplier.x=country.x", "staff.x=country.x"});
    universe.Joins().Add(makeJoin(universe, "country_text.x=country.x", Cardinality::oneToOne));
    LoopAliases aliases(universe);
    ASSERT_EQ(aliases.All().size(), 3u);
    EXPECT_EQ(aliases.Tables().size(), 1u);
    EXPECT_EQ(aliases.All()[1].name, "supplier_x");
    EXPECT_EQ(aliases.All()[1].companions[0].name, "supplier_x_text");
    for (const char* taken : {"country", "customer_x", "staff_x_text"})
        EXPECT_THROW(aliases.Rename(1, taken), UniverseError) << taken;
    aliases.Rename(1, "home");
    EXPECT_EQ(textOfMovedKeys(universe, aliases.All()), "");
    createLoopAliases(universe, aliases.All());
    EXPECT_TRUE(findOpenLoops(universe).empty());
    EXPECT_TRUE(findJoin(universe, "supplier.x=home.x"));
    EXPECT_TRUE(findJoin(universe, "supplier_x_text.x=home.x"));
}

TEST_F(LoopsTest, AliasesOfFartherTablesAreNamedAfterTheRowsToo) {
    Add({"loan", "library", "reader", "town", "county"},
        {"loan.x=library.x", "loan.x=reader.x", "library.x=town.x", "reader.x=town.x", "town.x=county.x"});
    std::vector<LoopAlias> aliases = LoopAliases(universe).All();
    ASSERT_EQ(aliases.size(), 2u);
    ASSERT_EQ(aliases[0].companions.size(), 1u);
    EXPECT_EQ(aliases[0].companions[0].name, aliases[0].name + "_county");
}

TEST_F(LoopsTest, AliasesLeaveOutWordsRatherThanCount) {
    Add({"loan", "library", "reader", "town", "administrative_region_name"},
        {"loan.x=library.x", "loan.x=reader.x", "library.x=town.x", "reader.x=town.x",
         "town.x=administrative_region_name.x"});
    const LoopAliases aliases(universe);
    std::vector<std::string> names;
    for (const LoopAlias& alias : aliases.All()) names.push_back(alias.companions.at(0).name);
    EXPECT_EQ(names, (std::vector<std::string>{"library_administrative_region_name",
                                               "reader_x_administrative_region_name"}));
}

TEST_F(LoopsTest, AliasesTellWhichKeysMove) {
    for (const char* name : {"users", "project", "task"})
        universe.Tables().Add(
            {.name = name, .columns = {{"id"}, {"user_id"}, {"project_id"}, {"creator_id"}, {"first_task"}}});
    for (const char* join :
         {"project.user_id=users.id", "task.project_id=project.id", "task.user_id=users.id",
          "task.creator_id=users.id", "project.first_task=task.id"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    ElementId all = universe.AddClass({.name = "All"}).Id();
    universe.AddObject({.name = "User", .select = "users.id"}, all);
    universe.AddObject({.name = "Task", .select = "task.id"}, all);
    universe.AddObject({.name = "Project", .select = "project.id"}, all);
    LoopAliases aliases(universe);
    std::vector<std::string> names;
    for (const LoopAlias& alias : aliases.All()) names.push_back(alias.name);
    EXPECT_EQ(names, (std::vector<std::string>{"creator", "first_task"}));
    std::string text = textOfMovedKeys(universe, aliases.All());
    EXPECT_NE(text.find("\n    task.creator_id\n    project.first_task"), text.npos) << text;
    EXPECT_NE(text.find("\n    Project by Task"), text.npos) << text;
    EXPECT_EQ(text.find("Task by User"), text.npos) << text;  // this was refused before
    createLoopAliases(universe, aliases.All());
    EXPECT_TRUE(findOpenLoops(universe).empty());
    EXPECT_TRUE(universe.FindObject("creator", "user_id"));
}

TEST_F(LoopsTest, NothingEndsWhatTheNearestWayDecides) {
    Add({"region", "client", "sale"}, {"client.x=region.x", "sale.x=client.x", "sale.x=region.x"});
    Add({"staff", "payment"}, {"sale.x=staff.x", "payment.x=sale.x", "payment.x=staff.x"});
    EXPECT_TRUE(LoopAliases(universe).All().empty());
    EXPECT_TRUE(ContextChoice(universe).Proposed().empty());
}

TEST_F(LoopsTest, ContextsAreChosenAndRenamed) {
    Add({"A", "B", "F1", "F2"}, {"F1.x=A.x", "F1.x=B.x", "F2.x=A.x", "F2.x=B.x"});
    ContextChoice choice(universe);
    choice.Want({1});
    choice.Want({0});
    EXPECT_EQ(choice.Wanted()[0].name, "F2");
    EXPECT_THROW(choice.Rename(0, "f1"), UniverseError);
    choice.Rename(0, "Sales");
    choice.GiveBack({1});
    choice.Create(universe);
    ASSERT_EQ(universe.Contexts().Count(), 1u);
    EXPECT_EQ(universe.Contexts()[0]->joins.size(), 2u);
    EXPECT_EQ(ContextChoice(universe).Proposed().size(), 1u);  // the other one
}

TEST_F(LoopsTest, AContextHasWhatItsListShows) {
    Add({"A", "B", "F1", "F2"}, {"F1.x=A.x", "F1.x=B.x", "F2.x=A.x", "F2.x=B.x"});
    ElementId other = universe.Joins()[2].Id();
    ContextEdit edit(universe, {other});
    EXPECT_TRUE(edit.TakeNextProposal());
    EXPECT_EQ(edit.name, "F1");
    EXPECT_FALSE(edit.joins.contains(other));
    ElementId id = edit.Store(universe);
    EXPECT_THROW(edit.Store(universe), UniverseError);  // its name is taken now

    // A column that has gone doesn't take a join out of its context.
    universe.Tables().Modify(universe.Tables()[0].Id(), [](auto& table) { table.columns[0].name = "y"; });
    ContextEdit again(universe, *universe.Contexts().Find(id));
    again.description = "What was sold";
    again.Store(universe);
    EXPECT_EQ(universe.Contexts()[0]->joins.size(), 2u);

    for (const Join* join : universe.Joins()) again.joins.insert(join->Id());
    EXPECT_EQ(again.LoopCount(), 1u);
}
