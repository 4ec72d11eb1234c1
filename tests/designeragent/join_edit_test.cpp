/*
 * Checks the editing of a single join, where a text and two sides with tables, columns and numbers
 * of rows have to agree. Choices on a side build the text anew, and a text that is set moves the
 * sides and the comparison along. What is stored follows the order of the tables in the text,
 * which may differ from the order of the sides. The tests call these steps in turn on one
 * JoinEdit, which keeps its state between them, and look at the text, the sides or the values
 * after each.
 */
#include "designeragent/joins/join_edit.h"

#include <gtest/gtest.h>

#include "designeragent/joins/join_expression.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

using Columns = std::vector<std::string>;

class JoinEditing : public testing::Test {
protected:
    ElementId Table(const std::string& name, const Columns& columns) {
        TableValues values{.name = name};
        for (const std::string& column : columns) values.columns.push_back({.name = column});
        return universe.Tables().Add(std::move(values)).Id();
    }
    // The universe owns the join, and the reference leads to the stored one.
    const Join& Add(const char* text, Cardinality cardinality = Cardinality::unknown) {
        return universe.Joins().Add(makeJoin(universe, text, cardinality));
    }
    // A turned join shows the second table of its text on the left side.
    JoinEdit Open(const Join& join, bool isTurned = false) { return {universe, {}, 0, join, isTurned}; }

    // The three members below add their tables to it while the fixture is built, so it has to be
    // declared first.
    Universe universe;
    ElementId orders = Table("orders", {"order_id", "customer_id"});
    ElementId customer = Table("customer", {"customer_id", "city"});
    // The spaces in these names make quotes necessary in the text of a join.
    ElementId items = Table("order items", {"order id", "price"});
};

}  // namespace

TEST_F(JoinEditing, BuildsTheTextFromChosenColumns) {
    struct Case {
        Columns left, right;
        const char* text;
    };
    // Two columns of one side alone compare the second with the first, and three make a range.
    // With one column against two, the single one lies between the others. Otherwise columns pair
    // by name without regard to capitals: in the fifth case a goes to A and b to b, and c, which
    // has no namesake, goes to A, the last one. A single column without a partner gives no text.
    const Case cases[] = {
        {{"a", "b"}, {}, "L.b=L.a"},
        {{}, {"a", "b", "c"}, "R.a between R.b and R.c"},
        {{"a", "b"}, {"c"}, "R.c between L.a and L.b"},
        {{"a"}, {"a", "b", "c"}, "L.a=R.a and L.a=R.b and L.a=R.c"},
        {{"a", "b", "c"}, {"b", "A"}, "L.a=R.A and L.b=R.b and L.c=R.A"},
        {{"a"}, {}, ""},
        {{"the id"}, {"b"}, "L.\"the id\"=R.b"},
    };
    // The tables have no columns, so the expressions come from the names passed in and not from
    // what the universe knows.
    Table("L", {});
    Table("R", {});
    for (const Case& row : cases)
        EXPECT_EQ(buildJoinExpression(universe, {"L", row.left}, {"R", row.right}, "="), row.text);
}

// With one table given, the edit picks the other itself. Both ways it comes to the pair that
// shares customer_id, and the text stays empty until something is chosen.
TEST_F(JoinEditing, BeginsWithTheTablesThatAreGiven) {
    for (auto [left, right] : {std::pair(orders, customer), std::pair(customer, orders)}) {
        JoinEdit edit(universe, {}, 0, left);
        EXPECT_EQ(edit[JoinEdit::left].table, left);
        EXPECT_EQ(edit[JoinEdit::right].table, right);
        EXPECT_EQ(edit.Text(), "");
    }
}

// The two tables share no column name, so the text begins with the first column of each.
TEST_F(JoinEditing, FollowsChoices) {
    JoinEdit edit(universe, {}, 0);
    edit.ChooseTable(JoinEdit::left, customer);
    edit.ChooseTable(JoinEdit::right, items);
    EXPECT_EQ(edit.Text(), "customer.customer_id=\"order items\".\"order id\"");
    // The number is a position in joinComparisons, where 4 holds >=.
    edit.ChooseComparison(4);
    EXPECT_EQ(edit.Text(), "customer.customer_id>=\"order items\".\"order id\"");
    // One column against two can only be a range, so the list of comparisons shrinks to that. A
    // function in the text leaves just Complex, and a constant brings the whole list back.
    edit.ChooseColumns(JoinEdit::right, {"order id", "price"});
    EXPECT_EQ(edit.Comparisons(), Columns{"Between"});
    edit.SetText("customer.city=lower(orders.order_id)");
    EXPECT_EQ(edit.Comparisons(), Columns{"Complex"});
    edit.SetText("customer.city='Rome'");
    EXPECT_EQ(edit.Comparisons().size(), joinComparisons.size());
}

