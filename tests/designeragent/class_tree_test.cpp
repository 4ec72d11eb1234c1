/*
 * Drives the tree of classes, objects and conditions the way a user does: select an item, run a
 * command, look at the result. The commands work on the current selection and mode of the tree and
 * change the universe through the document, which records them for undo. The formula box of the
 * document follows the selection and stores its text when the item is left. Results are read back
 * as a short text of the tree, by id, or by the name of the last undo step, which also shows when
 * a command did nothing.
 */
#include "designeragent/classes/class_tree.h"

#include <gtest/gtest.h>

#include "designeragent/classes/tree_search.h"
#include "reporting/universe/consistency.h"
#include "reporting/universe/element_block.h"
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/names.h"
#include "reporting/universe/universe_error.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

// Geography: Region, Country; Customers: Customer with its details City and Since, and a condition.
class ClassTreeTest : public testing::Test {
protected:
    // The tree already exists when this runs, so it has to follow the change by itself. "Fill"
    // stays the last undo step until a test does something.
    ClassTreeTest() {
        document.Run("Fill", [&](Universe& universe) {
            geography = universe.AddClass({.name = "Geography"}).Id();
            customers = universe.AddClass({.name = "Customers"}).Id();
            universe.AddObject({.name = "Region", .select = "region.region_name"}, geography);
            universe.AddObject({.name = "Country", .select = "country.name"}, geography);
            // Added before its details, which need its id for detailOf.
            ElementId customer = universe.AddObject({.name = "Customer"}, customers).Id();
            for (const char* name : {"City", "Since"}) {
                ObjectValues detail{.name = name};
                detail.qualification = Qualification::detail;
                detail.detailOf = customer;
                universe.AddObject(detail, customers);
            }
            universe.AddCondition({.name = "Not shipped", .where = "shipped is null"}, geography);
        });
    }

    ElementReference Class(const char* name) const {
        return {ElementKind::classKind, document.Universe().Classes().FindByName(name)->Id()};
    }
    ElementReference Object(const char* className, const char* name) const {
        // Qualified because the member function Object hides the type of the same name here.
        const reporting::Object* found = document.Universe().FindObject(className, name);
        // Id 0 stands for an object that is not there, so a test can compare the result without a
        // crash.
        return {ElementKind::object, found ? found->Id() : 0};
    }
    std::string Text() const { return describeUniverse(document.Universe()); }
    // "Geography(Region Country) Customers(...)"
    std::string Shown(ElementReference parent = TreeItems::root) const {
        std::string text;
        // The children depend on the mode of the tree: in conditions mode Customers has none and
        // appears without parentheses. The parent itself is not part of the text.
        for (ElementReference item : tree.Items().ChildrenOf(parent)) {
            std::string inner = Shown(item);
            text += (text.empty() ? "" : " ") + nameOf(document.Universe(), item);
            if (!inner.empty()) text += "(" + inner + ")";
        }
        return text;
    }

    UniverseDocument document;
    ElementId geography = 0, customers = 0;
    // Declared last, since it takes the document.
    ClassTree tree{document};
};

TEST_F(ClassTreeTest, NewItemsStandBesideTheCurrentOne) {
    EXPECT_EQ(Shown(), "Geography(Region Country) Customers(Customer(City Since))");
    tree.Select(Class("Geography"));
    // With a class selected the new object becomes its first; with an object selected, as below,
    // it comes right behind that one.
    tree.NewObject();
    tree.Select(Object("Geography", "Region"));
    tree.NewObject();
    // The current item is Object 2 by now, so the new class stands behind the class of that
    // object. It becomes current itself, which puts the subclass inside it.
    tree.NewClass();
    tree.NewSubclass();
    EXPECT_EQ(Shown(),
              "Geography(Object 1 Region Object 2 Country) Class 1(Class 2) Customers(Customer(City Since))");
    EXPECT_EQ(document.UndoName(), "New Subclass");
    tree.Select(Class("Class 1"));
    tree.NewCondition();
    // A new condition would be invisible among the objects, so the command changes the mode.
    EXPECT_EQ(tree.Items().Mode(), TreeMode::conditions);
    EXPECT_EQ(Shown(), "Geography(Not shipped) Class 1(Condition 1 Class 2) Customers");
}

