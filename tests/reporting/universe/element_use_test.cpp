/*
 * Builds one small universe and checks which of its elements usedElements reports as needed by
 * others. Elements are referred to by alias, by select text, by context, by hierarchy, by
 * derivation or as the class of an object, and beside them stand some that nothing refers to. One
 * selection is taken at the end, so all elements must exist before it.
 */
#include "reporting/universe/element_use.h"

#include <gtest/gtest.h>

using namespace reporting;

TEST(ElementUse, IsFoundWhereverSomethingWouldMissAnElement) {
    Universe universe;
    auto table = [&](TableValues values) { return universe.Tables().Add(std::move(values)).Id(); };
    const ElementId city = table({.name = "city"}), home = table({.name = "home", .aliasOf = city}),
                    sale = table({.name = "sale"}), shop = table({.name = "shop"});
    auto joinOf = [&](ElementId one, ElementId other) {
        JoinValues join;
        join.ends[0].table = one;
        join.ends[1].table = other;
        return universe.Joins().Add(join).Id();
    };
    // Both joins touch sale, but only the first is in a context.
    const ElementId inContext = joinOf(home, sale), single = joinOf(sale, shop);
    universe.Contexts().Add({.name = "Sales", .joins = {inContext}});
    const ElementId full = universe.AddClass({.name = "Full"}).Id(),
                    empty = universe.AddClass({.name = "Empty"}).Id();
    // Puts each object into the class Full, which is what makes that class used and leaves Empty
    // unused.
    auto object = [&](ObjectValues values) { return universe.AddObject(std::move(values), full).Id(); };
    const ElementId date = object({.name = "Date", .select = "sale.day"}),
                    year = object({.name = "Year", .derivedFrom = date}), level = object({.name = "Level"}),
                    named = object({.name = "Named"}),
                    last = object({.name = "Last", .select = "upper(@Select(Full\\Named))"});
    universe.Hierarchies().Add({.name = "Levels", .objects = {level}});

    const Selection present = usedElements(universe);
    auto isUsed = [&](ElementKind kind, ElementId id) { return present.contains({kind, id}); };
    EXPECT_TRUE(isUsed(ElementKind::table, city)) << "by an alias";
    EXPECT_FALSE(isUsed(ElementKind::table, home)) << "a join goes with its table";
    EXPECT_TRUE(isUsed(ElementKind::table, sale)) << "by an object";
    // The table shop is an end of the join single, yet that doesn't count as a use.
    EXPECT_FALSE(isUsed(ElementKind::table, shop));
    EXPECT_TRUE(isUsed(ElementKind::join, inContext));
    EXPECT_FALSE(isUsed(ElementKind::join, single));
    EXPECT_TRUE(isUsed(ElementKind::classKind, full));
    EXPECT_FALSE(isUsed(ElementKind::classKind, empty));
    EXPECT_TRUE(isUsed(ElementKind::object, date)) << "by its year";
    EXPECT_FALSE(isUsed(ElementKind::object, year));
    EXPECT_TRUE(isUsed(ElementKind::object, level)) << "by a hierarchy";
    EXPECT_TRUE(isUsed(ElementKind::object, named)) << "by the SQL text of another one";
    EXPECT_FALSE(isUsed(ElementKind::object, last));
}
