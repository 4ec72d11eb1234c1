/*
 * Tests what becomes of the elements a universe takes over from another one by a link when that
 * other one changes, is made anew or goes. The fixture chains three universes, so what outer has
 * from inner passes through middle. A typical test changes middle or builds a substitute for it,
 * hands it to refreshLink and compares ids, names and texts in outer. Ids noted before the change
 * play the part of those in saved documents, and presentId leads from them to the ids of now.
 * Joins, contexts and texts that outer has of its own must keep pointing at the linked elements
 * meanwhile.
 */
#include "reporting/universe/links.h"

#include <gtest/gtest.h>

#include "reporting/universe/consistency.h"
#include "reporting/universe/former_ids.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "reporting/universe/waiting_elements.h"

using namespace reporting;

namespace {

// `outer` uses `middle`, which uses `inner`. Each has a table and a class with an object of its name.
class Links : public testing::Test {
protected:
    // The order matters: middle needs its link to inner before outer takes over middle, since
    // outer has no link to inner itself and gets those elements along with middle's.
    Links() {
        Fill(inner, "inner");
        Fill(middle, "middle");
        Fill(outer, "outer");
        addLink(middle, "inner.universe", inner);
        link = addLink(outer, "middle.universe", middle);
    }

    // The class has to be made first because the object needs its id as owner. For "inner" this
    // gives a table inner with the column id and, in a class inner, an object inner that selects
    // inner.id. FindObject therefore takes the same name twice, first for the class and then for
    // the object.
    static void Fill(Universe& universe, const std::string& name) {
        universe.Tables().Add({.name = name, .columns = {{.name = "id"}}});
        universe.AddObject({.name = name, .select = name + ".id"}, universe.AddClass({.name = name}).Id());
    }

    // Joins the names in the order of the table list, with a star for a table that comes by a
    // link. The fixture alone gives "outer middle* inner* ", so one comparison checks presence,
    // order and ownership together.
    std::string Tables() const {
        std::string names;
        for (const Table* table : outer.Tables()) names += (*table)->name + (table->IsOwn() ? " " : "* ");
        return names;
    }

    Universe inner, middle, outer;
    // The number by which outer knows its link to middle. refreshLink can hand back another one,
    // so a test that goes on after such a refresh has to store the result here.
    std::uint32_t link;
};

}  // namespace

TEST_F(Links, ShowElementsThatCanOnlyBeArranged) {
    EXPECT_EQ(Tables(), "outer middle* inner* ");
    EXPECT_TRUE(isConsistent(outer));
    // Both ids are those of linked elements; the table has even come two steps, from inner by way
    // of middle.
    ElementId table = outer.FindTable("inner")->Id(), item = outer.FindObject("middle", "middle")->Id();
    // Where a table stands may be set here although it is linked. The three calls after this one
    // would change what the other universe defines, and have to throw without leaving anything
    // half done.
    outer.Tables().Modify(table, [](TableValues& values) { values.place = {3, 4}; });
    EXPECT_THROW(renameElement(outer, {ElementKind::object, item}, "x"), UniverseError);
    EXPECT_THROW(outer.Remove({{ElementKind::table, table}}), UniverseError);
    EXPECT_THROW(outer.AddObject({.name = "x"}, (*outer.Objects().Find(item))->classId), UniverseError);
    EXPECT_TRUE(isConsistent(outer));

    // What changes there shows here after a refresh.
    renameElement(middle, {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}, "centre");
    // The object middle stays in its class although its text names the table that goes, so it must
    // still be found after the refresh.
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()}});
    middle.Tables().Add({.name = "new"});
    // Comparing the address later shows that the refresh updates the object itself instead of
    // putting a new one in its place.
    const Object* address = outer.Objects().Find(item);
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer inner* new* ");
    EXPECT_EQ(outer.FindObject("centre", "middle"), address);
    // middle knows nothing of this place, so a refresh that took over every value from there would
    // lose it.
    EXPECT_EQ((*outer.Tables().Find(table))->place, (GridPoint{3, 4}));
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, EndWithOrWithoutTheirElements) {
    // Lets both ways of ending the link start from the same state.
    UniverseSnapshot before = outer.TakeSnapshot();
    // The join is outer's own, but one of its ends is a linked table, so it can't outlive the link
    // when the elements go.
    outer.Joins().Add(makeJoin(outer, "outer.id=middle.id"));
    removeLink(outer, link);
    EXPECT_EQ(Tables(), "outer ");
    EXPECT_EQ(outer.Joins().Count(), 0u);
    EXPECT_TRUE(outer.Definition().links.empty());

    outer.Restore(before);
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=inner.id")).Id();
    ElementId known = outer.FindObject("inner", "inner")->Id();
    adoptLink(outer, link);
    // The object is outer's own from now on, and the id noted before must still lead to it.
    EXPECT_EQ(presentId(outer, {ElementKind::object, known}), outer.FindObject("inner", "inner")->Id());
    EXPECT_EQ(Tables(), "outer middle inner ");
    // The join keeps its id, while its end has to name the id that the table inner has after the
    // adoption.
    EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("inner")->Id());
    EXPECT_TRUE(outer.FindObject("inner", "inner")->IsOwn());
    EXPECT_TRUE(isConsistent(outer));
}