TEST_F(ClassTreeTest, EachModeHasACurrentItemAndUndoShowsWhatItChanges) {
    tree.Select(Class("Customers"));
    tree.NewCondition();
    ElementReference added = tree.Current();
    tree.Show(TreeMode::objects);
    // NewCondition made the condition current in its own mode; the objects mode still remembers
    // the class.
    EXPECT_EQ(tree.Current(), Class("Customers"));
    tree.Rename(Class("Geography"), "Places");
    // Classes appear in both modes, so renaming one is no reason to switch.
    EXPECT_EQ(tree.Items().Mode(), TreeMode::objects);

    tree.Show(TreeMode::conditions);
    tree.Select(added);
    document.formula.Type("1=1");
    // Leaves the condition without accepting the text, which stores it. Otherwise Undo would take
    // back the renaming instead and the mode would not change.
    tree.Show(TreeMode::objects);
    document.Undo();
    EXPECT_EQ(tree.Items().Mode(), TreeMode::conditions);
    EXPECT_EQ(tree.Current(), added);
}

TEST_F(ClassTreeTest, EachCommandIsUndoneAndRedoneWhole) {
    struct Step {
        const char* name;
        std::function<void()> run;
    };
    std::string block;
    // The order matters, as each step goes on from the result of the one before: "Hide" needs the
    // class renamed to Places, "Show" and "Paste" use the item that is still selected, and "Cut"
    // takes what "Move" has just moved.
    const Step steps[] = {
        {"New Class", [&] { tree.NewClass(); }},
        {"New Subclass", [&] { tree.NewSubclass(); }},
        {"New Object", [&] { tree.NewObject(); }},
        {"New Condition", [&] { tree.NewCondition(); }},
        {"Rename", [&] { tree.Rename(Class("Geography"), "Places"); }},
        {"Hide", [&] { tree.Select(Class("Places")), tree.ShowOrHide(); }},
        {"Show", [&] { tree.ShowOrHide(); }},
        {"Paste", [&] { tree.Paste(tree.Copy(), false); }},
        {"Move", [&] { tree.Select(Class("Places")), tree.MoveTo({Class("Customers")}); }},
        {"Cut", [&] { tree.Cut(); }},
        {"Delete", [&] { tree.Select(Class("Customers")), tree.Delete(); }},
    };
    for (const Step& step : steps) {
        std::string before = Text();
        step.run();
        std::string after = Text();
        // Without this a command that does nothing could pass the comparisons below.
        EXPECT_NE(after, before) << step.name;
        EXPECT_EQ(document.UndoName(), step.name);
        // A single Undo has to restore the whole text, even where a command changes several
        // elements. Redo then leaves the state that the next step builds on.
        document.Undo();
        EXPECT_EQ(Text(), before) << step.name;
        document.Redo();
        EXPECT_EQ(Text(), after) << step.name;
    }
}

TEST_F(ClassTreeTest, NamesAreCheckedWhereTheyCount) {
    ElementReference region = Object("Geography", "Region");
    // Names have to differ within a class, and Geography already has a Country. The same check
    // lets "Customer" pass below, as that one stands in another class.
    EXPECT_THROW(tree.Rename(region, "Country"), UniverseError);
    // Spaces around a name don't count, so this is no change and leaves no undo step; "Fill" is
    // still the last one.
    EXPECT_FALSE(tree.Rename(region, " Region "));
    EXPECT_EQ(document.UndoName(), "Fill");
    EXPECT_TRUE(tree.Rename(region, "Customer"));
}

TEST_F(ClassTreeTest, DetailsStayWhereTheirObjectIsDeleted) {
    tree.Select(Object("Customers", "Customer"));
    tree.Delete();
    // The details are not deleted along with their object but become plain members of the class;
    // undo nests them again.
    EXPECT_EQ(Shown(Class("Customers")), "City Since");
    document.Undo();
    EXPECT_EQ(Shown(Class("Customers")), "Customer(City Since)");
}

TEST_F(ClassTreeTest, WhatIsDraggedKeepsItsIdAndItsDetails) {
    ElementReference customer = Object("Customers", "Customer");
    tree.Select(customer);
    // Position 1 is behind Region. The details follow although just their object is selected.
    tree.MoveTo({Class("Geography"), 1});
    EXPECT_EQ(Shown(), "Geography(Region Customer(City Since) Country) Customers");
    EXPECT_EQ(Object("Geography", "Customer"), customer);

    tree.Select(Class("Geography"));
    // A class can go neither into itself nor into something it holds, and customer is inside
    // Geography since the move above.
    EXPECT_FALSE(tree.CanMoveTo({Class("Geography")}));
    EXPECT_FALSE(tree.CanMoveTo({customer}));
    tree.MoveTo({Class("Customers")});
    EXPECT_EQ(Shown(), "Customers(Geography(Region Customer(City Since) Country))");
}

