/*
 * Checks universes that show the elements of others through links, and what becomes of those
 * elements when a link is added, refreshed, replaced, adopted or removed. A universe takes in the
 * elements of the one it links to, so later changes there show only after refreshLink. The fixture
 * links three universes in a chain and lists names with a star for elements that come through a
 * link. The last test changes four universes at random and checks after each step that they are
 * consistent and that own joins are kept.
 */
#include "reporting/universe/linked_universes.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <random>

#include "reporting/universe/consistency.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"

using namespace reporting;

namespace {

// `outer` uses `middle`, which uses `inner`. Each has a table and a class with an object of its name.
class Links : public testing::Test {
protected:
    Links() {
        Fill(inner, "inner");
        Fill(middle, "middle");
        Fill(outer, "outer");
        // From the inside out: outer gets the elements of inner by way of middle, so middle must
        // have its link first.
        addLink(middle, "inner.universe", inner);
        link = addLink(outer, "middle.universe", middle);
    }

    static void Fill(Universe& universe, const std::string& name) {
        universe.Tables().Add({.name = name, .columns = {{.name = "id"}}});
        // Class and object share the name, which is why the tests look for an object as ("middle",
        // "middle").
        universe.AddObject({.name = name, .select = name + ".id"}, universe.AddClass({.name = name}).Id());
    }

    std::string Tables() const {
        std::string names;
        for (const Table* table : outer.Tables()) names += (*table)->name + (table->IsOwn() ? " " : "* ");
        return names;
    }

    Universe inner, middle, outer;
    // The link from outer to middle. The elements of inner come through it too, without a link of
    // their own.
    std::uint32_t link;
};

}  // namespace

TEST_F(Links, ShowElementsThatCanOnlyBeArranged) {
    EXPECT_EQ(Tables(), "outer middle* inner* ");
    EXPECT_TRUE(isConsistent(outer));
    ElementId table = outer.FindTable("inner")->Id(), item = outer.FindObject("middle", "middle")->Id();
    // The place on the grid is the one thing here that outer may change on a linked table.
    // Renaming, removing or adding to linked elements throws and must leave outer consistent.
    outer.Tables().Modify(table, [](TableValues& values) { values.place = {3, 4}; });
    EXPECT_THROW(renameElement(outer, {ElementKind::object, item}, "x"), UniverseError);
    EXPECT_THROW(outer.Remove({{ElementKind::table, table}}), UniverseError);
    EXPECT_THROW(outer.AddObject({.name = "x"}, (*outer.Objects().Find(item))->classId), UniverseError);
    EXPECT_TRUE(isConsistent(outer));

    // What changes there shows here after a refresh.
    renameElement(middle, {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}, "centre");
    // Nothing of outer's own uses this table, so the refresh takes it away there as well.
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()}});
    middle.Tables().Add({.name = "new"});
    const Object* address = outer.Objects().Find(item);
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer inner* new* ");
    // It is the same object in memory, although its class has a new name. Ids and pointers to it
    // that outer holds go on working.
    EXPECT_EQ(outer.FindObject("centre", "middle"), address);
    // The place was set in outer, so the refresh must not overwrite it with that of middle.
    EXPECT_EQ((*outer.Tables().Find(table))->place, (GridPoint{3, 4}));
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, EndWithOrWithoutTheirElements) {
    // Lets both ways to end a link start from the same state.
    UniverseSnapshot before = outer.TakeSnapshot();
    removeLink(outer, link);
    EXPECT_EQ(Tables(), "outer ");
    EXPECT_TRUE(outer.Definition().links.empty());

    outer.Restore(before);
    // An own join to a linked table, which must still lead to that table once it is adopted.
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=inner.id")).Id();
    adoptLink(outer, link);
    EXPECT_EQ(Tables(), "outer middle inner ");
    // The table is looked up by name again, as the test doesn't count on it keeping its id.
    EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("inner")->Id());
    EXPECT_TRUE(outer.FindObject("inner", "inner")->IsOwn());
    EXPECT_TRUE(isConsistent(outer));
}

