/*
 * Edits the hierarchies of a universe in a HierarchyEdit, a working copy that reaches the document
 * when Store runs inside a command. The tests add, rename, move and remove items and compare the
 * outcome as one line of text from Shown. An Item names a hierarchy and, if it has an object id,
 * an object inside it. The fixture starts from the shop without its own hierarchy, so what Shown
 * lists comes from the test itself.
 */
#include "designeragent/items/hierarchy_edit.h"

#include <gtest/gtest.h>

#include "designeragent/document/universe_document.h"
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

class HierarchyEditTest : public testing::Test {
protected:
    using Item = HierarchyEdit::Item;

    ElementReference Object(const char* className, const char* name) {
        return {ElementKind::object, document.Universe().FindObject(className, name)->Id()};
    }
    ElementReference Class(const char* name) {
        return {ElementKind::classKind, document.Universe().Classes().FindByName(name)->Id()};
    }
    // "Time: Order date, City; Places: Region"
    std::string Shown() {
        std::string text;
        for (const auto& hierarchy : edit.All()) {
            text += (text.empty() ? "" : "; ") + hierarchy.name + ":";
            for (ElementId id : hierarchy.objects)
                text += " " + (*document.Universe().Objects().Find(id))->name;
        }
        return text;
    }
    Item AddNamed(const char* name, const std::vector<ElementReference>& objects) {
        // The hierarchy gets its name before the objects are added, since one that never had a
        // name disappears when it is given an empty one.
        Item item = edit.AddEmpty();
        edit.Rename(item.hierarchy, name);
        edit.Add(objects, item);
        return item;
    }

    // The shop without its own hierarchy.
    const Universe& Emptied() {
        // This is a command of its own, so \"Empty\" is the undo name that a test finds before it
        // stores anything.
        document.Run("Empty", [](Universe& changed) {
            changed.Remove({{ElementKind::hierarchy, changed.Hierarchies()[0].Id()}});
            changed.ModifyDefinition([](UniverseDefinition& values) { values.usesHierarchies = false; });
        });
        return document.Universe();
    }

    // The order of these members matters: Emptied changes the document while edit is being made,
    // and edit then copies the result.
    UniverseDocument document{"examples/shop/Shop.universe"};
    HierarchyEdit edit{Emptied()};
    ElementReference region = Object("Geography", "Region"), country = Object("Geography", "Country"),
                     city = Object("Customers", "City");
};

TEST_F(HierarchyEditTest, TakesClassesAndObjectsOnce) {
    // Without a target, a class becomes a hierarchy that has its name and takes its objects in
    // their order.
    auto added = edit.Add({Class("Geography")}, {});
    EXPECT_EQ(Shown(), "Geography: Region Country");
    // With an object as the target, new ones go right behind it. Region is there already and isn't
    // added twice, so City alone is put in.
    edit.Add({city, region}, {added[0].hierarchy, region.id});
    EXPECT_EQ(Shown(), "Geography: Region City Country");
    EXPECT_EQ(edit.Add({Class("Geography")}, {}), added);  // it is there
    // A class makes a hierarchy of its own even when the target is another hierarchy, and is
    // placed after it.
    edit.Add({Class("Orders")}, added[0]);
    EXPECT_EQ(Shown(),
              "Geography: Region City Country; Orders: Order number Order date Shipped date Sold by");
    EXPECT_TRUE(edit.Holds(city.id));
    edit.Remove({{added[0].hierarchy, city.id}});
    EXPECT_FALSE(edit.Holds(city.id));
}

TEST_F(HierarchyEditTest, AnEmptyNameEndsOnlyWhatNeverHadOne) {
    Item places = AddNamed("Places", {region});
    // A blank name is refused without an exception, and the old name stays.
    edit.Rename(places.hierarchy, " ");
    EXPECT_EQ(Shown(), "Places: Region");
    // This hierarchy never had a name, so leaving the name empty takes it away again.
    edit.Rename(edit.AddEmpty().hierarchy, "");
    EXPECT_EQ(Shown(), "Places: Region");
    Item other = AddNamed("Other", {});
    // Names that are taken or too long throw, and Other keeps its name, as Shown confirms below.
    EXPECT_THROW(edit.Rename(other.hierarchy, "Places"), UniverseError);
    EXPECT_THROW(edit.Rename(other.hierarchy, std::string(36, 'x')), UniverseError);
    EXPECT_EQ(Shown(), "Places: Region; Other:");
}

