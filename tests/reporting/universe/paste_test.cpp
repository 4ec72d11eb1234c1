/*
 * Checks that selected elements can be written as a block of text and pasted into the same
 * universe or another one. Tests write a block, may change the universe or the target, paste, and
 * mostly look the copies up by name, because their ids are new. In the same universe copies get
 * free names, and selected tables become aliases; another universe gets the tables it lacks.
 * References between copied elements have to lead to the copies.
 */
#include "reporting/universe/paste.h"

#include <gtest/gtest.h>

#include "reporting/universe/consistency.h"
#include "reporting/universe/element_block.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

class Pasting : public testing::Test {
protected:
    Pasting() {
        orders = universe.Tables()
                     .Add({.name = "orders", .columns = {{.name = "id"}}, .place = GridPoint{5, 9}})
                     .Id();
        region = universe.Tables()
                     .Add({.name = "region", .columns = {{.name = "id"}}, .place = GridPoint{20, 4}})
                     .Id();
        home = universe.Tables().Add({.name = "home", .aliasOf = region}).Id();
        universe.Joins().Add(makeJoin(universe, "orders.id=region.id"));
        universe.Joins().Add(makeJoin(universe, "orders.id=home.id"));
        places = universe.AddClass({.name = "Places"}).Id();
        ElementId inner = universe.AddClass({.name = "Inner"}, places).Id();
        city = universe.AddObject({.name = "City", .tables = {region}}, places).Id();
        // A detail of an object in the outer class, so a copy has to carry a reference across
        // classes.
        size =
            universe
                .AddObject({.name = "Size", .qualification = Qualification::detail, .detailOf = city}, inner)
                .Id();
        universe.AddCondition({.name = "Large"}, inner);
        // Reads the fixture's universe at each call, so it goes by the tables that are there at
        // that moment.
        target.nameAlias = [&](const std::string& taken) { return proposeAlias(universe, taken); };
    }

    Selection All(ElementKind wanted) const {
        Selection all;
        universe.VisitLists([&](ElementKind kind, const auto& list) {
            for (const auto* element : list) {
                if (kind == wanted) all.insert({kind, element->Id()});
            }
        });
        return all;
    }

    Universe universe;
    PasteTarget target;
    ElementId orders, region, home, places, city, size;
};

}  // namespace

TEST_F(Pasting, GivesClassesNamesAndIdsOfTheirOwn) {
    Selection pasted = pasteBlock(universe, writeBlock(universe, {{ElementKind::classKind, places}}), target);
    ASSERT_EQ(pasted.size(), 1u);
    EXPECT_TRUE(isConsistent(universe));
    EXPECT_EQ((*universe.Classes().Find(pasted.begin()->id))->name, "Places 2");
    // City and Size keep their names, since their classes are new. The copied Size must belong to
    // the copied City, while the table is the one already there.
    const Object* copy = universe.FindObject("Inner 2", "Size");
    EXPECT_EQ((*copy)->detailOf, universe.FindObject("Places 2", "City")->Id());
    EXPECT_EQ((*universe.FindObject("Places 2", "City"))->tables, std::vector{region});
    EXPECT_EQ(universe.Conditions().Count(), 2u);

    // Without its class, an object is still the detail of what has that name.
    target.items = {places, 0};
    // City is taken in Places, so its copy becomes City 2, and Size has to follow that copy
    // instead of the old City.
    pasted = pasteBlock(
        universe, writeBlock(universe, {{ElementKind::object, size}, {ElementKind::object, city}}), target);
    EXPECT_EQ((*universe.Classes().Find(places))->objects.size(), 3u);
    EXPECT_EQ((*universe.FindObject("Places", "Size"))->detailOf,
              universe.FindObject("Places", "City 2")->Id());
    target.items = {};
    // An object needs a class to go into, and without target items there is none.
    EXPECT_THROW(pasteBlock(universe, writeBlock(universe, {{ElementKind::object, city}}), target),
                 UniverseError);
}