// Documents may know elements by a link that has ended.
TEST_F(Links, HaveNumbersThatStandForOneUniverse) {
    UniverseSnapshot before = outer.TakeSnapshot();
    ElementId known = outer.FindObject("inner", "inner")->Id();
    adoptLink(outer, link);
    // The adopted link has ended, but its number stays taken even when the same universe is linked
    // again, because the elements known by it now live on as outer's own.
    EXPECT_NE(addLink(outer, "middle.universe", middle), link);
    outer.Restore(before);
    removeLink(outer, link);
    // Another file is linked first, so a number that was simply the next free one would go to the
    // wrong universe here. The old number is kept for middle.universe, which gets it back on the
    // next line, and with it the object is found under its former id.
    EXPECT_NE(addLink(outer, "outer.universe", inner), link);
    EXPECT_EQ(addLink(outer, "middle.universe", middle), link);
    EXPECT_TRUE(outer.Objects().Find(known));
}

// Its numbers mean other elements then, and documents know elements by these.
TEST_F(Links, FindElementsByTheirNamesWhenAUniverseIsMadeAnew) {
    ElementId known = outer.FindObject("middle", "middle")->Id();
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=middle.id")).Id();
    ElementId own = outer.FindObject("outer", "outer")->Id();
    outer.Objects().Modify(own, [](ObjectValues& values) { values.select = "@Select(middle\\middle)"; });
    Universe anew;
    // Filling "first" before "middle" shifts the order: what was made first in the old universe is
    // made second in this one. Matching by number would take the elements of "first" for those of
    // "middle".
    Fill(anew, "first");
    Fill(anew, "middle");
    // The same outcome is expected whether the new universe comes under the old file name or under
    // another one.
    for (bool isOtherFile : {false, true}) {
        UniverseSnapshot before = outer.TakeSnapshot();
        if (isOtherFile)
            replaceLink(outer, link, "anew.universe", anew);
        else
            refreshLink(outer, link, anew);
        const Object* found = outer.FindObject("middle", "middle");
        // Guards the test itself: if the id had stayed the same, the check of presentId after it
        // would prove nothing.
        EXPECT_NE(found->Id(), known);
        EXPECT_EQ(presentId(outer, {ElementKind::object, known}), found->Id());
        EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("middle")->Id());
        EXPECT_EQ((*outer.Objects().Find(own))->select, "@Select(middle\\middle)");
        // The new universe has no link to inner, so what came through the old one has to go.
        EXPECT_FALSE(outer.FindTable("inner"));
        EXPECT_TRUE(isConsistent(outer));
        // Without this the second pass would start with a link that already leads to the new
        // universe.
        outer.Restore(before);
    }
}

