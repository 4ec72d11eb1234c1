/*
 * Tests how loops among the joins of a universe are found and opened. JoinGraph lists the loops,
 * findLoopAlias looks for a join that can lead to a second copy of its table, and addLoopAlias
 * makes that copy and moves the join. Where no alias fits, proposeContexts offers sets of joins to
 * choose between. Cardinalities decide much of this, so the tests set them on the joins or have
 * them detected, and then check that no loop is left.
 */
#include "reporting/universe/loop_solutions.h"

#include <gtest/gtest.h>

#include "reporting/databases/cardinality_detector.h"
#include "reporting/shop.h"
#include "reporting/universe/join_text.h"

namespace reporting {
namespace {

TEST(LoopSolutions, AnAliasTakesOverOneOfTwoWays) {
    Shop shop;
    Universe& universe = shop.Universe();
    JoinValues added = makeJoin(universe, "supplier.country_code=country.country_code");
    Connection connection(universe.Definition().connectionText, shop.folder.Path(""));
    // Taken from the rows of the shop's database, since the direction of a join decides which
    // table can have the alias.
    added.cardinality = CardinalityDetector(universe, connection).Detect(added);
    EXPECT_EQ(added.cardinality, Cardinality::manyToOne);  // although each supplier has another country
    // The shop's joins already connect the two tables by another way, so this one closes the loop.
    ElementId id = universe.Joins().Add(added).Id();

    std::vector<JoinLoop> loops = JoinGraph(universe).Loops();
    ASSERT_EQ(loops.size(), 1u);
    EXPECT_TRUE(proposeContexts(universe).empty());
    std::optional<LoopAlias> alias = findLoopAlias(universe, loops[0]);
    ASSERT_TRUE(alias);
    std::vector<std::string> names;
    // The copy of country needs a copy of region, because country leads on to it. Otherwise both
    // countries would meet again in one region and the loop would just be longer.
    for (ElementId table : addLoopAlias(universe, *alias))
        names.push_back((*universe.Tables().Find(table))->name);
    EXPECT_EQ(names, (std::vector<std::string>{"country2", "region2"}));
    // The join keeps its id and changes its end. The 11 joins counted below include it and the new
    // one from country2 to region2.
    EXPECT_EQ((*universe.Joins().Find(id))->text, "supplier.country_code=country2.country_code");
    EXPECT_TRUE(findJoin(universe, "country2.region_id=region2.region_id"));
    EXPECT_EQ(universe.Joins().Count(), 11u);
    EXPECT_TRUE(JoinGraph(universe).Loops().empty());
}

TEST(LoopSolutions, AnAliasLeavesWhatLeadsToItAlone) {
    Universe universe;
    for (const char* name : {"sale", "customer", "account", "branch"})
        universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
    auto add = [&](const char* text, Cardinality cardinality) {
        return universe.Joins().Add(makeJoin(universe, text, cardinality)).Id();
    };
    add("sale.x=customer.x", Cardinality::manyToOne);
    add("customer.x=account.x", Cardinality::oneToOne);
    add("customer.x=branch.x", Cardinality::manyToOne);
    add("sale.x=account.x", Cardinality::manyToOne);
    // Customers have one account each and the other way round, so either could get the alias.
    EXPECT_FALSE(findLoopAlias(universe, JoinGraph(universe).Loops()[0]));

    // A sale no longer leads to a single customer, so the two tables aren't alike any more and the
    // choice is clear.
    universe.Joins().Modify(universe.Joins()[0].Id(),
                            [](JoinValues& join) { join.cardinality = Cardinality::manyToMany; });
    std::optional<LoopAlias> alias = findLoopAlias(universe, JoinGraph(universe).Loops()[0]);
    ASSERT_TRUE(alias);
    // Nothing has to be copied along with the alias, unlike region in the test before.
    EXPECT_TRUE(alias->entailed.empty());
    addLoopAlias(universe, *alias);
    EXPECT_TRUE(JoinGraph(universe).Loops().empty());
}

TEST(LoopSolutions, AnAliasPartsTwoRolesOfATable) {
    // Runs with unknown cardinality as well: two pairs of joins between the same tables must be
    // enough to see two roles.
    for (Cardinality cardinality : {Cardinality::manyToOne, Cardinality::unknown}) {
        Universe universe;
        universe.Tables().Add({.name = "trip", .columns = {{"year"}, {"day"}, {"end_year"}, {"end_day"}}});
        universe.Tables().Add({.name = "calendar", .columns = {{"year"}, {"day"}}});
        auto add = [&](const char* text) { universe.Joins().Add(makeJoin(universe, text, cardinality)); };
        add("trip.year=calendar.year");
        add("trip.day=calendar.day");
        EXPECT_TRUE(JoinGraph(universe).Loops().empty());  // a key of two columns
        // The second pair gives the calendar another role. The four joins make one loop of two
        // tables, not one for each pair of joins.
        add("trip.end_year=calendar.year");
        add("trip.end_day=calendar.day");
        std::vector<JoinLoop> loops = JoinGraph(universe).Loops();
        ASSERT_EQ(loops.size(), 1u);
        EXPECT_EQ(pathOfLoop(universe, loops[0]), "trip>>calendar>>trip");
        std::optional<LoopAlias> alias = findLoopAlias(universe, loops[0]);
        ASSERT_TRUE(alias);
        addLoopAlias(universe, *alias);
        EXPECT_TRUE(JoinGraph(universe).Loops().empty());
        // Both joins of the second key have to move to calendar2 together; moving one would tear
        // the key apart. The order of the joins stays as it was.
        std::string texts;
        for (const Join* join : universe.Joins()) texts += (*join)->text + ' ';
        EXPECT_EQ(texts,
                  "trip.year=calendar.year trip.day=calendar.day "
                  "trip.end_year=calendar2.year trip.end_day=calendar2.day ");
    }
}

TEST(LoopSolutions, ATableStaysWhatTheKeyOfItsNameLeadsTo) {
    // In the first case the key teacher_id matches the name of the table teacher, in the second
    // the table only ends in that name and its column is called teacher_id.
    for (const char* joined : {"teacher.id", "dim_teacher.teacher_id"}) {
        std::string named = std::string("lesson.teacher_id=") + joined,
                    other = std::string("lesson.substitute_id=") + joined;
        // Both orders are tried, so that the choice can't rest on which join was made first.
        for (const auto& joins : {std::vector{named, other}, std::vector{other, named}}) {
            Universe universe;
            universe.Tables().Add({.name = "lesson", .columns = {{"teacher_id"}, {"substitute_id"}}});
            universe.Tables().Add({.name = "teacher", .columns = {{"id"}}});
            universe.Tables().Add({.name = "dim_teacher", .columns = {{"teacher_id"}}});
            for (const std::string& join : joins)
                universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
            std::optional<LoopAlias> alias = findLoopAlias(universe, JoinGraph(universe).Loops()[0]);
            ASSERT_TRUE(alias);
            // The join to be moved has to be that of substitute_id. The plain table stays with
            // lesson.teacher_id, which is named after it.
            EXPECT_EQ((*universe.Joins().Find(alias->join))->text, other);
        }
    }
}

TEST(LoopSolutions, AnAliasEndsARingOfKeys) {
    Universe universe;
    for (const char* name : {"department", "team", "employee"}) {
        universe.Tables().Add(
            {.name = name, .columns = {{"id"}, {"head_id"}, {"department_id"}, {"team_id"}}});
    }
    // Each table leads to the next and the last one back to the first, so no table stands at the
    // end of the ring. Two of the keys carry the name of the table they lead to, and head_id
    // doesn't.
    for (const char* join :
         {"department.head_id=employee.id", "team.department_id=department.id", "employee.team_id=team.id"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    std::optional<LoopAlias> alias = findLoopAlias(universe, JoinGraph(universe).Loops()[0]);
    ASSERT_TRUE(alias);
    // Just employee2 is added. Copying what employee leads to as well would go on to team and
    // department and come round to employee again.
    EXPECT_EQ(addLoopAlias(universe, *alias).size(), 1u);
    EXPECT_TRUE(findJoin(universe, "department.head_id=employee2.id"));
}

// An order's country stays his own: it doesn't become that of his client without a word.
TEST(LoopSolutions, AnAliasChangesNoAnswerOfRowsWithAnotherWay) {
    Universe universe;
    for (const char* name : {"parcel", "order", "client", "country"})
        universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
    for (const char* join : {"order.x=client.x", "client.x=country.x", "order.x=country.x",
                             "parcel.x=order.x", "parcel.x=client.x"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    JoinLoop loop;
    // The loop is put together by hand from the last four joins: parcel, order, country, client.
    // The first join, order.x=client.x, cuts across it and is left out, but has to be taken into
    // account all the same.
    for (std::size_t place : {1, 2, 3, 4}) loop.push_back(universe.Joins()[place].Id());
    std::optional<LoopAlias> alias = findLoopAlias(universe, loop);
    ASSERT_TRUE(alias);
    // If the join of the order moved instead, an order would still reach the plain country through
    // its client and show that one. With the client's join moved, order.x=country.x remains its
    // one way there.
    EXPECT_EQ((*universe.Joins().Find(alias->join))->text, "client.x=country.x");
}

TEST(LoopSolutions, AnAliasBehindAnotherOneKeepsAllJoinsOfItsKey) {
    Universe universe;
    for (const char* name : {"sale", "seller", "city", "land"})
        universe.Tables().Add({.name = name, .columns = {{"id"}, {"city"}, {"land"}, {"zone"}}});
    // City and land are joined by a key of two columns, which counts as one connection, so the
    // loop of sale, seller and city is the only one.
    for (const char* join : {"sale.id=seller.id", "seller.city=city.id", "sale.city=city.id",
                             "city.land=land.land", "city.zone=land.zone"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    std::vector<JoinLoop> loops = JoinGraph(universe).Loops();
    ASSERT_EQ(loops.size(), 1u);
    std::optional<LoopAlias> alias = findLoopAlias(universe, loops[0]);
    ASSERT_TRUE(alias);
    // These are city2 and land2. Both joins of the key have to be copied, or city2 would be
    // matched to land2 by half of it.
    EXPECT_EQ(addLoopAlias(universe, *alias).size(), 2u);
    EXPECT_TRUE(findJoin(universe, "city2.land=land2.land"));
    EXPECT_TRUE(findJoin(universe, "city2.zone=land2.zone"));
}

TEST(LoopSolutions, ContextsPartWhatSeveralTablesShare) {
    Universe universe;
    for (const char* name : {"A", "B", "F1", "F2"})
        universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
    // F1 and F2 both lead to A and B, which makes the ring F1, A, F2, B. A and B are each shared
    // by two tables instead of having two roles for one, so no alias is found.
    for (const char* join : {"F1.x=A.x", "F1.x=B.x", "F2.x=A.x", "F2.x=B.x"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    JoinGraph graph(universe);
    ASSERT_EQ(graph.Loops().size(), 1u);
    EXPECT_FALSE(findLoopAlias(universe, graph.Loops()[0]));
    std::vector<ContextValues> contexts = proposeContexts(universe);
    ASSERT_EQ(contexts.size(), 2u);
    for (const ContextValues& context : contexts) {
        EXPECT_EQ(context.joins.size(), 2u) << context.name;
        universe.Contexts().Add(context);
    }
    EXPECT_EQ(contexts[0].name, "F1");
    EXPECT_EQ(contexts[1].name, "F2");
    // The graph was made before the contexts were added and still has to take them into account.
    EXPECT_TRUE(graph.ContextsOf(graph.Loops()[0]).isSolved);
    // The names proposed must be free in the universe; F1 is taken by now.
    EXPECT_EQ(proposeContexts(universe)[0].name, "F1 2");
}

TEST(LoopSolutions, AContextKeepsTheNearestWaysOfWhatItBeginsAt) {
    Universe universe;
    for (const char* name : {"entity", "firm", "client", "fee", "note", "credit"})
        universe.Tables().Add({.name = name, .columns = {{.name = "x"}}});
    // No join leads to credit, so a context begins there. It reaches entity by fee in two steps,
    // or by note and client in three.
    for (const char* join : {"client.x=firm.x", "client.x=entity.x", "fee.x=firm.x", "fee.x=entity.x",
                             "credit.x=fee.x", "credit.x=note.x", "note.x=client.x", "credit.x=firm.x"})
        universe.Joins().Add(makeJoin(universe, join, Cardinality::manyToOne));
    std::vector<ContextValues> contexts = proposeContexts(universe);
    ASSERT_FALSE(contexts.empty());
    EXPECT_EQ(contexts[0].name, "credit");
    auto has = [&](const char* join) {
        return std::ranges::find(contexts[0].joins, findJoin(universe, join)->Id()) !=
               contexts[0].joins.end();
    };
    // The shorter way is kept and the last join of the longer one left out, or the context would
    // contain a loop itself.
    EXPECT_TRUE(has("fee.x=entity.x"));
    EXPECT_FALSE(has("client.x=entity.x"));
    // What one context leaves out has to turn up in another. A join in none of them could not be
    // used by way of these contexts.
    for (const Join* join : universe.Joins()) {
        EXPECT_TRUE(std::ranges::any_of(contexts, [&](const ContextValues& context) {
            return std::ranges::find(context.joins, join->Id()) != context.joins.end();
        })) << (*join)->text;
    }
}

}  // namespace
}  // namespace reporting