TEST_F(JoinEditing, KeepsTheComparisonOfTheText) {
    // The sides are fixed as customer on the left and orders on the right. A text that names
    // orders first is therefore read in reverse, and its <= shows as >=.
    const struct {
        const char *text, *comparison;
    } cases[] = {{"customer.city > orders.order_id", ">"},
                 {"orders.order_id<=customer.city", ">="},  // read from the left
                 {"customer.city<>orders.order_id", "!="},
                 {"customer.city=lower(orders.order_id)", "="}};
    for (const auto& [text, comparison] : cases) {
        JoinEdit edit(universe, {}, 0, customer, orders);
        edit.SetText(text);
        EXPECT_EQ(joinComparisons[edit.Comparison()], comparison) << text;
    }
    // Choosing another column builds the text anew, and the < of the stored join has to survive
    // that.
    JoinEdit stored = Open(Add("customer.customer_id<orders.order_id", Cardinality::unknown), false);
    stored.ChooseColumns(JoinEdit::right, {"customer_id"});
    EXPECT_EQ(stored.Text(), "customer.customer_id<orders.customer_id");
}

// The first sentence tells how many rows of the left table belong to a row of the right one, the
// second the reverse. A row without a partner is left out of the result unless the other side is
// optional, which turns the ending into "or none".
TEST_F(JoinEditing, TellsTheCardinalityInWords) {
    const Join& join = Add("orders.customer_id=customer.customer_id", Cardinality::manyToOne);
    JoinEdit edit = Open(join, true);  // the customers stand on the left
    EXPECT_EQ(edit[JoinEdit::left].table, customer);
    edit.SetOptional(JoinEdit::left, true);
    EXPECT_EQ(edit.RowsText(JoinEdit::left), "0,1");
    EXPECT_EQ(edit.RowsText(JoinEdit::right), "1,n");
    EXPECT_EQ(edit.Sentence(),
              "A row of orders has one row of customer or none.\n"
              "A row of customer has one or more rows of orders, or is left out.");

    JoinEdit typed(universe, {}, 0);
    typed.SetText("orders.customer_id=customer.customer_id");
    EXPECT_EQ(typed[JoinEdit::right].table, customer);  // the boxes show what the text says
    // No table has this name, so the right side keeps the last one that was recognised.
    typed.SetText("orders.customer_id=custom");
    EXPECT_EQ(typed[JoinEdit::right].table, customer);
    typed.SetText("orders.customer_id=customer.customer_id");
    // The cardinality follows the text: many orders, one customer.
    typed.TakeCardinality(Cardinality::manyToOne);
    EXPECT_EQ(typed.Sentence(),
              "A row of customer has one or more rows of orders, or is left out.\n"
              "A row of orders has one row of customer, or is left out.");
}

// The optional end is 1 or 2 for the first or second table of the text, not for the left or right
// side. So customer stays on the left throughout, but its end changes from 1 to 2 when the text
// names orders first again.
TEST_F(JoinEditing, KeepsTheOrderOfTheTextInWhatItStores) {
    const Join& join = Add("orders.customer_id=customer.customer_id", Cardinality::manyToOne);
    EXPECT_EQ(Open(join, true).Values(), *join);  // looking at a join changes nothing

    JoinEdit edit = Open(join, true);
    edit.SetOptional(JoinEdit::left, true);  // builds the text anew, from left to right
    EXPECT_EQ(edit.Values().text, "customer.customer_id=orders.customer_id");
    EXPECT_EQ(edit.Values().cardinality, Cardinality::oneToMany);
    EXPECT_EQ(edit.Values().optionalEnd, 1);

    edit.SetText(join->text);
    EXPECT_EQ(edit.Values().cardinality, Cardinality::manyToOne);
    EXPECT_EQ(edit.Values().optionalEnd, 2);
    // Read along the text this means one order and many customers, so the left side gets many.
    edit.TakeCardinality(Cardinality::oneToMany);
    EXPECT_EQ(edit[JoinEdit::left].rows, JoinRows::many);
    // The rows of the sides stay, but without this flag they aren't stored.
    edit.hasCardinality = false;
    EXPECT_EQ(edit.Values().cardinality, Cardinality::unknown);
}

