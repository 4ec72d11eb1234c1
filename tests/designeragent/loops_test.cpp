/*
 * Checks the two ways to resolve loops among the joins of a universe: aliases for tables that are
 * reached by several ways, and contexts that each hold a choice of joins. LoopAliases and
 * ContextChoice propose something, the test renames or picks from it, and only a last call writes
 * it into the universe. ContextEdit does the same for a single context. Names are checked against
 * the universe and against the other proposals before anything is stored.
 */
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
    // Each table gets the single column x, and each join leads from many rows on the left to one
    // on the right.
    void Add(std::initializer_list<const char*> tables, std::initializer_list<const char*> joins) {
        for (const char* name : tables) universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
        for (const char* join : joins) universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    }

    Universe universe;
};

}  // namespace

// A line reaches country by customer, supplier and staff, so one table needs three aliases. The
// joined country_text needs a companion for each of them, or the ways would meet again there.
TEST_F(LoopsTest, AliasesHaveNamesThatCanBeChanged) {
    Add({"line", "customer", "supplier", "staff", "country", "country_text"},
        {"line.x=customer.x", "line.x=supplier.x", "line.x=staff.x", "customer.x=country.x",
         "supplier.x=country.x", "staff.x=country.x"});
    universe.Joins().Add(makeJoin(universe, "country_text.x=country.x", Cardinality::oneToOne));
    LoopAliases aliases(universe);
    ASSERT_EQ(aliases.All().size(), 3u);
    EXPECT_EQ(aliases.Tables().size(), 1u);
    EXPECT_EQ(aliases.All()[1].name, "supplier_x");
    EXPECT_EQ(aliases.All()[1].companions[0].name, "supplier_x_country_text");
    // These are a table of the universe, another alias and the companion of another alias.
    for (const char* taken : {"country", "customer_x", "staff_x_country_text"})
        EXPECT_THROW(aliases.Rename(1, taken), UniverseError) << taken;
    // The companion keeps the name it had, but its join has to lead to the new name.
    aliases.Rename(1, "home");
    createLoopAliases(universe, aliases.All());
    EXPECT_TRUE(findOpenLoops(universe).empty());
    EXPECT_TRUE(findJoin(universe, "supplier.x=home.x"));
    EXPECT_TRUE(findJoin(universe, "supplier_x_country_text.x=home.x"));
}

// Two columns of task lead to users. The user_id keeps the table itself, and creator_id gives the
// alias its name, under which its objects are found too.
TEST_F(LoopsTest, AliasesGetClasses) {
    for (const char* name : {"users", "task"})
        universe.Tables().Add({.name = name, .columns = {{"id"}, {"user_id"}, {"creator_id"}}});
    for (const char* join : {"task.user_id=users.id", "task.creator_id=users.id"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    LoopAliases aliases(universe);
    ASSERT_EQ(aliases.All().size(), 1u);
    EXPECT_EQ(aliases.All()[0].name, "creator");
    createLoopAliases(universe, aliases.All());
    EXPECT_TRUE(findOpenLoops(universe).empty());
    EXPECT_TRUE(universe.FindObject("creator", "user_id"));
}

// Here sale reaches region directly and through client, and payment reaches staff directly and
// through sale. Where a direct join competes with a longer way, neither an alias nor a context is
// proposed.
TEST_F(LoopsTest, NothingEndsWhatTheNearestWayDecides) {
    Add({"region", "client", "sale"}, {"client.x=region.x", "sale.x=client.x", "sale.x=region.x"});
    Add({"staff", "payment"}, {"sale.x=staff.x", "payment.x=sale.x", "payment.x=staff.x"});
    EXPECT_TRUE(LoopAliases(universe).All().empty());
    EXPECT_TRUE(ContextChoice(universe).Proposed().empty());
}

TEST_F(LoopsTest, ContextsAreChosenAndRenamed) {
    Add({"A", "B", "F1", "F2"}, {"F1.x=A.x", "F1.x=B.x", "F2.x=A.x", "F2.x=B.x"});
    ContextChoice choice(universe);
    // The chosen ones stand in the order of choosing, so F2 comes first. Rename and Remove count
    // positions in that list, and names that differ just in capitals clash.
    choice.Choose({1});
    choice.Choose({0});
    EXPECT_EQ(choice.Chosen()[0].name, "F2");
    EXPECT_THROW(choice.Rename(0, "f1"), UniverseError);
    choice.Rename(0, "Sales");
    choice.Remove({1});
    choice.Create(universe);
    ASSERT_EQ(universe.Contexts().Count(), 1u);
    EXPECT_EQ(universe.Contexts()[0]->joins.size(), 2u);
    EXPECT_EQ(ContextChoice(universe).Proposed().size(), 1u);  // the other one
}

TEST_F(LoopsTest, AContextHasWhatItsListShows) {
    Add({"A", "B", "F1", "F2"}, {"F1.x=A.x", "F1.x=B.x", "F2.x=A.x", "F2.x=B.x"});
    // This is the join of F2 with A. Taking the proposal F1 has to replace it, not add to it.
    ElementId other = universe.Joins()[2].Id();
    ContextEdit edit(universe, {other});
    EXPECT_TRUE(edit.TakeNextProposal());
    EXPECT_EQ(edit.name, "F1");
    EXPECT_FALSE(edit.joins.contains(other));
    ElementId id = edit.Store(universe);
    EXPECT_THROW(edit.Store(universe), UniverseError);  // its name is taken now

    // A column that has gone doesn't take a join out of its context.
    universe.Tables().Modify(universe.Tables()[0].Id(), [](auto& table) { table.columns[0].name = "y"; });
    // Made from the stored context, so storing it again changes that one and its own name is no
    // obstacle.
    ContextEdit again(universe, *universe.Contexts().Find(id));
    again.description = "What was sold";
    again.Store(universe);
    EXPECT_EQ(universe.Contexts()[0]->joins.size(), 2u);

    // All four joins together form one ring from A by F1 and B to F2 and back.
    for (const Join* join : universe.Joins()) again.joins.insert(join->Id());
    EXPECT_EQ(again.LoopCount(), 1u);
}