TEST_F(ClassTreeTest, WhatIsCutAndPastedStaysTheSameForDocuments) {
    ElementReference region = Object("Geography", "Region");
    tree.Select(region);
    std::string block = tree.Cut();
    tree.Select(Object("Customers", "Customer"));
    tree.Paste(block, false);
    // The id is free after the cut, so the first paste takes it again, and whatever refers to the
    // object by id still finds it.
    EXPECT_EQ(Object("Customers", "Region"), region);
    EXPECT_EQ(Shown(), "Geography(Country) Customers(Customer(City Since) Region)");
    tree.Paste(block, false);
    // The same block a second time: id and name are both taken now, so the copy gets a new id and
    // becomes "Region 2".
    EXPECT_NE(Object("Customers", "Region 2"), region);
    EXPECT_TRUE(isConsistent(document.Universe()));
}

TEST_F(ClassTreeTest, WhatGoesWithACutDateArrivesWithItInAnotherUniverse) {
    const ElementReference since = Object("Customers", "Since");
    document.Run("Periods", [&](Universe& universe) {
        // The period refers to its date twice, by path in the formula and by id in derivedFrom.
        // Both have to be right wherever it arrives.
        ObjectValues year{.name = "First Year", .select = "year(@Select(Customers\\Since))"};
        year.derivedFrom = since.id;
        universe.AddObject(year, customers, 0);
    });
    tree.Select(since);
    // Just the date is selected, but the object derived from it goes into the block too.
    const std::string block = tree.Cut();
    UniverseDocument otherDocument;
    ClassTree other(otherDocument);
    // Gives the empty universe a class and makes it current, so the paste has a place for objects.
    other.NewClass();
    other.Paste(block, true);
    const Universe& universe = otherDocument.Universe();
    const reporting::Object* year = universe.FindObject("Class 1", "First Year");
    ASSERT_TRUE(year);
    // The path was rewritten from Customers to the class that took the objects in; derivedFrom
    // likewise holds the id that the date has in this universe.
    EXPECT_EQ((*year)->select, "year(@Select(Class 1\\Since))");
    EXPECT_EQ((*year)->derivedFrom, universe.FindObject("Class 1", "Since")->Id());

    // A period that stands elsewhere comes with the class of its date, which needs no other one.
    document.Undo();
    document.Run("Move", [&](Universe& changed) {
        // Moves the period away from its date, so that cutting the class of the date has to fetch
        // it from Geography.
        changed.MoveObject(Object("Customers", "First Year").id, geography);
    });
    tree.Select(Class("Customers"));
    UniverseDocument emptyDocument;
    ClassTree empty(emptyDocument);
    empty.Paste(tree.Cut(), true);
    // One class arrived: the period was put into Customers instead of bringing Geography along.
    EXPECT_EQ(empty.Selected().size(), 1u);
    EXPECT_TRUE(emptyDocument.Universe().FindObject("Customers", "First Year"));
}

TEST_F(ClassTreeTest, ItemsThatWereCutKeepTheirIdsWherePastedOnce) {
    const ElementReference region = Object("Geography", "Region");
    tree.Select(region);
    const std::string block = tree.Cut();
    tree.Select(Class("Customers"));
    tree.Paste(block, true);
    EXPECT_EQ(Object("Customers", "Region").id, region.id);
    EXPECT_FALSE(document.Universe().FindObject("Geography", "Region"));
    tree.Select(Class("Geography"));
    tree.Paste(block, true);
    // The name is free in Geography but the id is in use in Customers, so the second paste keeps
    // the name and gets a new id.
    EXPECT_NE(Object("Geography", "Region").id, region.id);
    EXPECT_TRUE(isConsistent(document.Universe()));
}