// Documents may have been saved after it was made anew for the first time.
TEST_F(Links, KeepNumbersWhenAUniverseIsMadeAnewWithTheSameElements) {
    Universe user;
    std::uint32_t used = addLink(user, "inner.universe", inner);
    ElementId known = user.FindObject("inner", "inner")->Id();
    for (int time = 0; time < 2; time++) {
        // A fresh universe each time, but filled with the same names in the same order, so the
        // elements can be recognised and the id has to survive both rounds.
        Universe anew;
        Fill(anew, "inner");
        refreshLink(user, used, anew);
        EXPECT_EQ(user.FindObject("inner", "inner")->Id(), known);
    }
}

// The alias "role2" of a table, and a class with an object that shows it.
static void addRole(Universe& universe, const std::string& table) {
    // The three texts below name the alias by its table name and the class by its class name. Both
    // kinds of name have to be rewritten if they are taken where the universe is linked.
    universe.Tables().Add({.name = "role2", .aliasOf = universe.FindTable(table)->Id()});
    ElementId owner = universe.AddClass({.name = "Roles"}).Id();
    universe.AddObject({.name = "Role", .select = "role2.id", .values = {.sql = "role2.id"}}, owner);
    universe.AddObject({.name = "Again", .select = "@Select(Roles\\Role)"}, owner);
}

TEST_F(Links, BringTextsThatMeanTheirOwnTablesAndClasses) {
    addRole(middle, "middle");
    addRole(outer, "outer");
    // The names role2 and Roles are taken by outer's own elements, so the linked ones become role3
    // and "Roles 2", and their texts change along with them. The second round shows that a refresh
    // finds the names it gave before and doesn't count on to role4.
    for (int refresh = 0; refresh < 2; ++refresh) {
        refreshLink(outer, link, middle);
        EXPECT_EQ((*outer.FindObject("Roles", "Role"))->select, "role2.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->select, "role3.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->values.sql, "role3.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Again"))->select, "@Select(Roles 2\\Role)");
        EXPECT_EQ((*outer.FindTable("role3"))->aliasOf, outer.FindTable("middle")->Id());
    }

    ElementId role = middle.FindTable("role2")->Id();
    // Now middle has a role3 of its own. It keeps that name in outer, and the alias that was
    // called role3 there moves on to role4, with the text of its object following.
    middle.Tables().Add({.name = "role3", .aliasOf = middle.FindTable("inner")->Id()});
    refreshLink(outer, link, middle);
    EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->select, "role4.id");
    EXPECT_EQ((*outer.FindTable("role3"))->aliasOf, outer.FindTable("inner")->Id());
    // Left as it is, the text "role2.id" would now mean outer's own role2. The prefix keeps it
    // from being tied to that table.
    middle.Remove({{ElementKind::table, role}});  // which the object still names
    refreshLink(outer, link, middle);
    EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->select, "missing_role2.id");
}

TEST_F(Links, LetTextsFollowAnObjectThatIsRenamedAndNumberedAnew) {
    middle.revision.created = "2024-01-01";
    // Outer has to take in the first creation date before a universe with another one arrives.
    refreshLink(outer, link, middle);
    ElementId own = outer.FindObject("outer", "outer")->Id();
    outer.Objects().Modify(own, [](ObjectValues& values) { values.select = "@Select(middle\\middle)"; });
    Universe anew;
    anew.revision.created = "2024-02-02";
    Fill(anew, "middle");
    // The class keeps its name and the object doesn't, so looking for the class and object name
    // together would find nothing.
    renameElement(anew, {ElementKind::object, anew.FindObject("middle", "middle")->Id()}, "centre");
    refreshLink(outer, link, anew);
    EXPECT_EQ((*outer.Objects().Find(own))->select, "@Select(middle\\centre)");
}

