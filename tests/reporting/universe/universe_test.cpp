/*
 * Checks that a universe stays whole while it changes: what removals take along, what undo and
 * redo give back, how numbers are given and names found. The tests change elements directly or
 * through a CommandHistory over the same universe, which records the change under a name so that
 * it can be undone. The fixture ends by marking the universe as saved, and IsModified is measured
 * from there.
 */
#include "reporting/universe/universe.h"

#include <gtest/gtest.h>

#include <ctime>

#include "reporting/universe/command_history.h"

using namespace reporting;

namespace {

// Two classes with an object and its detail, two joined tables and an alias.
class SmallUniverse : public testing::Test {
protected:
    SmallUniverse() {
        region = universe.Tables().Add({.name = "region", .columns = {{.name = "region_id"}}}).Id();
        country = universe.Tables().Add({.name = "country", .columns = {{.name = "region_id"}}}).Id();
        alias = universe.Tables().Add({.name = "home", .aliasOf = country}).Id();
        join = Join(country, region);
        aliasJoin = Join(alias, region);
        context = universe.Contexts().Add({.name = "all", .joins = {join, aliasJoin}}).Id();
        places = universe.AddClass({.name = "Places"}).Id();
        people = universe.AddClass({.name = "People"}).Id();
        city = universe.AddObject({.name = "City"}, places).Id();
        // Size lies in People but is a detail of City in Places, so that removing one class
        // reaches into the other.
        size =
            universe
                .AddObject({.name = "Size", .qualification = Qualification::detail, .detailOf = city}, people)
                .Id();
        universe.MarkSaved();
    }

    ElementId Join(ElementId left, ElementId right) {
        return universe.Joins().Add({.ends = {JoinEnd{left, {}}, JoinEnd{right, {}}}}).Id();
    }

    Universe universe;
    CommandHistory history{universe};
    ElementId region, country, alias, join, aliasJoin, context, places, people, city, size;
};

}  // namespace

TEST_F(SmallUniverse, RemovalsLeaveNothingThatPointsToWhatIsGone) {
    universe.Remove({{ElementKind::table, country}});
    // Only region is left: country takes its alias along, with these go both joins, and the
    // context stays without joins.
    EXPECT_EQ(universe.Tables().Count(), 1u);
    EXPECT_EQ(universe.Joins().Count(), 0u);
    EXPECT_TRUE((*universe.Contexts().Find(context))->joins.empty());

    universe.Remove({{ElementKind::classKind, places}});
    // 0 is the parent of the classes at the top. Size outlives the object that it was a detail of
    // and becomes a dimension.
    EXPECT_EQ(universe.SubclassesOf(0), std::vector{people});
    EXPECT_EQ(universe.Objects().Find(city), nullptr);
    EXPECT_EQ((*universe.Objects().Find(size))->qualification, Qualification::dimension);
}

TEST_F(SmallUniverse, UndoGivesBackValuesIdsAndAddresses) {
    const Object* address = universe.Objects().Find(city);
    UniverseSnapshot first = universe.TakeSnapshot();
    history.Run("Rename",
                [&] { universe.Objects().Modify(city, [](ObjectValues& values) { values.name = "Town"; }); });
    history.Run("New Class", [&] { universe.AddClass({.name = "More"}, places); });
    history.Run("Delete", [&] { universe.Remove({{ElementKind::table, region}}); });
    EXPECT_TRUE(universe.IsModified());
    EXPECT_EQ(history.UndoName(), "Delete");
    UniverseSnapshot last = universe.TakeSnapshot();

    for (int i = 0; i < 3; i++) history.Undo();
    EXPECT_FALSE(universe.IsModified());
    EXPECT_TRUE(universe.TakeSnapshot().HasSameContent(first));
    // Undo puts the former values back into the same object, so that a pointer taken before the
    // change still leads to it.
    EXPECT_EQ(universe.Objects().Find(city), address);
    EXPECT_EQ(universe.FindObject("Places", "City"), address);
    EXPECT_EQ(universe.FindObject("Places", "Town"), nullptr);
    EXPECT_EQ(history.RedoName(), "Rename");

    for (int i = 0; i < 3; i++) history.Redo();
    EXPECT_TRUE(universe.TakeSnapshot().HasSameContent(last));
    history.Undo();
    // A new command after an undo ends what could be redone.
    history.Run("Move", [&] { universe.MoveClass(people, places); });
    EXPECT_EQ(history.RedoName(), "");
}

