/*
 * Edits single objects and classes the way a dialog does: Open copies an item into values, the
 * test changes them, and Apply stores them as one command or throws and stores nothing. Until then
 * the document stays as it was, which the tests show by comparing its whole text before and after.
 * Refresh merges changes made elsewhere, and Discard drops the user's own. The later tests cover
 * what an object edit derives from its SQL, such as type, qualification, list name and the periods
 * of a date, and the checks that ask a database about values not stored yet.
 */
#include <gtest/gtest.h>

#include "designeragent/classes/class_tree.h"
#include "designeragent/items/hierarchy_edit.h"
#include "designeragent/items/item_edit.h"
#include "designeragent/items/list_of_values.h"
#include "designeragent/items/object_edit.h"
#include "designeragent/items/shown_references.h"
#include "designeragent/parameters/universe_parameters.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

class ItemEditTest : public testing::Test {
protected:
    ElementReference Object(const std::string& className, const std::string& name) {
        return {ElementKind::object, document.Universe().FindObject(className, name)->Id()};
    }
    ElementReference Class(const std::string& name) {
        return {ElementKind::classKind, document.Universe().Classes().FindByName(name)->Id()};
    }
    std::string Text() { return describeUniverse(document.Universe()); }

    UniverseDocument document{"examples/shop/Shop.universe"};
    // The edit works on the document and so has to be declared after it.
    ObjectEdit object{document};
};

TEST_F(ItemEditTest, StoresWhatWasChangedAsOneCommand) {
    std::string before = Text();
    object.Open(Object("Measures", "Quantity"));
    // Apply without a change runs no command, or each closed dialog would leave an undo step that
    // does nothing.
    object.Apply();
    EXPECT_EQ(document.UndoName(), "");  // nothing was changed

    // The spaces at both ends are cut off when the name is stored, so the object is found as
    // Pieces below.
    object.values.name = " Pieces ";
    object.values.description = "How many were sold";
    EXPECT_TRUE(Text() == before);
    object.Apply();
    EXPECT_FALSE(object.IsChanged());
    EXPECT_EQ(document.UndoName(), "Change Object");
    EXPECT_TRUE(document.Universe().FindObject("Measures", "Pieces"));
    document.Undo();
    EXPECT_TRUE(Text() == before);
}

// Quantity is an object that others may refer to by its name.
TEST_F(ItemEditTest, ReferencesFollowANewName) {
    document.Run("Fill", [&](Universe& universe) {
        // Other objects refer to Quantity by its name inside their SQL. Renaming it has to rewrite
        // those texts in the same step, or they would point to nothing.
        universe.Objects().Modify(Object("Measures", "Revenue").id, [](ObjectValues& values) {
            values.select = "2*@Select(Measures\\Quantity)";
        });
    });
    object.Open(Object("Measures", "Quantity"));
    object.values.name = "Pieces";
    object.Apply();
    EXPECT_EQ((*document.Universe().FindObject("Measures", "Revenue"))->select,
              "2*@Select(Measures\\Pieces)");
}

TEST_F(ItemEditTest, RefusesTakenAndEmptyNamesAndLeavesAllAsItWas) {
    std::string before = Text();
    ClassEdit edit(document);
    edit.Open(Class("Geography"));
    edit.values.description = "Where things are";
    // The first name belongs to another class, the second is blank once trimmed, and the third has
    // 44 characters.
    for (const char* name : {"Measures", "  ", "a name that is much longer than names may be"}) {
        edit.values.name = name;
        EXPECT_THROW(edit.Apply(), UniverseError) << name;
    }
    EXPECT_TRUE(Text() == before);
    // The description was valid but isn't stored without the name. The edit keeps it, so the user
    // can correct the name and apply again.
    EXPECT_TRUE(edit.IsChanged());
}