TEST_F(Links, FindWhatALinkedUniverseHasMadeItsOwnAndChanged) {
    Universe kernel, top;
    kernel.ModifyDefinition([](UniverseDefinition& definition) { definition.name = "kernel"; });
    inner.ModifyDefinition([](UniverseDefinition& definition) { definition.name = "inner"; });
    // Top links kernel alone and gets the object of inner through it, as outer does through
    // middle.
    std::uint32_t kept = addLink(kernel, "inner.universe", inner);
    std::uint32_t number = addLink(top, "kernel.universe", kernel);
    ElementId known = top.FindObject("inner", "inner")->Id();
    // Renaming is refused for linked elements, so kernel has to make the object its own first. The
    // id is looked up afterwards because the adoption may give another one.
    adoptLink(kernel, kept);
    ElementId item = kernel.FindObject("inner", "inner")->Id();
    renameElement(kernel, {ElementKind::object, item}, "centre");
    kernel.Objects().Modify(item, [](ObjectValues& values) { values.select = "inner.id+1"; });
    // For top the object now comes from kernel itself, with another name and another text, and
    // still has to be recognised as the one it knew from inner.
    refreshLink(top, number, kernel);
    EXPECT_EQ(presentId(top, {ElementKind::object, known}), top.FindObject("inner", "centre")->Id());
}

TEST_F(Links, KeepObjectsThatMoveOutOfAClassBeforeItGoes) {
    // Held as a reference across the refresh, so that the address can be compared at the end.
    const Object& item = *outer.FindObject("middle", "middle");
    ElementId hierarchy = outer.Hierarchies().Add({.name = "All", .objects = {item.Id()}}).Id();
    ElementId other = middle.AddClass({.name = "Other"}).Id();
    middle.MoveObject(middle.FindObject("middle", "middle")->Id(), other);
    // In one refresh outer sees the object in a new class and the old class gone. If the object
    // went with its old class, the hierarchy, which is outer's own, would lose its entry.
    middle.Remove({{ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}});
    refreshLink(outer, link, middle);
    ASSERT_EQ(outer.FindObject("Other", "middle"), &item);
    EXPECT_EQ((*outer.Hierarchies().Find(hierarchy))->objects, std::vector{item.Id()});
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, FindElementsAgainThatHaveAnotherNameHere) {
    addRole(middle, "middle");
    addRole(outer, "outer");
    refreshLink(outer, link, middle);
    ElementId known = outer.FindObject("Roles 2", "Role")->Id();
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=role3.id")).Id();
    // The name role2 becomes free in outer, yet the linked alias has to stay role3 in the refresh
    // that follows.
    outer.Remove({{ElementKind::table, outer.FindTable("role2")->Id()}});
    refreshLink(outer, link, middle);
    EXPECT_FALSE(outer.FindTable("role2"));  // which a text of the universe still names

    Universe anew;
    anew.revision.created = "2024-02-02";
    // Shifts the order, so that the elements can't be matched by number.
    Fill(anew, "other");
    Fill(anew, "middle");
    addRole(anew, "middle");
    middle.revision.created = "2024-01-01";
    // Gives the link the first creation date. The universe with the second date then has to get
    // another link number.
    link = refreshLink(outer, link, middle);
    EXPECT_NE(refreshLink(outer, link, anew), link);  // whose numbers may mean something else tomorrow
    // In the new universe these are called Roles and role2, here "Roles 2" and role3. They have to
    // be matched by the names they have there, and the names given here have to be kept.
    EXPECT_EQ(presentId(outer, {ElementKind::object, known}), outer.FindObject("Roles 2", "Role")->Id());
    EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("role3")->Id());
    EXPECT_TRUE(isConsistent(outer));
}