TEST_F(Pasting, LetsCopiesNameEachOther) {
    // Only references to copied elements may change: Places\City becomes Places 2\City although
    // @select is in small letters, and Other\City stays because the block has no such object.
    universe.Objects().Modify(size, [](ObjectValues& values) {
        values.select = "length(@select(Places\\City)) + @Select(Other\\City)";
    });
    auto conditionOf = [&](const char* className) {
        return universe.FindConditionIn(universe.Classes().FindByName(className)->Id(), "Large");
    };
    const ElementId large = conditionOf("Inner")->Id();
    // The condition also names itself; its copy has to name the copy, and the original must stay
    // as it is.
    universe.Conditions().Modify(large, [](ConditionValues& values) {
        values.where = "@Select(Inner\\Size) > 5 AND @Where(Inner\\Large)";
    });
    pasteBlock(universe, writeBlock(universe, {{ElementKind::classKind, places}}), target);
    EXPECT_EQ((*universe.FindObject("Inner 2", "Size"))->select,
              "length(@Select(Places 2\\City)) + @Select(Other\\City)");
    EXPECT_EQ((*conditionOf("Inner 2"))->where, "@Select(Inner 2\\Size) > 5 AND @Where(Inner 2\\Large)");
    EXPECT_EQ((*universe.Conditions().Find(large))->where,
              "@Select(Inner\\Size) > 5 AND @Where(Inner\\Large)");
}

TEST_F(Pasting, BringsTheTablesOfObjectsAndConditionsToAUniverseWithoutThem) {
    // Neither of the two lists its tables; home and orders appear only in the texts and have to be
    // found there.
    universe.AddObject({.name = "Home", .select = "home.id"}, places);
    universe.AddCondition({.name = "First", .where = "orders.id=1"}, places);
    std::string block = writeBlock(universe, {{ElementKind::classKind, places}});
    Universe other;
    // A table of the same name is used and not doubled, which leaves three: orders, region and
    // home.
    ElementId present = other.Tables().Add({.name = "orders"}).Id();
    EXPECT_EQ(pasteBlock(other, block, {}).size(), 1u);  // the class
    EXPECT_EQ(other.Tables().Count(), 3u);
    EXPECT_EQ(other.FindTable("orders")->Id(), present);
    ElementId added = other.FindTable("region")->Id();
    EXPECT_EQ((*other.FindTable("home"))->aliasOf, added);
    EXPECT_EQ((*other.FindObject("Places", "City"))->tables, std::vector{added});
    EXPECT_TRUE(isConsistent(other));
}

TEST_F(Pasting, BringsTablesWithTheirJoins) {
    Selection structure = All(ElementKind::table);
    structure.merge(All(ElementKind::join));
    std::string block = writeBlock(universe, structure);
    // The smallest x and y of the copied places move to this point. These are 5 from orders and 4
    // from region, so orders goes from 5, 9 to 100 and 50 + 9 - 4 = 55.
    target.point = {100, 50};
    pasteBlock(universe, block, target);
    EXPECT_EQ((*universe.FindTable("orders2"))->aliasOf, orders);
    EXPECT_EQ((*universe.FindTable("orders2"))->place, (GridPoint{100, 55}));
    EXPECT_EQ((*universe.FindTable("home2"))->aliasOf, region);
    EXPECT_TRUE(findJoin(universe, "orders2.id=home2.id"));
    EXPECT_EQ(universe.Joins().Count(), 4u);

    Universe other;
    // An alias needs its table, so region comes along although it isn't selected.
    pasteBlock(other, writeBlock(universe, {{ElementKind::table, home}}), {});
    EXPECT_EQ((*other.FindTable("home"))->aliasOf, other.FindTable("region")->Id());
    EXPECT_EQ(other.Tables().Count(), 2u);
    EXPECT_EQ(writeBlock(universe, {*All(ElementKind::join).begin()}), "");
}

// The alias that is proposed for one table may be the name of another one that comes along.
TEST_F(Pasting, LosesNoTableWhoseNameAnAliasTakes) {
    ElementId second = universe.Tables().Add({.name = "orders2", .aliasOf = orders}).Id();
    std::string block = writeBlock(universe, {{ElementKind::table, orders}, {ElementKind::table, second}});
    // Removed only after writing, so orders2 looks free when a name for orders is proposed, yet
    // the block has a table of that name too. One of the two must become orders3.
    universe.Remove({{ElementKind::table, second}});
    pasteBlock(universe, block, target);
    EXPECT_EQ((*universe.FindTable("orders2"))->aliasOf, orders);
    EXPECT_EQ((*universe.FindTable("orders3"))->aliasOf, orders);
}

TEST_F(Pasting, RefusesWhatIsNotWhole) {
    std::string block = writeBlock(universe, All(ElementKind::table));
    // Nothing may be left behind by a shortened block: after all attempts there are still just the
    // fixture's three tables.
    for (std::size_t length = 0; length < block.size(); length++)
        EXPECT_THROW(pasteBlock(universe, block.substr(0, length), target), UniverseError) << length;
    EXPECT_EQ(universe.Tables().Count(), 3u);
}