TEST_F(ItemEditTest, NamesThatAreTooLongAlreadyStay) {
    // 60 characters are more than an edit accepts for a new name. As the name isn't changed here,
    // it must not keep the description from being stored.
    std::string name(60, 'x');
    ElementId id = 0;
    document.Run("Fill", [&](Universe& universe) { id = universe.AddClass({.name = name}).Id(); });
    ClassEdit edit(document);
    edit.Open({ElementKind::classKind, id});
    edit.values.description = "made for a table";
    edit.Apply();
    EXPECT_EQ((*document.Universe().Classes().Find(id))->name, name);
    EXPECT_EQ((*document.Universe().Classes().Find(id))->description, "made for a table");
}

TEST_F(ItemEditTest, FollowsOtherChangesWithoutLosingTheUsersOwn) {
    ElementReference region = Object("Geography", "Region");
    object.Open(region);
    object.values.description = "typed";
    document.Run("Fill", [&](Universe& universe) {
        universe.Objects().Modify(region.id, [](ObjectValues& values) {
            values.description = "other";
            values.select = "upper(region.region_name)";
        });
    });
    // Fields are merged one by one. The description was typed here, so it wins over \"other\",
    // while the select was untouched and takes the new text.
    EXPECT_TRUE(object.Refresh());
    EXPECT_EQ(object.values.description, "typed");
    EXPECT_EQ(object.values.select, "upper(region.region_name)");
    document.Run("Delete", [&](Universe& universe) { universe.Remove({{ElementKind::object, region.id}}); });
    // False tells that the item is gone and there is nothing left to edit.
    EXPECT_FALSE(object.Refresh());
}

TEST_F(ItemEditTest, ANewItemThatIsDiscardedLeavesNoTrace) {
    std::string before = Text();
    ClassTree tree(document);
    ClassEdit edit(document);
    tree.NewClass();
    // The second argument says that the item has just been made for this edit, so Discard has to
    // take away the item too and not just the typed values.
    edit.Open(tree.Current(), true);
    edit.values.description = "typed";
    edit.Discard();
    EXPECT_TRUE(Text() == before);
    // Creating the class was still the last command, so it was undone and not followed by a
    // deletion.
    EXPECT_EQ(document.UndoName(), "");
    EXPECT_FALSE(document.IsModified());

    tree.NewClass();
    edit.Open(tree.Current(), true);
    // The creation is no longer the last command. Undoing would take back this renaming, so
    // Discard deletes the class by a command of its own.
    tree.Rename(Class("Geography"), "Places");
    edit.Discard();
    EXPECT_EQ(document.UndoName(), "Delete");  // more has happened since
    EXPECT_FALSE(document.Universe().Classes().FindByName("Class 1"));

    tree.NewClass();
    edit.Open(tree.Current(), true);
    edit.values.description = "kept";
    // Once applied, the class is no longer new, and the Discard that follows has nothing to take
    // away.
    edit.Apply();
    edit.Discard();
    EXPECT_TRUE(document.Universe().Classes().FindByName("Class 1"));
}

// ---- Objects