// Documents know elements by the number of their link.
TEST_F(Links, HaveNumbersThatFollowFromTheirUniverses) {
    removeLink(outer, link);
    // Numbers aren't simply counted up. Another link has been added in the meantime, and still
    // "middle.universe" gets back the number it had before.
    EXPECT_NE(addLink(outer, "other.universe", inner), link);
    EXPECT_EQ(addLink(outer, "middle.universe", middle), link);
}

// Its numbers mean other elements then.
TEST_F(Links, FindElementsByTheirNamesInAnotherUniverse) {
    // With another creation mark a universe counts as a different one, even under the same link.
    // The refresh makes outer know this mark before the ids are taken, so that the other mark of
    // `anew` differs from it.
    middle.revision.created = "2024-01-01";
    refreshLink(outer, link, middle);
    const ElementId known = outer.FindObject("middle", "middle")->Id();
    // From here on outer gets work of its own that hangs on linked elements: two joins, a
    // hierarchy and a place. Each must find its element again in the other universe.
    const ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=middle.id")).Id();
    const ElementId unknown = outer.Joins().Add(makeJoin(outer, "outer.id=inner.id")).Id();
    const ElementId level = outer.Hierarchies().Add({.name = "All", .objects = {known}}).Id();
    outer.Tables().Modify(outer.FindTable("middle")->Id(), [](TableValues& table) { table.place = {3, 4}; });
    Universe anew;
    anew.revision.created = "2024-02-02";
    // Comes ahead of "middle", which is therefore not in the position it had in the old universe.
    // Only the name can match the two.
    Fill(anew, "first");
    Fill(anew, "middle");
    // The result must be the same whether the file behind the link has become another universe or
    // the link is turned to another file. The snapshot undoes the first way before the second.
    for (bool isOtherFile : {false, true}) {
        UniverseSnapshot before = outer.TakeSnapshot();
        if (isOtherFile)
            replaceLink(outer, link, "anew.universe", anew);
        else
            refreshLink(outer, link, anew);
        const Object* found = outer.FindObject("middle", "middle");
        EXPECT_NE(found->Id(), known);
        EXPECT_EQ((*outer.Hierarchies().Find(level))->objects, std::vector{found->Id()});
        EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("middle")->Id());
        EXPECT_EQ((*outer.FindTable("middle"))->place, (GridPoint{3, 4}));
        // The other universe has no table of this name, so outer keeps it as its own, which is why
        // it has no star below.
        EXPECT_EQ((*outer.Joins().Find(unknown))->ends[1].table, outer.FindTable("inner")->Id());
        EXPECT_EQ(Tables(), "outer first* middle* inner ");  // which a join still needs
        EXPECT_TRUE(isConsistent(outer));
        outer.Restore(before);
    }
}

// The alias "role2" of a table, and a class with an object that shows it.
static void addRole(Universe& universe, const std::string& table) {
    universe.Tables().Add({.name = "role2", .aliasOf = universe.FindTable(table)->Id()});
    ElementId owner = universe.AddClass({.name = "Roles"}).Id();
    universe.AddObject({.name = "Role", .select = "role2.id", .values = {.sql = "role2.id"}}, owner);
    // Names its class within the text, so it has to follow when the class gets another name.
    universe.AddObject({.name = "Again", .select = "@Select(Roles\\Role)"}, owner);
}

