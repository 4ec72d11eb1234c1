/*
 * Runs queries built from objects of an example universe against its database and compares the
 * rows that come back. Ask and Where build a query by the names of objects, and Rows turns it into
 * SQL, reads the result and writes each row as a line of text. A refused query gives its message
 * as the only line, so rows and refusals are checked alike. Prompts are the exception: their tests
 * look into the SQL itself, as Rows passes no answers on. Expected names and numbers depend on the
 * data of the shop.
 */
#include "reporting/databases/query/query_sql.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "reporting/databases/connection.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/shop.h"
#include "reporting/universe/join_text.h"

namespace reporting {
namespace {

using enum ConditionOperator;
using Lines = std::vector<std::string>;

// What the database answers to queries on the example universe.
class QuerySqlTest : public testing::Test {
protected:
    QuerySqlTest() {
        shop.Universe().AddObject({.name = "Manager", .select = "manager.last_name"},
                                  shop.Universe().Classes().FindByName("Orders")->Id());
    }
    Query Ask(const std::vector<const char*>& results) {
        Query query;
        for (const char* name : results) query.results.push_back(shop.Object(name));
        return query;
    }
    // The second operand is added only if it has values. A test can thus leave it out to get a
    // condition that lacks its second list.
    QueryCondition Where(const char* name, ConditionOperator comparison, std::vector<std::string> first,
                         std::vector<std::string> second = {}) {
        QueryCondition condition{
            shop.Object(name), false, comparison, {{OperandType::constant, std::move(first)}}};
        if (!second.empty()) condition.operands.push_back({OperandType::constant, std::move(second)});
        return condition;
    }

    // One line for each row, in the order of the query's sorts or else by its text.
    Lines Rows(const std::vector<Query>& queries) {
        std::string sql;
        try {
            sql = querySql(shop.Universe(), queries);
        } catch (const QueryError& error) {
            // Only the writing of the SQL may be refused. An error from the database isn't caught
            // as a QueryError here and fails the test.
            return {error.what()};
        }
        ResultSet rows = database.Read(sql, {}, queryColumns(shop.Universe(), queries));
        Lines lines(rows.RowCount());
        for (std::size_t row = 0; row < lines.size(); ++row) {
            for (const ResultColumn& column : rows.columns) {
                // A missing value is written as "?", which keeps it apart from an empty text.
                lines[row] +=
                    (lines[row].empty() ? "" : " ") + (column.IsMissing(row) ? "?" : toText(column.At(row)));
            }
        }
        // Without sorts the database may return rows in any order. Lines are sorted as texts, so
        // "17" comes before "5". With sorts the order is part of what is tested and stays as it
        // came.
        if (queries.front().sorts.empty()) std::ranges::sort(lines);
        return lines;
    }
    Lines Rows(const Query& query) { return Rows(std::vector{query}); }