TEST_F(ClassTreeTest, CopiesGetFreeNames) {
    tree.Select(Class("Geography"));
    tree.Paste(tree.Copy(), false);
    // Just the class gets a new name. The objects in the copy keep theirs, since names count
    // within one class.
    EXPECT_EQ(Shown(),
              "Geography(Region Country) Geography 2(Region Country) Customers(Customer(City Since))");
    tree.Select(Object("Geography", "Region"));
    tree.Paste(tree.Copy(), false);
    EXPECT_EQ(Shown(Class("Geography")), "Region Region 2 Country");
    tree.Show(TreeMode::conditions);
    // The first child of Geography in this mode is its condition "Not shipped".
    tree.Select(tree.Items().ChildrenOf(Class("Geography")).front());
    std::string condition = tree.Copy();
    tree.Select(Class("Customers"));
    tree.Paste(condition, false);
    EXPECT_EQ(tree.Items().Mode(), TreeMode::conditions);
    // Customers has no condition of that name, so no number is added.
    EXPECT_EQ(Shown(Class("Customers")), "Not shipped");
}

TEST_F(ClassTreeTest, TheFormulaIsStoredBeforeItsItemIsLeft) {
    tree.Select(Object("Geography", "Region"));
    EXPECT_EQ(document.formula.Text(), "region.region_name");
    document.formula.Type("upper(\nregion.region_name)");
    // Selecting another item stores the typed text first, line break included, as a step named
    // "Edit Text".
    tree.Select(Object("Geography", "Country"));
    EXPECT_EQ((*document.Universe().FindObject("Geography", "Region"))->select,
              "upper(\nregion.region_name)");
    EXPECT_EQ(document.UndoName(), "Edit Text");
    EXPECT_EQ(document.formula.Text(), "country.name");

    document.Undo();
    EXPECT_EQ(document.formula.Text(), "region.region_name");  // of the item that was current then
    document.formula.Type("sum(order_line.quantity)");
    document.formula.Accept();
    const ObjectValues& total = **document.Universe().FindObject("Geography", "Region");
    // Accepting a sum turns the object into a numeric measure; going back to a plain column below
    // does not turn it back.
    EXPECT_EQ(total.qualification, Qualification::measure);
    EXPECT_EQ(total.type, ColumnType::number);
    document.formula.Type("region.region_name");
    document.formula.Accept();
    EXPECT_EQ((*document.Universe().FindObject("Geography", "Region"))->qualification, Qualification::measure)
        << "until the user changes it";
    // Two steps, one for each accepted formula, so the object is as it was filled in.
    document.Undo();
    document.Undo();
    tree.Select(Object("Geography", "Country"));
    document.formula.Type("x");
    document.formula.Cancel();
    // Cancel has dropped the "x", so there is nothing left to store.
    document.formula.Accept();
    EXPECT_EQ((*document.Universe().FindObject("Geography", "Country"))->select, "country.name");
    tree.Select(Class("Geography"));
    // A class has no formula to edit.
    EXPECT_FALSE(document.formula.HasSubject());
}

TEST_F(ClassTreeTest, SearchesGoOnBehindTheLastPlace) {
    TreeSearch search(tree, document.Universe());
    DesignerSettings options{.matchesCase = false, .matchesWord = false};
    std::string found;
    // There are three places to find, so the fourth and fifth search have to begin again at the
    // first.
    for (int i = 0; i < 5; i++) {
        auto match = search.FindNext("REGION", options);
        ASSERT_TRUE(match);
        // Writes the item, the number of the text within it and the position. "region.region_name"
        // matches at 0 and, behind the seven characters of "region.", at 7.
        found += nameOf(document.Universe(), match->item) + std::to_string(int(match->text)) + "@" +
                 std::to_string(match->start) + " ";
    }
    EXPECT_EQ(found, "Region0@0 Region2@0 Region2@7 Region0@0 Region2@0 ");
    // A search without a match has to end after going round once instead of running on.
    EXPECT_FALSE(search.FindNext("nowhere", options));
}