TEST_F(ItemEditTest, ATextThatComputesGroupsMakesAMeasure) {
    struct Case {
        const char* select;
        Aggregate aggregate;
        ColumnType type;
    };
    // Counts of groups add up to the count of the whole, so COUNT is totalled by sum. A quotient
    // of two measures can't be totalled from its parts: 10/2 and 30/3 give 5 and 10, but the whole
    // is 40/5 = 8, neither their sum nor their average. Hence Aggregate::none.
    for (auto [select, aggregate, type] : {
             Case{"sum(order_line.quantity)/2", Aggregate::sum, ColumnType::number},
             Case{"COUNT(distinct orders.order_id)", Aggregate::sum, ColumnType::number},
             Case{"max(orders.order_date)", Aggregate::maximum, ColumnType::date},
             Case{"@Select(Measures\\Quantity)*2", Aggregate::sum, ColumnType::number},
             Case{"@Select(Measures\\Revenue)/@Select(Measures\\Quantity)", Aggregate::none,
                  ColumnType::number},
         }) {
        object.Open(Object("Geography", "Region"));
        object.values.select = select;
        object.SelectChanged();
        EXPECT_EQ(object.values.qualification, Qualification::measure) << select;
        EXPECT_EQ(object.values.aggregate, aggregate) << select;
        EXPECT_EQ(object.values.type, type) << select;
        // A type chosen by hand must outlast later edits of the text. The added space makes the
        // text differ, so that SelectChanged has something to react to.
        object.ChooseType(ColumnType::text);
        object.values.select += " ";
        object.SelectChanged();
        EXPECT_EQ(object.values.type, ColumnType::text) << "the user's choice stays";
    }
    // None of these computes a group: the first has sum( only inside a quoted string, max with two
    // arguments compares values of one row in SQLite, and a sum with over gives a value for every
    // row.
    for (const char* select : {"upper(region.region_name||'sum(')", "max(region.region_id, 5)",
                               "sum(region.region_id) over (order by region.region_name)"}) {
        object.Open(Object("Geography", "Region"));
        object.values.select = select;
        object.SelectChanged();
        EXPECT_EQ(object.values.qualification, Qualification::dimension) << select;
    }
}

TEST_F(ItemEditTest, TheTypeIsThatOfTheTextUnlessAUserChoseOne) {
    Connection database("DRIVER=SQLite3;DATABASE=shop.db", "examples/shop");
    // The edit asks for a database through this callback when it has to know the type of a column.
    document.askDatabase = [&](const auto& ask) { ask(document.Universe(), database); };
    const ElementReference region = Object("Geography", "Region");
    // Each call opens the object again, so what the edit remembers about the type has to come from
    // the stored object.
    auto typeOfStored = [&](const char* select) {
        object.Open(region);
        object.values.select = select;
        object.SelectChanged();
        object.Apply();
        return (*document.Universe().Objects().Find(region.id))->type;
    };
    for (auto [select, type] : {std::pair("max(orders.order_date)", ColumnType::date),
                                {"product.unit_price", ColumnType::number},
                                {"upper(region.region_name)", ColumnType::text},
                                {"product.unit_price/60", ColumnType::number}}) {
        // The same object goes through all four texts, so each time the type has to give way to
        // that of the new text.
        EXPECT_EQ(typeOfStored(select), type) << select;
    }
    // The choice is stored with Apply and holds after the object is opened again, although both
    // texts that follow are numbers.
    object.ChooseType(ColumnType::text);
    object.Apply();
    for (const char* select : {"product.unit_price", "product.unit_price/30"})
        EXPECT_EQ(typeOfStored(select), ColumnType::text) << select;
}

TEST_F(ItemEditTest, ADetailNeedsADimensionToBelongTo) {
    ElementReference country = Object("Geography", "Country");
    object.Open(country);
    EXPECT_TRUE(object.CanBeDetail());
    object.Qualify(Qualification::detail);
    // Region is proposed, as a dimension of the same class that Country can belong to.
    EXPECT_EQ(object.values.detailOf, Object("Geography", "Region").id);
    object.Apply();
    object.Open(Object("Geography", "Region"));
    EXPECT_FALSE(object.CanBeDetail());  // it has one itself

    object.Open(country);
    // Becoming a measure changes the type to a number. Going back within the same edit has to
    // restore the text type.
    object.Qualify(Qualification::measure);
    object.Qualify(Qualification::dimension);
    EXPECT_EQ(object.values.type, ColumnType::text);
    object.Qualify(Qualification::measure);
    object.Apply();
    // A measure belongs to no dimension, so the link to Region made above is cleared to 0. It also
    // gets a number type and sum as its aggregate.
    EXPECT_EQ((*document.Universe().Objects().Find(country.id))->detailOf, 0u);
    EXPECT_EQ((*document.Universe().Objects().Find(country.id))->type, ColumnType::number);
    EXPECT_EQ((*document.Universe().Objects().Find(country.id))->aggregate, Aggregate::sum);
    object.Open(country);
    object.Qualify(Qualification::dimension);
    EXPECT_EQ(object.values.type, ColumnType::text) << "as its column has it";
    object.Discard();

    // In a universe with a single object there is no dimension it could be a detail of.
    UniverseDocument single;
    ElementId id = 0;
    single.Run("Fill", [&](Universe& universe) {
        id = universe.AddObject({.name = "Only"}, universe.AddClass({.name = "Class"}).Id()).Id();
    });
    ObjectEdit only(single);
    only.Open({ElementKind::object, id});
    EXPECT_FALSE(only.CanBeDetail());
}

