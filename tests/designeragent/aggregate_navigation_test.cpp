/*
 * Checks the marks that say which objects a table cannot answer. AggregateNavigation holds the
 * marks while they are edited, either one by one with Change or in bulk with Detect and Take, and
 * Store writes them into the tables of the universe. Store needs a universe that may be changed,
 * so it runs inside a document command, and undo then covers the marks like other edits.
 */
#include "designeragent/tables/aggregate_navigation.h"

#include <gtest/gtest.h>

#include "designeragent/document/universe_document.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

class AggregateNavigationTest : public testing::Test {
protected:
    const Universe& Shop() { return document.Universe(); }
    ElementId TableId(const char* name) { return Shop().FindTable(name)->Id(); }
    ElementReference Object(const char* className, const char* name) {
        // The name has to exist in the shop, since what is found is dereferenced at once.
        return {ElementKind::object, Shop().FindObject(className, name)->Id()};
    }
    ElementReference Class(const char* name) {
        return {ElementKind::classKind, Shop().Classes().FindByName(name)->Id()};
    }
    void Store() {
        document.Run("Aggregate Navigation", [this](Universe& changed) { navigation.Store(changed); });
    }

    // Declared before navigation, whose initializer already reads the universe through Shop().
    UniverseDocument document{"examples/shop/Shop.universe"};
    AggregateNavigation navigation{Shop()};
};

TEST_F(AggregateNavigationTest, AClassStandsForAllThatItHolds) {
    document.Run("New Class", [this](Universe& changed) {
        // A subclass without objects: it has nothing to mark and must not keep Customers from
        // counting as incompatible as a whole.
        return changed.AddClass({.name = "Empty"}, Class("Customers").id).Id() != 0;
    });
    ElementId orders = TableId("orders");
    for (bool isIncompatible : {true, false}) {
        navigation.Change(orders, Class("Customers"), isIncompatible);
        for (const char* name : {"Customer", "City", "Customer since"})
            EXPECT_EQ(navigation.IsIncompatible(orders, Object("Customers", name)), isIncompatible) << name;
        EXPECT_EQ(navigation.IsIncompatible(orders, Class("Customers")), isIncompatible);
    }
    navigation.Change(orders, Class("Customers"), true);
    navigation.Change(orders, Object("Customers", "City"), false);
    // One compatible object is enough to make the class compatible, while the other two keep
    // orders in the list that Tables(true) gives.
    EXPECT_FALSE(navigation.IsIncompatible(orders, Class("Customers")));
    EXPECT_EQ(navigation.Tables(true), std::vector{orders});
    EXPECT_EQ(navigation.Tables(false).size(), Shop().Tables().Count());
}

TEST_F(AggregateNavigationTest, StoresOnlyWhatWasChanged) {
    std::string before = describeUniverse(Shop());
    ElementId orders = TableId("orders");
    navigation.Change(orders, Object("Geography", "Region"), true);
    navigation.Change(orders, Object("Geography", "Region"), false);
    Store();
    // The second change took back the first, so Store found no difference and the command left no
    // undo step.
    EXPECT_EQ(document.UndoName(), "");

    ElementId region = Object("Geography", "Region").id, city = Object("Customers", "City").id;
    document.Run("Fill", [&](Universe& universe) {
        universe.Tables().Modify(orders, [&](TableValues& values) {
            // City comes before region on purpose: the stored order has to survive, with the
            // country appended behind both.
            values.incompatibleObjects = {city, region};
        });
    });
    // Starts from the lists just filled in, which the fixture's navigation was built too early to
    // see.
    AggregateNavigation next(Shop());
    next.Change(orders, Object("Geography", "Country"), true);
    document.Run("Aggregate Navigation", [&](Universe& changed) { next.Store(changed); });
    std::vector<ElementId> all{city, region, Object("Geography", "Country").id};
    EXPECT_EQ((*Shop().FindTable("orders"))->incompatibleObjects, all);

    // What is deleted leaves the lists, and comes back with undo.
    document.Run("Delete", [&](Universe& universe) { universe.Remove({{ElementKind::object, region}}); });
    EXPECT_EQ((*Shop().FindTable("orders"))->incompatibleObjects.size(), 2u);
    document.Undo();
    EXPECT_EQ((*Shop().FindTable("orders"))->incompatibleObjects, all);
    // These two take back the second "Aggregate Navigation" and "Fill"; the first Store left
    // nothing to undo, so the universe is as it was opened.
    document.Undo();
    document.Undo();
    EXPECT_TRUE(describeUniverse(Shop()) == before);
}

TEST_F(AggregateNavigationTest, DetectsWhatTheRowsOfATableDontGive) {
    document.Run("Fill", [&](Universe& universe) {
        // No join leads to this table, so it can answer just the objects that select from its own
        // columns.
        universe.Tables().Add({.name = "sales_by_year", .columns = {{.name = "year"}}});
        universe.AddObject({.name = "Year", .select = "sales_by_year.year"}, Class("Orders").id);
        universe.AddObject(
            {.name = "Sales", .select = "sum(sales_by_year.sales)", .qualification = Qualification::measure},
            Class("Measures").id);
    });
    // A wrong mark and, below, a right one: Detect finds the region reachable from orders, so one
    // mark is missing in its result, and Take then removes it.
    navigation.Change(TableId("orders"), Object("Geography", "Region"), true);
    navigation.Change(TableId("orders"), Object("Products", "Category"), true);
    AggregateNavigation::Incompatible detected = navigation.Detect();
    EXPECT_EQ(navigation.CountMissingIn(detected), 1u);  // the region
    navigation.Take(detected);
    struct Case {
        const char *table, *className, *object;
        bool isIncompatible;
    };
    for (auto [table, className, object, isIncompatible] : {
             Case{"orders", "Geography", "Region", false},  // many to one, over three joins
             Case{"orders", "Products", "Category", true},  // an order has many
             Case{"orders", "Measures", "Quantity", true},  // of its lines
             Case{"order_line", "Measures", "Revenue", false},
             Case{"order_line", "Products", "Category", false}, Case{"product", "Measures", "Revenue", true},
             Case{"sales_by_year", "Orders", "Year", false},
             Case{"sales_by_year", "Geography", "Region", true},
             Case{"region", "Measures", "Revenue", false},  // no measure begins there
         })
        EXPECT_EQ(navigation.IsIncompatible(TableId(table), Object(className, object)), isIncompatible)
            << table << ' ' << object;
    // A class is judged by the items of the current mode, so from here on its conditions count and
    // its objects don't.
    navigation.items.Show(TreeMode::conditions);
    EXPECT_TRUE(navigation.IsIncompatible(TableId("product"), Class("Orders")));  // "Not shipped"
    EXPECT_FALSE(navigation.IsIncompatible(TableId("orders"), Class("Orders")));
    EXPECT_FALSE(navigation.IsIncompatible(TableId("product"), Class("Geography")));  // has none
}