TEST_F(HierarchyEditTest, MovesUpAndDownPastWhatIsNotSelected) {
    Item one = AddNamed("One", {region, country, city}), two = AddNamed("Two", {region}),
         three = AddNamed("Three", {});
    // PlaceAbove and PlaceBelow find the target for a selection, or nothing if it can't go
    // further. Move then returns the items where they are now, so a caller can keep them selected.
    auto move = [&](HierarchyEdit::Items selected, auto place) {
        auto to = (edit.*place)(selected);
        return to ? edit.Move(selected, *to) : HierarchyEdit::Items();
    };
    auto up = &HierarchyEdit::PlaceAbove, down = &HierarchyEdit::PlaceBelow;
    Item regionInOne{one.hierarchy, region.id}, cityInOne{one.hierarchy, city.id};
    EXPECT_FALSE(edit.PlaceAbove({regionInOne}));
    // The selected objects move as a block past the next one that isn't selected: Region and
    // Country step over City and keep their order.
    move({regionInOne, {one.hierarchy, country.id}}, down);
    EXPECT_EQ(Shown(), "One: City Region Country; Two: Region; Three:");
    EXPECT_EQ(move({cityInOne}, down), HierarchyEdit::Items{cityInOne});
    EXPECT_EQ(Shown(), "One: Region City Country; Two: Region; Three:");
    // Country is the last in One, so down takes it to the head of Two. The returned item names
    // Two, and moving it up puts it back at the end of One.
    auto moved = move({{one.hierarchy, country.id}}, down);
    EXPECT_EQ(moved, (HierarchyEdit::Items{{two.hierarchy, country.id}}));
    EXPECT_EQ(Shown(), "One: Region City; Two: Country Region; Three:");
    move(moved, up);
    EXPECT_EQ(Shown(), "One: Region City Country; Two: Region; Three:");
    move({{two.hierarchy, region.id}}, up);  // One has it already
    EXPECT_EQ(Shown(), "One: Region City Country; Two: Region; Three:");

    move({one, two, regionInOne}, down);  // the hierarchies alone
    // One and Two step over Three together. Region, selected inside One, isn't moved separately.
    EXPECT_EQ(Shown(), "Three:; One: Region City Country; Two: Region");
    move({one, two}, up);
    EXPECT_EQ(Shown(), "One: Region City Country; Two: Region; Three:");
    // The first hierarchy has no place above it and the last none below.
    EXPECT_FALSE(edit.PlaceAbove({one}));
    EXPECT_FALSE(edit.PlaceBelow({three}));
}

TEST_F(HierarchyEditTest, ChangesNothingBesideLinkedHierarchies) {
    Universe linked, universe;
    linked.Hierarchies().Add({.name = "Linked"});
    addLink(universe, "linked.universe", linked);
    universe.Hierarchies().Add({.name = "Own"});
    // The snapshot is taken after the link and the own hierarchy are in place, so it shows any
    // trace that storing an unedited copy would leave.
    const UniverseSnapshot before = universe.TakeSnapshot();
    HierarchyEdit(universe).Store(universe);
    EXPECT_TRUE(universe.TakeSnapshot().HasSameContent(before));
}

TEST_F(HierarchyEditTest, StoresEverythingAsOneChange) {
    std::string before = describeUniverse(document.Universe());
    auto store = [&] { document.Run("Edit Hierarchies", [&](Universe& changed) { edit.Store(changed); }); };
    // Nothing was edited, so the command leaves no undo step and \"Empty\" stays the last one.
    store();
    EXPECT_EQ(document.UndoName(), "Empty");
    AddNamed("One", {region});
    AddNamed("Two", {country, city});
    store();
    HierarchyEdit next(document.Universe());
    // A fresh edit numbers the hierarchies from 1, so One goes behind Two. The numbers stay with
    // their hierarchies after the move: 2 in the next line is still Two, although it now comes
    // first.
    next.Move({{1}}, {2});
    next.Remove({{2, city.id}});
    document.Run("Edit Hierarchies", [&](Universe& changed) { next.Store(changed); });
    const auto& stored = document.Universe().Hierarchies();
    ASSERT_EQ(stored.Count(), 2u);
    EXPECT_EQ(*stored[0], (HierarchyValues{"Two", {country.id}}));
    EXPECT_EQ(*stored[1], (HierarchyValues{"One", {region.id}}));
    // Emptied had switched this off, so storing hierarchies has switched it on.
    EXPECT_TRUE(document.Universe().Definition().usesHierarchies);
    // Each store was one command. Two undos lead back to the emptied shop, which is where the text
    // was taken.
    document.Undo();
    document.Undo();
    EXPECT_TRUE(describeUniverse(document.Universe()) == before);
}