TEST_F(ItemEditTest, ProposesAFreeNameForTheList) {
    object.Open(Object("Products", "Unit price"));
    // The space is dropped and the rest cut to eight characters.
    EXPECT_EQ(object.ProposedListName(), "Unitpric");
    object.values.values.name = "Unitpric";
    object.Apply();
    object.Open(Object("Geography", "Region"));
    object.values.name = "Unit prices";
    // Unitpric is taken now. The digit replaces the last letter, which keeps the name at eight
    // characters.
    EXPECT_EQ(object.ProposedListName(), "Unitpri2");
    object.values.name = "Größe";
    // Only plain ASCII letters are kept, so ö and ß are left out. In the next name nothing
    // remains, and the digit alone has to serve.
    EXPECT_EQ(object.ProposedListName(), "Gre");
    object.values.name = "名前";
    EXPECT_EQ(object.ProposedListName(), "2");
}

TEST_F(ItemEditTest, AListKeepsItsName) {
    object.Open(Object("Geography", "Region"));
    object.values.description = "changed";
    object.Apply();  // its list never had a name
    // Switching the list off and on again proposes a name for it, here the one of the object.
    object.OfferList(false);
    object.OfferList(true);
    EXPECT_EQ(object.values.values.name, "Region");
    object.Apply();
    object.values.values.name = "";
    // A list that has a name can't lose it while it is offered. With the list switched off, the
    // same empty name is accepted.
    EXPECT_THROW(object.Apply(), UniverseError);
    object.OfferList(false);
    object.Apply();
}

TEST_F(ItemEditTest, ADateIsOfferedAsYearAndMonthToo) {
    std::string before = Text();
    ElementReference date = Object("Orders", "Order date");
    object.Open(date);
    EXPECT_EQ(object.periods[0].name, "Order date year");
    // The periods are year, quarter and month in this order, so index 2 is the month. The quarter
    // stays off and no object is made for it.
    object.periods[0] = {true, "Year"};
    object.periods[2].isOn = true;
    EXPECT_TRUE(object.IsChanged());
    object.values.name = "Ordered";
    object.Apply();
    EXPECT_EQ(document.UndoName(), "Change Object");
    const Universe& universe = document.Universe();
    // The object is renamed in the same command, and the period has to refer to the new name.
    EXPECT_EQ((*universe.FindObject("Orders", "Year"))->select, "{fn YEAR(@Select(Orders\\Ordered))}");
    ClassTree tree(document);
    // The periods are details of the date and are shown below it. The month keeps the name
    // proposed when the edit was opened, although the date is called Ordered now.
    EXPECT_EQ(tree.Items().ChildrenOf(date),
              (TreeItems::Items{Object("Orders", "Year"), Object("Orders", "Order date month")}));

    // A hierarchy takes them along, each once.
    HierarchyEdit hierarchies(universe);
    hierarchies.Add({Class("Orders")}, {});
    // The class has four objects of its own, and the year and month make six.
    EXPECT_EQ(hierarchies.All()[0].objects.size(), 6u);
    HierarchyEdit::Items added = hierarchies.Add({date}, hierarchies.AddEmpty());
    // The periods come before the date, from the coarse to the fine, which is the way a hierarchy
    // is read. Only the date is returned as added, since it is what the caller asked for.
    EXPECT_EQ(hierarchies.All().back().objects,
              (std::vector{Object("Orders", "Year").id, Object("Orders", "Order date month").id, date.id}));
    EXPECT_EQ(added.size(), 1u);

    object.periods[0].name = "Order number";  // which another object has
    EXPECT_THROW(object.Apply(), UniverseError);
    // Switching a period off removes the object that was made for it.
    object.periods[0] = {false, ""};
    object.Apply();
    EXPECT_FALSE(universe.FindObject("Orders", "Year"));
    document.Run("Delete", [&](Universe& changed) { changed.Remove({{ElementKind::object, date.id}}); });
    // Deleting the date takes the month along, since its SQL refers to the date.
    EXPECT_FALSE(universe.FindObject("Orders", "Order date month"));
    // Three commands were stored: two successful Apply calls and the deletion. The refused Apply
    // in between left no undo step.
    for (int i = 0; i < 3; i++) document.Undo();
    EXPECT_TRUE(Text() == before);
}