TEST_F(SmallUniverse, RefusedAndEmptyCommandsLeaveNoTrace) {
    // The removal comes before the step that is refused, a class moved into itself. So region is
    // only there afterwards if the first step is taken back.
    auto refuse = [&] {
        universe.Remove({{ElementKind::table, region}});
        universe.MoveClass(places, places);
    };
    EXPECT_THROW(history.Run("Refused", refuse), UniverseError);
    // The refusal is caught within the outer command, which then has changed nothing and isn't
    // recorded either.
    history.Run("Tries", [&] { EXPECT_THROW(history.Run("Part", refuse), UniverseError); });
    EXPECT_NE(universe.Tables().Find(region), nullptr);
    history.Run("Same name", [&] {
        universe.Classes().Modify(places, [](ClassValues& values) { values.name = "Places"; });
    });
    EXPECT_FALSE(universe.IsModified());
    EXPECT_EQ(history.UndoName(), "");
}

TEST_F(SmallUniverse, GivesNumbersAgainOnlyWhenAllAreUsed) {
    ElementId removed = universe.Notes().Add({}).Id();
    universe.Notes().Remove({removed});
    EXPECT_EQ(universe.Notes().Add({}).Id(), removed + 1);
    // With the largest number counted as used, those that became free are given again: removed is
    // free, while removed + 1 is in use.
    universe.Notes().ContinueNumbersBehind(largestElementNumber);
    EXPECT_EQ(universe.Notes().Add({}).Id(), removed);
}

TEST_F(SmallUniverse, FindsTablesByTheRuleOfTheDatabase) {
    EXPECT_EQ(universe.FindTable("REGION")->Id(), region);
    EXPECT_NE(universe.FindColumn(*universe.Tables().Find(alias), "Region_ID"), nullptr);
    universe.ModifyDefinition([](UniverseDefinition& values) { values.hasCaseSensitiveNames = true; });
    EXPECT_EQ(universe.FindTable("REGION"), nullptr);
    universe.Tables().Add({.name = "\xc3\x89t\xc3\xa9"});
    // FindTable tells capitals apart after the switch, while FindIgnoringCase still doesn't, not
    // even with letters beyond ASCII.
    EXPECT_NE(universe.Tables().FindIgnoringCase("\xc3\xa9T\xc3\x89"), nullptr);
}

TEST(LargeUniverse, ChangesInTimeThatDependsOnWhatChanges) {
    Universe universe;
    CommandHistory history(universe);
    for (int i = 0; i < 500; i++) {
        ElementId owner = universe.AddClass({.name = "Class " + std::to_string(i)}).Id();
        for (int j = 0; j < 40; j++) universe.AddObject({.name = "Object " + std::to_string(j)}, owner);
    }
    for (int i = 0; i < 5000; i++) universe.Tables().Add({.name = "T" + std::to_string(i)});

    // The clock starts once 20000 objects and 5000 tables exist, so that only the 20 changes and
    // their undos count. Four seconds leave a tenth of a second for each of these 40 steps.
    std::clock_t start = std::clock();
    for (int i = 0; i < 20; i++) {
        history.Run("Rename", [&] {
            ElementId id = universe.FindObject("Class 250", "Object 7")->Id();
            universe.Objects().Modify(id,
                                      [&](ObjectValues& values) { values.description = std::to_string(i); });
        });
    }
    for (int i = 0; i < 20; i++) history.Undo();
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
}