// The same table of the database has one place, unless joins give it a second role.
// Scripts choose a context by its name.
TEST_F(Links, NumberContextsAndHierarchiesWhoseNamesAreTaken) {
    // Writes a list in the form that Tables() uses, with a star for what is linked.
    auto names = [&](const auto& list) {
        std::string all;
        for (const auto* element : list) all += (*element)->name + (element->IsOwn() ? " " : "* ");
        return all;
    };
    outer.Contexts().Add({.name = "Sales"});
    outer.Hierarchies().Add({.name = "Time"});
    middle.Contexts().Add({.name = "Sales"});
    middle.Contexts().Add({.name = "Stock"});
    middle.Hierarchies().Add({.name = "Time"});
    refreshLink(outer, link, middle);
    // "Sales" is taken by outer's own context, so the linked one gets a number; "Stock" is free
    // and stays as it is.
    EXPECT_EQ(names(outer.Contexts()), "Sales Sales 2* Stock* ");
    EXPECT_EQ(names(outer.Hierarchies()), "Time Time 2* ");

    // They stay the same elements when they are brought up to date, whatever was renamed on either side.
    const Context* context = outer.Contexts().FindByName("Sales 2");
    refreshLink(outer, link, middle);
    EXPECT_EQ(outer.Contexts().FindByName("Sales 2"), context);
    // Frees the name, so the linked context takes back its plain name at the next refresh and must
    // still be the same element.
    renameElement(outer, {ElementKind::context, outer.Contexts().FindByName("Sales")->Id()}, "Orders");
    refreshLink(outer, link, middle);
    EXPECT_EQ(outer.Contexts().FindByName("Sales"), context);
    adoptLink(outer, link);
    EXPECT_EQ(names(outer.Contexts()), "Orders Sales Stock ");
}

TEST_F(Links, ShareTablesOfTheDatabase) {
    outer.Tables().Add({.name = "shared", .columns = {{.name = "id"}}});
    middle.Tables().Add({.name = "shared", .columns = {{.name = "id"}}});
    middle.Joins().Add(makeJoin(middle, "middle.id=shared.id"));
    // Both universes have a table shared. The linked one gets no entry of its own, and the join
    // from middle ends at outer's table instead.
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer middle* inner* shared ");
    EXPECT_EQ((**outer.Joins().begin())->ends[1].table, outer.FindTable("shared")->Id());

    // Joins stay where they are when others are drawn here. New ones lead to a table of their own then.
    outer.Tables().Add({.name = "later", .columns = {{.name = "id"}}});
    // With the joins to shared and to middle, the linked join middle.id=shared.id becomes part of
    // a ring. It was there before, so it isn't led to another table.
    for (const char* join : {"outer.id=shared.id", "outer.id=middle.id", "outer.id=later.id"})
        outer.Joins().Add(makeJoin(outer, join));
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer middle* inner* shared later ");
    EXPECT_EQ((**outer.Joins().begin())->text, "middle.id=shared.id");
    middle.Tables().Add({.name = "later", .columns = {{.name = "id"}}});
    // This join is new, and outer already reaches both middle and later. Leading it to outer's
    // later would close another ring, so it gets later2. The repeated refresh must neither add a
    // later3 nor merge the two.
    middle.Joins().Add(makeJoin(middle, "middle.id=later.id"));
    for (int refresh = 0; refresh < 2; refresh++) {
        refreshLink(outer, link, middle);
        EXPECT_EQ(Tables(), "outer middle* inner* shared later later2* ");
    }

    // What comes with a table in another role has one, too, though the universe has a join of the same text.
    for (Universe* universe : {&outer, &middle}) {
        universe->Tables().Add({.name = "behind", .columns = {{.name = "id"}}});
        // Both universes get the join under the same text, but middle's later is called later2 in
        // outer. Its join therefore has to become later2.id=behind2.id rather than count as the
        // one already there.
        universe->Joins().Add(makeJoin(*universe, "later.id=behind.id"));
    }
    for (int refresh = 0; refresh < 2; refresh++) {
        refreshLink(outer, link, middle);
        EXPECT_EQ(Tables(), "outer middle* inner* shared later later2* behind behind2* ");
        EXPECT_TRUE(findJoin(outer, "later2.id=behind2.id"));
    }
}