TEST_F(ItemEditTest, ShowsTheSqlBehindReferences) {
    document.Run("Fill", [&](Universe& universe) {
        universe.AddObject({.name = "Revenue (net)", .select = "@Select(Measures\\Quantity)*2"},
                           Class("Measures").id);
    });
    for (auto [text, shown] : {
             // The name contains parentheses itself, so the reference can't simply end at the
             // first closing one. Only one level is replaced: the inner @Select stays as it is
             // written.
             std::pair("1+@Select (Measures\\Revenue (net))", "1+@Select(Measures\\Quantity)*2"),
             std::pair("@select(Measures\\Quantity)", "@select(Measures\\Quantity)"),
             std::pair("@Select(Measures\\Nothing)-1", "@Select(Measures\\Nothing)-1"),
             std::pair("@Where(Orders\\Not shipped) or a", "orders.shipped_date IS NULL or a"),
         })
        EXPECT_EQ(withShownReferences(document.Universe(), text), shown);
}

// The tests call for more than a valid text: mm/yyyy names no day and is refused, while a format
// with the time after the day is accepted.
TEST_F(ItemEditTest, AFormatOfDatesNamesWholeDays) {
    object.Open(Object("Orders", "Order date"));
    object.values.databaseFormat = "mm/yyyy";
    EXPECT_THROW(object.Apply(), UniverseError);
    object.values.databaseFormat = "yyyymmdd hh:mm";
    object.Apply();
    EXPECT_EQ((*document.Universe().FindObject("Orders", "Order date"))->databaseFormat, "yyyymmdd hh:mm");
    // With a period switched on the rules are stricter. The format that was just accepted is
    // refused, and of those tried here only yyyy-mm-dd passes.
    object.periods[0].isOn = true;
    EXPECT_THROW(object.Apply(), UniverseError);
    object.values.databaseFormat = "yyyy-mm-dd";
    object.Apply();
    EXPECT_TRUE(document.Universe().FindObject("Orders", "Order date year"));
    object.values.databaseFormat = "dd.mm.yyyy";
    // The year exists by now, so the stricter rule holds for later changes of the format too.
    EXPECT_THROW(object.Apply(), UniverseError);
}