TEST_F(Links, BringTextsThatMeanTheirOwnTablesAndClasses) {
    addRole(middle, "middle");
    addRole(outer, "outer");
    // Outer has taken role2 and Roles, so those of middle become role3 and "Roles 2", and their
    // texts must follow. The second refresh shows that the numbers don't go up again.
    for (int refresh = 0; refresh < 2; ++refresh) {
        refreshLink(outer, link, middle);
        EXPECT_EQ((*outer.FindObject("Roles", "Role"))->select, "role2.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->select, "role3.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->values.sql, "role3.id");
        EXPECT_EQ((*outer.FindObject("Roles 2", "Again"))->select, "@Select(Roles 2\\Role)");
        EXPECT_EQ((*outer.FindTable("role3"))->aliasOf, outer.FindTable("middle")->Id());
    }

    ElementId role = middle.FindTable("role2")->Id();
    // Now middle has a role3 itself, which keeps its name in outer. The alias role2 of middle has
    // to move on to role4, and the texts with it.
    middle.Tables().Add({.name = "role3", .aliasOf = middle.FindTable("inner")->Id()});
    refreshLink(outer, link, middle);
    EXPECT_EQ((*outer.FindObject("Roles 2", "Role"))->select, "role4.id");
    EXPECT_EQ((*outer.FindTable("role3"))->aliasOf, outer.FindTable("inner")->Id());
    // The text "role2.id" has lost its table in middle, while outer has a role2 of its own that it
    // would seem to mean. The refresh is refused.
    middle.Remove({{ElementKind::table, role}});  // which the object still names
    EXPECT_THROW(refreshLink(outer, link, middle), UniverseError);
}

TEST_F(Links, KeepObjectsThatMoveOutOfAClassBeforeItGoes) {
    // Held across the refresh and compared by address, so the object must be moved and not made
    // anew.
    const Object& item = *outer.FindObject("middle", "middle");
    ElementId hierarchy = outer.Hierarchies().Add({.name = "All", .objects = {item.Id()}}).Id();
    ElementId other = middle.AddClass({.name = "Other"}).Id();
    middle.MoveObject(middle.FindObject("middle", "middle")->Id(), other);
    middle.Remove({{ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}});
    // The object must change its class before the old class is removed. Otherwise it would go with
    // the class, and the hierarchy would lose it.
    refreshLink(outer, link, middle);
    ASSERT_EQ(outer.FindObject("Other", "middle"), &item);
    EXPECT_EQ((*outer.Hierarchies().Find(hierarchy))->objects, std::vector{item.Id()});
    EXPECT_TRUE(isConsistent(outer));
}

// Scripts choose a context by its name.
TEST_F(Links, NumberContextsAndHierarchiesWhoseNamesAreTaken) {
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
    // Only a name that is taken gets a number, so Stock stays as it is.
    EXPECT_EQ(names(outer.Contexts()), "Sales Sales 2* Stock* ");
    EXPECT_EQ(names(outer.Hierarchies()), "Time Time 2* ");

    // They stay the same elements when they are brought up to date, whatever was renamed on either side.
    const Context* context = outer.Contexts().FindByName("Sales 2");
    refreshLink(outer, link, middle);
    EXPECT_EQ(outer.Contexts().FindByName("Sales 2"), context);
    // This sets the name Sales free, and at the next refresh the linked context "Sales 2" goes
    // back to it while staying the same element.
    renameElement(outer, {ElementKind::context, outer.Contexts().FindByName("Sales")->Id()}, "Orders");
    refreshLink(outer, link, middle);
    EXPECT_EQ(outer.Contexts().FindByName("Sales"), context);
    adoptLink(outer, link);
    EXPECT_EQ(names(outer.Contexts()), "Orders Sales Stock ");
}

// Else questions would go by joins of the other universe.
TEST_F(Links, BringTablesThatAreHereAlreadyAsAliases) {
    for (Universe* universe : {&outer, &middle})
        universe->Tables().Add({.name = "shared", .columns = {{.name = "id"}}});
    // This join belongs to middle's table. In outer its text must name the alias shared2, or it
    // would join outer's own table.
    middle.Joins().Add(makeJoin(middle, "middle.id=shared.id"));
    middle.Tables().Add({.name = "role", .aliasOf = middle.FindTable("shared")->Id()});
    for (int refresh = 0; refresh < 2; refresh++) {
        refreshLink(outer, link, middle);
        EXPECT_EQ(Tables(), "outer middle* inner* shared shared2* role* ");
        const ElementId base = outer.FindTable("shared")->Id();
        EXPECT_EQ((*outer.FindTable("shared2"))->aliasOf, base);
        // The alias role leads straight to outer's own table and not to shared2, so there is no
        // alias of an alias.
        EXPECT_EQ((*outer.FindTable("role"))->aliasOf, base);
        EXPECT_TRUE(findJoin(outer, "middle.id=shared2.id"));
    }
    // Here the name belongs to an alias in outer and to a table of its own in middle. An alias
    // can't be the base of another one, so the refresh throws.
    outer.Tables().Add({.name = "other", .aliasOf = outer.FindTable("shared")->Id()});
    middle.Tables().Add({.name = "other"});
    EXPECT_THROW(refreshLink(outer, link, middle), UniverseError);
}