TEST_F(Links, GiveBackWhatWaitedForATableThatWasGone) {
    // The alias and both joins are outer's own but hang on the linked table middle: the first join
    // ends at it, the second one at its alias.
    outer.Tables().Add({.name = "role2", .aliasOf = outer.FindTable("middle")->Id()});
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=middle.id")).Id();
    ElementId second = outer.Joins().Add(makeJoin(outer, "role2.id=inner.id")).Id();
    outer.Contexts().Add({.name = "All", .joins = {join, second}});
    UniverseSnapshot before = middle.TakeSnapshot();
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()}});
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer inner* ");
    EXPECT_EQ(waitingElements(outer).size(), 4u);
    EXPECT_TRUE(isConsistent(outer));
    // One more refresh while the table is still missing: what waits must not be lost when there is
    // nothing to give back yet.
    refreshLink(outer, link, middle);
    middle.Restore(before);
    refreshLink(outer, link, middle);
    // The joins return with their old ids and in their old order within the context.
    EXPECT_EQ((**outer.Contexts().begin())->joins, (std::vector<ElementId>{join, second}));
    EXPECT_EQ((*outer.Joins().Find(second))->ends[0].table, outer.FindTable("role2")->Id());
    EXPECT_TRUE(waitingElements(outer).empty());
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, LetTextsFollowWhatComesBackWithAnotherName) {
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=middle.id")).Id();
    ElementId own = outer.FindObject("outer", "outer")->Id();
    // The table is written in small letters and the class will come back with a capital, so the
    // result shows which name was put where.
    auto write = [](ObjectValues& values) { values.select = "middle.id+@Select(middle\\middle)"; };
    outer.Objects().Modify(own, write);
    UniverseSnapshot before = middle.TakeSnapshot();
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()},
                   {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}});
    // The object with the text stays in place although both names in it lead nowhere; the join has
    // to wait, as it lacks an end. The second round checks that neither is forgotten.
    for (int refresh = 0; refresh < 2; refresh++) refreshLink(outer, link, middle);
    EXPECT_EQ(waitingElements(outer).size(), 1u);  // the join
    middle.Restore(before);
    renameElement(middle, {ElementKind::table, middle.FindTable("middle")->Id()}, "centre");
    renameElement(middle, {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}, "Centre");
    refreshLink(outer, link, middle);
    // The table is recognised under its new name, and the text of the join is written anew from
    // "outer.id=middle.id".
    EXPECT_EQ((*outer.Joins().Find(join))->text, "outer.id=centre.id");
    EXPECT_EQ((*outer.Objects().Find(own))->select, "centre.id+@Select(Centre\\middle)");
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, LetTextsFollowAClassWhileItsObjectIsGone) {
    const ElementId own = outer.FindObject("outer", "outer")->Id();
    outer.Objects().Modify(own, [](ObjectValues& values) { values.select = "@Select(middle\\middle)"; });
    renameElement(middle, {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}, "Centre");
    // Taken after the renaming, so restoring it brings back the object but not the old class name.
    const UniverseSnapshot before = middle.TakeSnapshot();
    middle.Remove({{ElementKind::object, middle.FindObject("Centre", "middle")->Id()}});
    // This refresh sees the new class name and no object. The next one sees the object and no
    // change of name, so the first has to keep or apply what the text needs.
    refreshLink(outer, link, middle);
    middle.Restore(before);
    refreshLink(outer, link, middle);
    EXPECT_EQ((*outer.Objects().Find(own))->select, "@Select(Centre\\middle)");
    EXPECT_TRUE(isConsistent(outer));
}