TEST_F(ClassTreeTest, TheKeyboardMovesItemsThroughTheClasses) {
    using enum TreeStep;
    auto move = [&](std::initializer_list<TreeStep> steps) {
        for (TreeStep step : steps) {
            // Empty where the step leads nowhere; the item then stays, as with the first "up",
            // where Region is already first in the first class.
            auto place = tree.PlaceOfStep(step);
            if (place) tree.MoveTo(*place);
        }
        return Shown();
    };
    ElementReference region = Object("Geography", "Region");
    tree.Select(region);
    EXPECT_EQ(move({up}), "Geography(Region Country) Customers(Customer(City Since))");
    EXPECT_EQ(move({down}), "Geography(Country Region) Customers(Customer(City Since))");
    // Going down from the last place of a class leads to the first place of the next one, and up
    // from there to the end of the previous one.
    EXPECT_EQ(move({down}), "Geography(Country) Customers(Region Customer(City Since))");
    EXPECT_EQ(Object("Customers", "Region"), region);
    EXPECT_EQ(move({up}), "Geography(Country Region) Customers(Customer(City Since))");

    tree.Select(Class("Customers"));
    // Customers is the last class and already at the top level, so neither step has a place.
    EXPECT_EQ(move({down, out}), "Geography(Country Region) Customers(Customer(City Since))");
    // "In" makes the class the last child of the one before it.
    EXPECT_EQ(move({in}), "Geography(Country Region Customers(Customer(City Since)))");
    tree.Select(Object("Customers", "Customer"));
    // From the first place in a subclass "up" leads out of it, to the place right before it. The
    // details travel along and don't count as places of their own.
    EXPECT_EQ(move({up}), "Geography(Country Region Customer(City Since) Customers)");
    EXPECT_EQ(move({up}), "Geography(Country Customer(City Since) Region Customers)");
    EXPECT_EQ(move({down}), "Geography(Country Region Customer(City Since) Customers)");
    EXPECT_EQ(move({down}), "Geography(Country Region Customers(Customer(City Since)))");
    tree.Select(Class("Customers"));
    // "Out" leads to the top level, and "up" from there past Geography.
    EXPECT_EQ(move({out, up}), "Customers(Customer(City Since)) Geography(Country Region)");
}

TEST_F(ClassTreeTest, WhatIsLinkedCanOnlyBeLookedAt) {
    Universe base;
    base.AddObject({.name = "Amount", .select = "sale.amount"}, base.AddClass({.name = "Base"}).Id());
    // Links the classes of base into the document, which can then find Base and Amount like its
    // own.
    document.Run("Link Universe", [&](Universe& universe) { addLink(universe, "base", base); });
    ElementReference amount = Object("Base", "Amount");
    tree.Select(amount);
    EXPECT_EQ(document.formula.Text(), "sale.amount");
    EXPECT_FALSE(document.formula.IsEditable());
    EXPECT_THROW(tree.Rename(amount, "Sum"), UniverseError);
    EXPECT_THROW(tree.ShowOrHide(), UniverseError);
    EXPECT_THROW(tree.Delete(), UniverseError);
    // Asking is allowed and says no, while the commands above throw.
    EXPECT_FALSE(tree.CanMoveTo({Class("Geography")}));
    // The refused commands must leave no undo step behind.
    EXPECT_EQ(document.UndoName(), "Link Universe");
}

TEST_F(ClassTreeTest, TablesBecomeClassesAndColumnsObjects) {
    std::string block;
    document.Run("Fill", [&](Universe& universe) {
        ElementId table = universe.Tables().Add({.name = "shop", .columns = {{"town"}, {"size"}}}).Id();
        // A block of the table alone, as if it had been copied from the drawing.
        block = writeBlock(universe, {{ElementKind::table, table}});
    });
    // Position 1 at the top level is between the two classes. The table becomes a class and its
    // columns become objects.
    tree.PasteAt(block, {TreeItems::root, 1});
    EXPECT_EQ(Shown(), "Geography(Region Country) shop(town size) Customers(Customer(City Since))");
    // The table served as a pattern for the class and was not added a second time.
    EXPECT_EQ(document.Universe().Tables().Count(), 1u);

    // Given an object as the place, the new one comes right behind it, and its select is made from
    // table and column.
    tree.AddObjectOf("shop", "town", {Object("Geography", "Region")});
    EXPECT_EQ((*document.Universe().FindObject("Geography", "town"))->select, "shop.town");
    EXPECT_EQ(Shown(Class("Geography")), "Region town Country");
    // The table has no such column; the next call fails because the top level holds classes, not
    // objects.
    EXPECT_THROW(tree.AddObjectOf("shop", "street", {Class("Geography")}), UniverseError);
    EXPECT_THROW(tree.AddObjectOf("shop", "town", {TreeItems::root}), UniverseError);
}