TEST_F(Links, KeepTablesAsLongAsSomethingUsesThem) {
    outer.Tables().Add({.name = "role2", .aliasOf = outer.FindTable("middle")->Id()});
    const ElementId join = outer.Joins().Add(makeJoin(outer, "role2.id=outer.id")).Id();
    const ElementId own = outer.FindObject("outer", "outer")->Id();
    // From now on outer uses both linked tables within a text, and middle also by its alias role2.
    outer.Objects().Modify(own, [](ObjectValues& values) { values.select = "middle.id+inner.id"; });
    const UniverseSnapshot before = middle.TakeSnapshot();
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()}});
    refreshLink(outer, link, middle);
    // The table is gone from middle but stays here, still marked as linked, because outer's alias
    // and object need it.
    EXPECT_EQ(Tables(), "outer middle* inner* role2 ");
    EXPECT_TRUE(outer.Joins().Find(join));

    middle.Restore(before);
    renameElement(middle, {ElementKind::table, middle.FindTable("middle")->Id()}, "centre");
    refreshLink(outer, link, middle);
    // The new name reaches outer's own text as well, so "middle.id+inner.id" becomes
    // "centre.id+inner.id".
    EXPECT_EQ((*outer.Objects().Find(own))->select, "centre.id+inner.id");
    removeLink(outer, link);
    // Outer still uses both tables, so they outlast the link and become its own. Without such uses
    // only "outer" would be left.
    EXPECT_EQ(Tables(), "outer role2 centre inner ");
    EXPECT_EQ((*outer.FindTable("role2"))->aliasOf, outer.FindTable("centre")->Id());
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, BringAUniverseOnceThatComesByTwoWays) {
    Universe other;
    Fill(other, "other");
    addLink(other, "inner.universe", inner);
    ElementId known = outer.FindObject("inner", "inner")->Id();
    // This link brings inner a second time, but its elements are there already and keep their ids.
    std::uint32_t second = addLink(outer, "other.universe", other);
    EXPECT_EQ(Tables(), "outer middle* inner* other* ");
    EXPECT_EQ(outer.FindObject("inner", "inner")->Id(), known);
    removeLink(outer, link);
    // The first link is gone, and inner stays because the second one still brings it. It goes with
    // the last link that does.
    EXPECT_EQ(Tables(), "outer inner* other* ");
    removeLink(outer, second);
    EXPECT_EQ(Tables(), "outer ");
    EXPECT_TRUE(isConsistent(outer));
}