TEST_F(JoinEditing, LeavesTablesWithTheirRowsWhileTheTextIsTypedAnew) {
    const Join& join = Add("customer.customer_id=orders.customer_id", Cardinality::oneToMany);
    JoinEdit edit = Open(join, true);
    edit.SetOptional(JoinEdit::left, true);
    const std::string text = join->text;
    // Goes from the empty text to the full one, as typing does. On the way the text names no
    // table, half a name or just one table, and none of these may drop the rows that the sides
    // have.
    for (std::size_t length = 0; length <= text.size(); length++) edit.SetText(text.substr(0, length));
    EXPECT_EQ(edit[JoinEdit::left].table, orders);
    EXPECT_EQ(edit.Values().cardinality, Cardinality::oneToMany);
    EXPECT_EQ(edit.Values().optionalEnd, 2);
}

TEST_F(JoinEditing, LeavesTablesWithTheirRowsWhenAnotherTextIsStored) {
    // Works on a copy of the values, so the stored join stays as it is.
    JoinValues join = *Add("customer.customer_id=orders.customer_id", Cardinality::oneToMany);
    join.optionalEnd = 2;
    // The tables change places in the text, so oneToMany becomes manyToOne and the optional end
    // goes from 2 to 1. The next text has another column but the same order of tables, so both
    // stay.
    join = withText(universe, join, "orders.customer_id=customer.customer_id");
    EXPECT_EQ(join.cardinality, Cardinality::manyToOne);
    EXPECT_EQ(join.optionalEnd, 1);
    join = withText(universe, join, "orders.order_id=customer.customer_id");
    EXPECT_EQ(join.cardinality, Cardinality::manyToOne);
    EXPECT_EQ(join.optionalEnd, 1);
}

// A condition with a constant, a second comparison of another kind and a comment can't be rebuilt
// from columns and one operator. Setting a side optional therefore must leave such a text alone,
// although it builds simple ones anew.
TEST_F(JoinEditing, KeepsWhatChoicesCantSayWhenRowsMayBeMissing) {
    for (const char* text : {"orders.customer_id=customer.customer_id and customer.city>'B'",
                             "orders.customer_id=customer.customer_id and orders.order_id>customer.city",
                             "orders.customer_id=customer.customer_id /* who pays */"}) {
        JoinEdit edit = Open(Add(text));
        edit.SetOptional(JoinEdit::left, true);
        EXPECT_EQ(edit.Text(), text);
        EXPECT_EQ(edit.Values().optionalEnd, 1);
    }
}

TEST_F(JoinEditing, KnowsThatTheDatabaseHasNoOuterJoinsBeforeItIsAsked) {
    EXPECT_TRUE(JoinEdit(universe, {}, 0).MayBeOptional());
    // The parameter in the definition decides this, and a new edit is made to read it.
    universe.ModifyDefinition([](UniverseDefinition& definition) {
        definition.connectionParameters = {{"NO_OUTER_JOIN", "Yes"}};
    });
    EXPECT_FALSE(JoinEdit(universe, {}, 0).MayBeOptional());
}

TEST_F(JoinEditing, RefusesWhatIsUnknownOrThereAlready) {
    // Gives the message of the refusal, or an empty text if the values are accepted.
    auto refusalOf = [](const JoinEdit& edit) -> std::string {
        try {
            edit.CheckedValues();
            return "";
        } catch (const UniverseError& error) {
            return error.what();
        }
    };
    Add("orders.customer_id=customer.customer_id");
    JoinEdit edit(universe, {}, 0);
    edit.SetText("customr.city=orders.order_id");
    EXPECT_NE(refusalOf(edit).find("customr"), std::string::npos);
    // Spaces and the order of the sides make no difference to whether a join is there already.
    edit.SetText("customer.customer_id = orders.customer_id");  // the other way round
    EXPECT_NE(refusalOf(edit).find("already"), std::string::npos);
    edit.SetText("customer.city=orders.order_id");
    edit.Store(universe);
    EXPECT_EQ(universe.Joins().Count(), 2u);
}