TEST_F(ItemEditTest, ACheckTellsWhatIsWrongAndChangesNothing) {
    Connection database("DRIVER=SQLite3;DATABASE=shop.db", "examples/shop");
    auto check = [&](const char* select, ColumnType type) {
        object.Open(Object("Products", "Unit price"));
        object.values.select = select;
        object.values.type = type;
        // SqlCheck returns a function that is then given the universe and a connection. It checks
        // the values in the edit, not the stored ones, and returns an empty text if all is well.
        return object.SqlCheck()(document.Universe(), database);
    };
    EXPECT_EQ(check("product.unit_price", ColumnType::number), "");
    EXPECT_EQ(check("sum(order_line.quantity)", ColumnType::number), "");
    // SQL that runs isn't enough: the type chosen for the object is compared with that of the
    // column.
    EXPECT_EQ(check("product.unit_price", ColumnType::text),
              "The database understands the SQL, but its column is a number, not a text.");
    EXPECT_NE(check("product.unit_cost", ColumnType::number).find("unit_cost"), std::string::npos);
    // A second statement has to be refused and not run. The check below reads region again and
    // would fail if it had been dropped.
    EXPECT_NE(check("1; DROP TABLE region", ColumnType::number), "");
    EXPECT_EQ(check("@Select(Geography\\Region)", ColumnType::text), "");  // the table is still there

    // Two objects that select each other, of which only one is stored.
    document.Run("Fill", [&](Universe& universe) {
        universe.Objects().Modify(Object("Geography", "Region").id, [](ObjectValues& values) {
            values.select = "@Select(Products\\Unit price)";
        });
    });
    // Region as stored selects Unit price, and Unit price as edited selects Region. The circle
    // shows only if the edited text takes the place of the stored one, and the message has to name
    // both objects.
    std::string fault = check("@Select(Geography\\Region)", ColumnType::text);
    for (const char* name : {"Unit price", "Region"}) EXPECT_NE(fault.find(name), std::string::npos) << fault;
}

TEST_F(ItemEditTest, AListMayReferToItsObject) {
    Connection database("DRIVER=SQLite3;DATABASE=shop.db", "examples/shop");
    object.Open(Object("Geography", "Region"));
    object.values.select = "lower(region.region_name)";  // not stored yet
    // The list refers to the object it belongs to, and has to get its edited select. Lower-case
    // letters in the result show that: the stored text would give the region as it is written in
    // the table.
    object.values.values.sql = "'in '||@Select(Geography\\Region)";
    EXPECT_EQ(object.ListCheck(object.values.values.sql)(document.Universe(), database), "");
    DatabaseValues list =
        readListOfValues(document.Universe(), database, object.Item().id, object.values, 100);
    ASSERT_GT(list.RowCount(), 1u);
    EXPECT_EQ(list.TextAt(0, 0), "in americas");
    EXPECT_EQ(list.NameOf(0), "Region");
    object.values.values.sql = "region.region_name, region.region_id";
    list = readListOfValues(document.Universe(), database, object.Item().id, object.values, 100);
    // The first column is named after the object, whatever its SQL is. Further columns keep the
    // names the database gives them.
    EXPECT_EQ(list.NameOf(0), "Region");
    EXPECT_EQ(list.NameOf(1), "region_id");
}

TEST_F(ItemEditTest, PeriodsOfSqliteAreNumbersAlsoOfDatesKeptAsTexts) {
    const ElementReference date = Object("Orders", "Order date");
    auto connection = document.Connect();
    for (const char* format : {"", "yyyy-mm-dd"}) {
        // Switching the periods off removes their objects, and switching them on makes them anew
        // with the current format.
        for (bool isOn : {false, true}) {  // the format counts when they are made
            object.Open(date);
            object.values.databaseFormat = format;
            for (ObjectEdit::PeriodName& period : object.periods) period.isOn = isOn;
            object.Apply();
        }
        for (auto [name, value] : {std::pair("Order date year", "2019"), std::pair("Order date quarter", "3"),
                                   std::pair("Order date month", "8")}) {
            std::string sql =
                sqlOf(document.Universe(), **document.Universe().FindObject("Orders", name)).select;
            // A single row stands in for the orders table under the same name, so the SQL of the
            // object runs on a known date kept as a text.
            std::string query = "SELECT " + sql + " FROM (SELECT '2019-08-31' AS order_date) orders";
            // August lies in the quarter of months 7 to 9, which is the third. The month has to
            // read 8 and not 08, which shows that it is a number and not a piece cut from the
            // text.
            EXPECT_EQ(toText(connection->Read(query).columns[0].At(0)), value) << sql;
        }
    }
}