// Whatever happens to universes that come by several ways, nothing of the universe's own goes with it.
TEST(LinkedUniverses, LeaveTheUniversesOwnWorkWhole) {
    std::mt19937 random(7);
    auto below = [&](std::size_t count) {
        // An empty list counts as a change that can't be made, which tryTo passes over. Without
        // this the remainder would be taken by zero.
        if (count == 0) throw UniverseError("There is nothing to change.");
        return std::size_t(random() % count);
    };
    // Only six letters, so that names often clash between the universes.
    auto name = [&] { return std::string(1, char('a' + below(6))); };
    auto tryTo = [](const std::function<void()>& change) {
        try {
            change();
        } catch (const UniverseError&) {  // a name is taken, or belongs to a linked universe
        }
    };
    auto anyOf = [&](const auto& list) { return list[below(list.Count())].Id(); };
    auto change = [&](Universe& universe) {
        const Selection all = universe.WithContents({{ElementKind::classKind, anyOf(universe.Classes())}});
        switch (below(7)) {
            case 0:
                universe.Tables().Add({.name = checkName(universe, {ElementKind::table, 0}, name())});
                break;
            case 1: {
                const Table& table = universe.Tables()[below(universe.Tables().Count())];
                // An alias of an alias is led back to the table itself.
                const ElementId base = table->IsAlias() ? table->aliasOf : table.Id();
                const std::string alias = checkName(universe, {ElementKind::table, 0}, name() + "2");
                universe.Tables().Add({.name = alias, .aliasOf = base});
                break;
            }
            case 2: {
                const std::string text = universe.Tables()[below(universe.Tables().Count())]->name +
                                         ".id=" + universe.Tables()[below(universe.Tables().Count())]->name +
                                         ".id";
                // A join that is there already isn't added twice.
                if (!findJoin(universe, text)) universe.Joins().Add(makeJoin(universe, text));
                break;
            }
            case 3:
                universe.AddClass({.name = checkName(universe, {ElementKind::classKind, 0}, name())});
                break;
            case 4:
                universe.AddObject({.name = name() + std::to_string(random()), .select = "1"},
                                   anyOf(universe.Classes()));
                break;
            case 5: renameElement(universe, *all.begin(), name()); break;
            case 6: universe.Remove({{ElementKind::table, anyOf(universe.Tables())}}); break;
        }
    };
    for (int round = 0; round < 30; round++) {
        Universe kernel, sales, stock, all;
        for (Universe* universe : {&kernel, &sales, &stock, &all}) {
            universe->Tables().Add({.name = name()});
            universe->AddClass({.name = name()});
        }
        // Both sales and stock use kernel, and `all` uses both of them, so the elements of kernel
        // reach it by two ways.
        std::uint32_t inSales = addLink(sales, "kernel", kernel), inStock = addLink(stock, "kernel", kernel);
        std::uint32_t first = 0, second = 0;
        tryTo([&] { first = addLink(all, "sales", sales), second = addLink(all, "stock", stock); });
        // One of the two links was refused, perhaps over a clash of names, so this round has
        // nothing to check.
        if (second == 0) continue;
        for (int step = 0; step < 40; step++) {
            tryTo([&] { change(*std::array{&kernel, &sales, &stock, &all}[below(4)]); });
            // About once in twenty steps kernel counts as a different universe, so that its
            // elements have to be found by their names.
            if (below(20) == 0) kernel.revision.created = std::to_string(step);
            std::size_t joins = 0, left = 0;
            // Counted after the change but before the refreshes, which must neither lose an own
            // join nor add one.
            for (const Join* join : all.Joins()) joins += join->IsOwn();
            // Refreshed from the inside out, as `all` takes over what sales and stock hold at that
            // moment. The number returned is the one to use from then on. These calls are outside
            // tryTo, so a refresh that throws fails the test.
            inSales = refreshLink(sales, inSales, kernel);
            inStock = refreshLink(stock, inStock, kernel);
            // The second pass lets the first link see what the refresh of the second has changed
            // in the elements that both bring.
            for (int pass = 0; pass < 2; pass++) {
                first = refreshLink(all, first, sales);
                second = refreshLink(all, second, stock);
            }
            for (const Universe* universe : {&sales, &stock, &all})
                ASSERT_TRUE(isConsistent(*universe)) << round << ' ' << step;
            for (const Join* join : all.Joins()) left += join->IsOwn();
            ASSERT_EQ(left, joins) << round << ' ' << step;
            for (const Join* join : all.Joins())
                ASSERT_EQ(readJoinEnds(all, (*join)->text), (*join)->ends) << round << ' ' << step;
        }
        // The elements of kernel still come through the other link, so removing this one must not
        // leave anything without its base.
        removeLink(all, first);
        ASSERT_TRUE(isConsistent(all));
    }
}