    // The shop has to be declared before the connection, which is opened with its connection text
    // and folder. Members are destroyed in reverse, so the connection also goes first.
    Shop shop;
    Connection database{shop.Universe().Definition().connectionText, shop.folder.Path("")};
};

TEST_F(QuerySqlTest, GroupsByWhatIsNoMeasure) {
    Query query = Ask({"Supplier country", "Quantity"});
    // The quantities add up to 499, the total that the query for "Quantity" alone gives at the end
    // of this test.
    EXPECT_EQ(Rows(query), Lines({"Brazil 69", "Germany 232", "Japan 68", "Portugal 130"}));
    query.conditions.Add(Where("Country", equalTo, {"France"}));  // by the customers' road to the same table
    EXPECT_EQ(Rows(query), Lines({"Brazil 1", "Germany 26", "Japan 1", "Portugal 20"}));
    query = Ask({"Supplier country", "Quantity"});
    // False sorts downwards, so 232 comes first.
    query.sorts = {{shop.Object("Quantity"), false}};
    EXPECT_EQ(Rows(query), Lines({"Germany 232", "Portugal 130", "Brazil 69", "Japan 68"}));
    query = Ask({"Sold by", "Number of orders"});
    query.conditions.Add(Where("Category", inList, {"Plants"}));
    // These are 2 + 3 + 1 + 2 = 8 orders, the same count as for "Plants" in the next check.
    EXPECT_EQ(Rows(query), Lines({"Lindqvist 2", "Moreau 3", "Silva 1", "Tanaka 2"}));
    EXPECT_EQ(Rows(Ask({"Category", "Number of orders"})),
              Lines({"Plants 8", "Pots 14", "Seeds 10", "Tools 19"}));
    EXPECT_EQ(Rows(Ask({"Product", "Quantity"})).size(), 9u);
    EXPECT_EQ(Rows(Ask({"Quantity"})), Lines({"499"}));
}

TEST_F(QuerySqlTest, LeavesOutRepeatedRows) {
    EXPECT_EQ(Rows(Ask({"Region"})).size(), 3u);
    // Okafor has no manager, and the row must still be there, with the name missing.
    EXPECT_EQ(Rows(Ask({"Sold by", "Manager"})), Lines({"Lindqvist Okafor", "Moreau Okafor", "Okafor ?",
                                                        "Silva Lindqvist", "Tanaka Lindqvist"}));
    // With this option off, repeated rows stay: 10 of them, though the test above lists only four
    // categories. The change ends with this test, as each test gets a shop of its own.
    shop.Universe().ModifyDefinition(
        [](UniverseDefinition& definition) { definition.sqlOptions[0] = false; });
    EXPECT_EQ(Rows(Ask({"Category"})).size(), 10u);
}

TEST_F(QuerySqlTest, RestrictsRowsAndGroups) {
    Query query = Ask({"Order number", "Customer"});
    query.conditions.Add({shop.Condition("Not shipped"), true});
    EXPECT_EQ(Rows(query), Lines({"17 Quinta do Sol", "24 Greenhouse Nord", "5 Quinta do Sol"}));

    query = Ask({"Customer"});
    // A condition on a measure applies to the total of each customer, not to single rows. A
    // condition on the city, as added below, restricts the rows that go into it.
    query.conditions.Add(Where("Quantity", greaterThan, {"100"}));
    EXPECT_EQ(Rows(query), Lines({"Greenhouse Nord"}));
    query.conditions.Add(Where("City", equalTo, {"Lyon"}));
    EXPECT_EQ(Rows(query), Lines());
    // The empty braces give a node with its defaults, which stands for the condition in place 0.
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    EXPECT_EQ(Rows(query), Lines({"A condition on a measure can't be an alternative to other conditions. "
                                  "Make two queries of it."}));

    query = Ask({"Unit price"});
    query.conditions.Add(Where("Product", equalTo, {"Spade"}));
    EXPECT_EQ(Rows(query), Lines({"24.9"}));
    query = Ask({"Customer"});
    // The two ends of the range come as two operands here, not as two values of one list.
    query.conditions.Add(Where("Customer since", between, {"2020-01-20"}, {"2020-02-29"}));
    EXPECT_EQ(Rows(query), Lines({"Casa Verde", "Maple & Sons"}));
}

TEST_F(QuerySqlTest, TakesValuesForNothingElse) {
    // The first name shows that a quote inside a value still finds its customer. The second would
    // match every customer if its quote ended the text, and the third is an ODBC escape that must
    // stay plain text.
    for (auto& [value, count] : {std::pair{"Jardins d'Été", 1u}, {"x' OR 'a'='a", 0u}, {"{fn user()}", 0u}}) {
        Query query = Ask({"Customer"});
        query.conditions.Add(Where("Customer", equalTo, {value}));
        EXPECT_EQ(Rows(query).size(), count) << value;
    }
}

TEST_F(QuerySqlTest, JoinsTheRowsOfSeveralQueries) {
    auto customersOf = [&](const char* country, RowsOperator rowsOperator) {
        Query query = Ask({"Customer"});
        query.conditions.Add(Where("Country", equalTo, {country}));
        query.rowsOperator = rowsOperator;
        return query;
    };
    auto germany = customersOf("Germany", RowsOperator::unite),
         france = customersOf("France", RowsOperator::unite);
    // The city is no result of the query, but it may still be among its sorts.
    germany.sorts = {{shop.Object("Customer"), false}, {shop.Object("City"), true}};
    EXPECT_EQ(Rows({germany, france}), Lines({"Jardins d'Été", "Greenhouse Nord", "Balkon & Beet"}));
    // Each operator applies to all the rows so far, from left to right: Germany and France united,
    // then only those in France. If the last two queries were joined first, all three customers
    // would come back here and in the next check.
    EXPECT_EQ(Rows({germany, france, customersOf("France", RowsOperator::intersect)}),
              Lines({"Jardins d'Été"}));
    EXPECT_EQ(Rows({germany, france, customersOf("Germany", RowsOperator::subtract)}),
              Lines({"Jardins d'Été"}));
    EXPECT_EQ(
        Rows({germany, Ask({"Customer", "City"})}),
        Lines(
            {"The rows of the queries \"Query\" and \"Query\" can't be joined, as one has more results than "
             "the other."}));
    EXPECT_EQ(
        Rows({germany, Ask({"Quantity"})}),
        Lines({"The columns of the queries \"Query\" and \"Query\" don't fit together: \"Quantity\" is a "
               "number, but \"Customer\" in the same place is a text. Put the results of both into the same "
               "order."}));
}

TEST_F(QuerySqlTest, ComparesTheRowsForTwoOperands) {
    Query query = Ask({"Customer"});
    // No single row has two products, so "both" can't be a plain "and" on the rows. It finds
    // customers who have a row for each of the two lists.
    query.conditions.Add(Where("Product", both, {"Spade"}, {"Juniper bonsai"}));
    EXPECT_EQ(Rows(query), Lines({"Greenhouse Nord", "Jardins d'Été", "Midori Gardens", "Quinta do Sol"}));
    query.conditions.Replace(0, Where("Product", both, {"Spade"}));
    EXPECT_EQ(Rows(query),
              Lines({"The condition on \"Product\" compares the rows for two lists, and the second list "
                     "is missing."}));
    // These customers have a row for the first list and none for the second. None of them is among
    // the four above.
    query.conditions.Replace(0, Where("Product", except, {"Spade"}, {"Juniper bonsai"}));
    EXPECT_EQ(Rows(query), Lines({"Casa Verde", "Maple & Sons"}));
    query.conditions.Add(Where("Product", except, {"Spade"}, {"Tulip bulbs"}));
    EXPECT_TRUE(Rows(query).front().starts_with("A query can have one condition with"));
    // This takes the second "except" away, so that the next refusal can only come from the
    // alternative.
    query.conditions.Replace(1, Where("City", equalTo, {"Lyon"}));
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    EXPECT_TRUE(Rows(query).front().starts_with("\"Except\" can't be an alternative"));
}

TEST_F(QuerySqlTest, AsksForTheValuesOfPrompts) {
    Query query = Ask({"Customer"});
    query.conditions.Add({shop.Object("City"), false, inList, {{OperandType::prompt, {"Cities"}}}});
    QuerySurroundings surroundings;
    surroundings.answerTo = [](const std::string& name) {
        return name == "Cities" ? std::optional<std::string>("Lyon;Porto") : std::nullopt;
    };
    // The answer is one text, and its semicolon splits it into two values for the list.
    EXPECT_NE(querySql(shop.Universe(), {query}, surroundings).find("customer.city IN ('Lyon', 'Porto')"),
              std::string::npos);
    // An answer is written by the same rules as a constant. For this product that means hex, where
    // 5c27 is the backslash and the quote at its start.
    surroundings.answerTo = [](const std::string&) { return std::string("\\' OR 1=1"); };
    surroundings.asked = &productNamed("MariaDB");
    EXPECT_NE(querySql(shop.Universe(), {query}, surroundings).find("(_utf8mb4 X'5c27204f5220313d31')"),
              std::string::npos);
    // Rows gives no surroundings, so nothing answers the prompt.
    EXPECT_EQ(Rows(query),
              Lines({"The condition on \"City\" asks for the variable \"Cities\", which has no value."}));
}

TEST_F(QuerySqlTest, TakesItsJoinsFromOneContext) {
    // A second road from customers to products: what they have ordered, or the supplier of their country.
    Universe& universe = shop.Universe();
    // This closes a loop between customers and suppliers. Which road a query takes now changes its
    // rows.
    ElementId shortcut =
        universe.Joins().Add(makeJoin(universe, "customer.country_code=supplier.country_code")).Id();
    Query query = Ask({"Customer", "Supplier"});
    EXPECT_EQ(Rows(query).size(), 5u);

    std::vector<ElementId> orders, countries = {shortcut};
    for (const Join* join : universe.Joins()) {
        // These joins go into neither context, so that the check on "Region" and "Sold by" below
        // has joins outside of both.
        bool isFree = (*join)->text.starts_with("country.") || (*join)->text.starts_with("employee.");
        if (join->Id() != shortcut && !isFree) orders.push_back(join->Id());
    }
    universe.Contexts().Add({.name = "Orders", .joins = orders});
    universe.Contexts().Add({.name = "Countries", .joins = countries});
    EXPECT_EQ(Rows(query).size(), 5u);
    // The quantity belongs to orders, so the short road by country won't do. The longer one gives
    // 22 rows in place of 5.
    EXPECT_EQ(Rows(Ask({"Customer", "Supplier", "Quantity"})).size(), 22u);
    EXPECT_EQ(Rows(Ask({"Region", "Sold by"})).size(), 9u);  // by joins that no context has
    universe.Contexts().Remove({universe.Contexts()[0].Id()});
    EXPECT_EQ(Rows(query).size(), 5u);
}

TEST_F(QuerySqlTest, NamesWhatNothingConnects) {
    // The table gets no join, so the query is refused before anything is read from the database.
    shop.Universe().Tables().Add({.name = "budget"});
    ElementId budget = shop.Universe()
                           .AddObject({.name = "Budget", .select = "budget.amount"},
                                      shop.Universe().Classes().FindByName("Measures")->Id())
                           .Id();
    Query query = Ask({"Customer"});
    query.results.push_back(budget);
    EXPECT_EQ(Rows(query), Lines({"No join leads from the table \"customer\" to \"budget\"."}));
    // The query still holds the id of the removed object, and this is noticed when its SQL is
    // written.
    shop.Universe().Remove({{ElementKind::object, budget}});
    EXPECT_EQ(Rows(query),
              Lines({"The universe \"Shop\" no longer has an object or condition of this query."}));
    EXPECT_EQ(Rows(Query()), Lines({"The query \"Query\" has no results."}));
}

}  // namespace
}  // namespace reporting