// Two universes of one name, with the same objects in another order.
TEST_F(Links, NeverTakeOneObjectForAnotherWhenALinkIsTakenOutAndAnotherPutIn) {
    // The order of the columns is the order in which the objects are made: "name" comes first in
    // kernel and second in other. Matching by number would swap the two.
    auto make = [](Universe& universe, std::vector<std::string> columns) {
        universe.ModifyDefinition([](UniverseDefinition& definition) { definition.name = "Kernel"; });
        universe.Tables().Add({.name = "product"});
        ElementId owner = universe.AddClass({.name = "Products"}).Id();
        for (const std::string& column : columns)
            universe.AddObject({.name = column, .select = "product." + column}, owner);
    };
    // The exchange runs with two values for the creation date of the other universe, and the
    // outcome must not hang on it.
    for (const char* otherOrigin : {"", "2024-02-02"}) {
        Universe user, kernel, other;
        make(kernel, {"name", "category", "price"});
        make(other, {"category", "name"});
        other.revision.created = otherOrigin;
        std::uint32_t number = addLink(user, "kernel.universe", kernel);
        std::map<std::string, ElementId> known;
        // Noted as a document would, while the first link exists; the map outlives both changes of
        // the link.
        for (const Object* object : user.Objects()) known[(*object)->name] = object->Id();
        removeLink(user, number);
        number = addLink(user, "other.universe", other);
        for (const char* name : {"name", "category"})
            EXPECT_EQ(presentId(user, {ElementKind::object, known[name]}),
                      user.FindObject("Products", name)->Id());
        // The other universe has no price, so the known id must lead to nothing rather than to
        // some object that happens to have its number.
        EXPECT_FALSE(user.Objects().Find(presentId(user, {ElementKind::object, known["price"]})));
        EXPECT_TRUE(isConsistent(user));

        removeLink(user, number);  // and back again
        addLink(user, "kernel.universe", kernel);
        // This time price is among them: its id must have survived the time in which nothing
        // answered to it.
        for (const auto& [name, id] : known)
            EXPECT_EQ(presentId(user, {ElementKind::object, id}), user.FindObject("Products", name)->Id());
    }
}

TEST_F(Links, GiveBackJoinsAlsoWhenAUniverseWasMadeAnewMeanwhile) {
    middle.revision.created = "2024-01-01";
    refreshLink(outer, link, middle);
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=middle.id")).Id();
    Universe anew;
    anew.revision.created = "2024-02-02";
    Fill(anew, "other");
    Fill(anew, "more");
    // Class and object are there under their old names, and the table middle alone is missing.
    anew.AddObject({.name = "middle", .select = "more.id"}, anew.AddClass({.name = "middle"}).Id());
    link = refreshLink(outer, link, anew);
    EXPECT_FALSE(outer.Joins().Find(join));
    // It is the third table here and was the first in the old universe, so the waiting join has to
    // find it by name.
    anew.Tables().Add({.name = "middle", .columns = {{.name = "id"}}});
    refreshLink(outer, link, anew);
    ASSERT_TRUE(outer.Joins().Find(join));
    EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("middle")->Id());
}

TEST_F(Links, BringAUniverseOnceThatComesByTwoWays) {
    Universe other;
    Fill(other, "other");
    addLink(other, "inner.universe", inner);
    ElementId known = outer.FindObject("inner", "inner")->Id();
    // Outer now gets inner through middle and through other, but must show its table and object
    // once, under the id known before.
    std::uint32_t second = addLink(outer, "other.universe", other);
    EXPECT_EQ(Tables(), "outer middle* inner* other* ");
    EXPECT_EQ(outer.FindObject("inner", "inner")->Id(), known);
    // Inner stays because other still brings it. It goes with the second link, the last one that
    // leads to it.
    removeLink(outer, link);
    EXPECT_EQ(Tables(), "outer inner* other* ");
    removeLink(outer, second);
    EXPECT_EQ(Tables(), "outer ");
    EXPECT_TRUE(isConsistent(outer));
}
