/*
 * Runs queries with measures, which are totals such as sum(orders.freight), and checks that each
 * row counts once however many tables are joined. A SmallUniverse holds tables, joins and objects;
 * Ask builds a query from names of objects, and Rows returns its lines, with "?" for a missing
 * value, or a refusal as the one line. Other tests send the SQL to PostgreSQL or MariaDB, where
 * typing, grouping and division are stricter. The last two check which joins are taken where
 * several lead between the same tables.
 */
#include <gtest/gtest.h>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "reporting/databases/query/small_universe.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/incompatibilities.h"

namespace reporting {
namespace {

using enum ConditionOperator;

// Clients with orders of several lines, and with refunds. Liv has refunds alone, and nobody bought a rake.
class MeasuresTest : public testing::Test {
protected:
    // Ana's two orders have freights of 10 and 20, and the first has two lines. Joining orders to
    // lines and adding up would give 10 + 10 + 20 = 40 instead of 30, and her two refunds would
    // double that again. The expected rows below rest on these numbers.
    MeasuresTest() {
        trade.AddTable("client(id,name,country)", "(1,'Ana','France'),(2,'Bo','Spain'),(3,'Liv','Spain')");
        // The second order has a time in its day and the third was never shipped, for the
        // conditions on days and the count of shipped orders.
        trade.AddTable("orders(id,client_id,freight,day,shipped)",
                       "(1,1,10,'2024-01-05','2024-01-06'),(2,1,20,'2024-01-06 10:30:00','2024-02-01'),"
                       "(3,2,5,'2024-02-01',NULL)");
        trade.AddTable("line(order_id,no,product_id,qty)", "(1,1,1,2),(1,2,2,3),(2,1,1,4),(3,1,1,1)");
        trade.AddTable("refund(id,client_id,product_id,amount)", "(1,1,1,15),(2,1,1,30),(3,3,2,8)");
        trade.AddTable("product(id,name)", "(1,'pot'),(2,'spade'),(3,'rake')");
        // The joins are kept because later tests put them into contexts or change which end is
        // optional.
        clientOrders = trade.Join("orders.client_id=client.id");
        orderLines = trade.Join("line.order_id=orders.id");
        clientRefunds = trade.Join("refund.client_id=client.id");
        trade.Object("Client", "client.name");
        trade.Object("Country", "client.country");
        trade.Object("Freight", "sum(orders.freight)");
        // The third argument is the WHERE text of the object, which has to restrict this count and
        // not the ones beside it.
        trade.Object("Shipped", "count(orders.id)", "orders.shipped IS NOT NULL");
        trade.Object("Orders", "count(orders.id)");
        trade.Object("Quantity", "sum(line.qty)");
        trade.Object("Product number", "line.product_id", "", ColumnType::number);
        trade.Object("Refunded", "sum(refund.amount)");
        trade.Object("Refunded product", "refund.product_id", "", ColumnType::number);
        // Divides totals of two tables that are joined by the client alone. For Ana it is 45 * 1.0
        // / 30 = 1.5, and nothing where one side has no rows.
        trade.Object("Share", "sum(refund.amount)*1.0/sum(orders.freight)");
        trade.Object("Product", "product.name");
        trade.Object("Day", "orders.day", "", ColumnType::date);
    }

    SmallUniverse trade;
    ElementId clientOrders, orderLines, clientRefunds;
};

TEST_F(MeasuresTest, CountEachRowOnce) {
    struct Case {
        std::vector<std::string> results;
        std::vector<QueryCondition> conditions;
        Lines rows;
    };
    // Passes its values on to Where, so that the table below stays short. The operators both and
    // except take two lists, the others one or none.
    auto where = [&](auto... values) { return trade.Where(values...); };
    using Values = std::vector<std::string>;
    // By product, freight is 10 + 20 + 5 = 35 for the first and 10 for the second: order 1 has
    // lines of both and counts once for each. So the parts add up to 45 although all freight is
    // 35. With both, a client must have bought 1 and 2, which Ana alone did; with except, 1 but
    // not 2, which leaves Bo. Where nobody fits, there is no row at all, not one with an empty
    // total.
    for (const auto& [results, conditions, rows] : std::vector<Case>{
             {{"Client", "Freight", "Refunded"}, {}, {"Ana 30 45", "Bo 5 ?", "Liv ? 8"}},
             {{"Freight", "Quantity"}, {}, {"35 10"}},
             {{"Product number", "Freight"}, {}, {"1 35", "2 10"}},
             {{"Refunded product", "Freight"}, {}, {"1 30"}},
             {{"Client", "Share"}, {}, {"Ana 1.5", "Bo ?", "Liv ?"}},
             // What else is asked or restricted doesn't count rows again.
             {{"Client", "Freight"}, {where("Product number", inList, Values{"1", "2"})}, {"Ana 30", "Bo 5"}},
             {{"Client", "Freight"}, {where("Quantity", greaterThan, Values{"5"})}, {"Ana 30"}},
             {{"Client"}, {where("Refunded", lessThan, Values{"10"})}, {"Liv"}},
             {{"Freight"}, {where("Day", equalTo, Values{"2024-01-06"})}, {"20"}},  // at any time
             // The WHERE of a measure restricts that one alone.
             {{"Client", "Orders", "Shipped"}, {}, {"Ana 2 2", "Bo 1 0"}},
             {{"Client", "Freight"}, {where("Product number", both, Values{"1"}, Values{"2"})}, {"Ana 30"}},
             {{"Freight"},
              {where("Product number", both, Values{"1"}, Values{"9"}), where("Orders", isNotNull)},
              {}},
             {{"Client", "Quantity"},
              {where("Product number", except, Values{"1"}, Values{"2"})},
              {"Bo 1"}}}) {
        Query query = trade.Ask(results);
        for (const QueryCondition& condition : conditions) query.conditions.Add(condition);
        EXPECT_EQ(trade.Rows(query), rows) << querySql(trade.universe, {query});
    }
}

TEST_F(MeasuresTest, FindWhatEachAlternativeFinds) {
    // The alternatives lie in different tables: Ana bought product 2, and Liv gave it back.
    Query query = trade.Ask({"Client"});
    query.conditions.Add(trade.Where("Product number", equalTo, {"2"}));
    query.conditions.Add(trade.Where("Refunded product", equalTo, {"2"}));
    // Conditions are named by their place in the list; the empty braces stand for the first one,
    // with place 0.
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    EXPECT_EQ(trade.Rows(query), Lines({"Ana", "Liv"}));
    // The alternatives choose the clients, but the total still covers all their refunds: Ana's 45
    // come from product 1.
    query.results.push_back(trade.Find("Refunded"));
    EXPECT_EQ(trade.Rows(query), Lines({"Ana 45", "Liv 8"}));
    // One alternative now restricts a total and the other single rows. They can't be decided at
    // the same stage, so a refusal is expected.
    query.conditions.Replace(1, trade.Where("Refunded", lessThan, {"10"}));
    EXPECT_EQ(
        trade.Rows(query),
        Lines({"A condition on \"Product number\" can't be an alternative to one on a measure, unless it "
               "is a result too."}));
}

TEST_F(MeasuresTest, ReadRowsOnceForAlternativesAboveThem) {
    // Ten times the same pair: the client is from Spain, or the order is of 5 January. Bo's line
    // gives 1 and Ana's first order 2 + 3, together 6; her second order fits neither.
    Query query = trade.Ask({"Quantity"});
    ConditionNode all{ConditionNode::Kind::all, 0, {}};
    for (std::size_t i = 0; i < 10; ++i) {
        query.conditions.Add(trade.Where("Country", equalTo, {"Spain"}));
        query.conditions.Add(trade.Where("Day", equalTo, {"2024-01-05"}));
        // The conditions were added in pairs, so pair i has the places 2i and 2i + 1.
        all.children.push_back(
            {ConditionNode::Kind::any,
             0,
             {{ConditionNode::Kind::condition, 2 * i, {}}, {ConditionNode::Kind::condition, 2 * i + 1, {}}}});
    }
    query.conditions.Arrange(all);
    EXPECT_EQ(trade.Rows(query), Lines({"6"}));
    // Clients and orders are both reached from a line without multiplying it, so one reading is
    // enough. A branch for each combination would make 2 to the power of 10, or 1024.
    EXPECT_EQ(querySql(trade.universe, {query}).find("UNION"), std::string::npos);
}

TEST_F(MeasuresTest, AreComputedInTheirContexts) {
    ElementId lineProduct = trade.Join("line.product_id=product.id");
    ElementId refundProduct = trade.Join("refund.product_id=product.id");
    trade.universe.Contexts().Add({.name = "Sales", .joins = {clientOrders, orderLines, lineProduct}});
    trade.universe.Contexts().Add({.name = "Refunds", .joins = {clientRefunds, refundProduct}});
    // Each total comes from its own context and the two meet in the product: pots were sold 2 + 4
    // + 1 = 7 times and refunded with 45. The rake has neither, so it has no row.
    EXPECT_EQ(trade.Rows(trade.Ask({"Product", "Quantity", "Refunded"})), Lines({"pot 7 45", "spade 3 8"}));

    // Refunds know both, orders only by their lines; with contexts they are as near as without.
    Query query = trade.Ask({"Client", "Product"});
    EXPECT_EQ(trade.Rows(query), Lines({"Ana pot", "Liv spade"}));
    QuerySurroundings surroundings;
    // Answers the question for a context and no other. The answer is in small letters although the
    // context is called "Sales".
    surroundings.answerTo = [](const std::string& name) {
        return name == "Context" ? std::optional<std::string>("sales") : std::nullopt;
    };
    EXPECT_EQ(trade.Rows(query, surroundings), Lines({"Ana pot", "Ana spade", "Bo pot"}));
    // Contexts that answer it alike leave no choice.
    trade.universe.Contexts().Add({.name = "Orders", .joins = {orderLines, clientOrders}});
    // "Sales" and "Orders" both hold the two joins this query needs and would give the same rows,
    // so nothing has to be asked.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Product number"})), Lines({"Ana 1", "Ana 2", "Bo 1"}));
    // Product numbers come from order lines, which the context of refunds lacks. Above, the name
    // of the product served because its table is in both contexts.
    EXPECT_EQ(
        trade.Rows(trade.Ask({"Product number", "Refunded"})),
        Lines{"\"Product number\" and \"Refunded\" have no common context. Ask for each in a query of its "
              "own."});
}

TEST_F(MeasuresTest, ObeyAggregateNavigation) {
    ElementId orders = trade.universe.FindTable("orders")->Id();
    // Finds the objects that are finer than an order: those of its lines are marked, while the
    // client, of whom an order has one, isn't.
    IncompatibilityDetector::Items detected = IncompatibilityDetector(trade.universe).DetectFor(orders);
    auto has = [&](const char* name) {
        return std::ranges::find(detected.objects, trade.Find(name)) != detected.objects.end();
    };
    EXPECT_TRUE(has("Product number") && has("Quantity") && !has("Client"));
    // Replaces the whole list each time, so the second call also takes back what the first one
    // marked.
    auto set = [&](const std::vector<ElementId>& objects) {
        trade.universe.Tables().Modify(orders,
                                       [&](TableValues& table) { table.incompatibleObjects = objects; });
    };
    // Measures that Detect marks have rows of their own, but nothing else has.
    set(detected.objects);
    // Quantity is marked but is a measure, so it is added up from the lines apart from the
    // freight: 2 + 3 + 4 = 9 for Ana.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Freight", "Quantity"})), Lines({"Ana 30 9", "Bo 5 1"}));
    Lines refused{
        "\"Product number\" can't be computed from the table \"orders\", which a "
        "measure of this query counts. The universe says so under Aggregate "
        "Navigation."};
    // A product number would have to divide the freight itself, which the marking forbids. A
    // condition on it is refused in the same way below.
    EXPECT_EQ(trade.Rows(trade.Ask({"Product number", "Freight"})), refused);
    Query restricted = trade.Ask({"Client", "Freight"});
    restricted.conditions.Add(trade.Where("Product number", equalTo, {"1"}));
    EXPECT_EQ(trade.Rows(restricted), refused);
    set({trade.Find("Client")});
    // The mark counts for a measure that adds up orders. The query after this one passes, because
    // Quantity counts lines, even though orders lie between them and the client.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Freight"})),
              Lines({"\"Client\" can't be computed from the table \"orders\", which a measure of this "
                     "query counts. The universe says so under Aggregate Navigation."}));
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Quantity"})), Lines({"Ana 9", "Bo 1"}));
}

TEST_F(MeasuresTest, AreUsedWhereTheUniverseAllowsIt) {
    trade.universe.Objects().Modify(trade.Find("Freight"), [](ObjectValues& freight) {
        // The middle flag is the one for conditions; results and sorts are both switched off.
        freight.uses = {false, true, false};
    });
    Query query = trade.Ask({"Client"});
    query.conditions.Add(trade.Where("Freight", greaterThan, {"10"}));
    // Freight restricts the clients without being a result: 30 is above 10, and Bo's 5 isn't.
    EXPECT_EQ(trade.Rows(query), Lines({"Ana"}));
    query.sorts = {{trade.Find("Freight"), true}};
    EXPECT_EQ(trade.Rows(query),
              Lines({"\"Freight\" can't be in sorts: the universe keeps it out of them, on the "
                     "page Advanced of the object."}));
    EXPECT_EQ(trade.Rows(trade.Ask({"Freight"})),
              Lines({"\"Freight\" can't be among the results: the universe keeps it out of them, on the page "
                     "Advanced of the object."}));
}

// As texts of the database, by the formats that the universe gives.
TEST_F(MeasuresTest, ReadAndCompareDatesAsTheDatabaseKeepsThem) {
    // Start and finish are texts. Written as yyyymmdd, their order is that of time; as dd.mm.yyyy
    // it isn't: '05.02.2024' comes before '12.01.2024', though it is later. That is why the two
    // formats are treated differently below.
    trade.AddTable("trip(client_id,start,finish,nights)",
                   "(1,'05.01.2024','20240107 09:30',2),(2,'12.01.2024','20240112 18:00',0),"
                   "(3,'05.02.2024',NULL,NULL)");
    trade.Join("trip.client_id=client.id");
    // The type and format are set after the object has been made, as they belong to the object and
    // not to the SELECT text.
    auto add = [&](const char* name, const char* select, const char* format) {
        trade.Object(name, select, "", ColumnType::date);
        trade.universe.Objects().Modify(trade.Find(name), [&](ObjectValues& object) {
            object.type = ColumnType::date;
            object.databaseFormat = format;
        });
    };
    add("Start", "trip.start", "dd.mm.yyyy");
    add("Finish", "trip.finish", "yyyymmdd hh:mm");
    add("Last start", "max(trip.start)", "dd.mm.yyyy");
    add("Last finish", "max(trip.finish)", "yyyymmdd hh:mm");
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Start", "Finish"})),
              Lines({"Ana 2024-01-05 2024-01-07 09:30:00", "Bo 2024-01-12 2024-01-12 18:00:00",
                     "Liv 2024-02-05 ?"}));
    // The largest text is also the latest date here, so max can be computed by the database and
    // read as a date afterwards.
    EXPECT_EQ(trade.Rows(trade.Ask({"Last finish", "Freight"})), Lines({"2024-01-12 18:00:00 35"}));
    auto clients = [&](const char* object, ConditionOperator comparison, const char* value) {
        Query query = trade.Ask({"Client"});
        query.conditions.Add(trade.Where(object, comparison, {value}));
        return trade.Rows(query);
    };
    EXPECT_EQ(clients("Start", equalTo, "2024-01-05"), Lines({"Ana"}));
    EXPECT_EQ(clients("Start", notInList, "2024-01-05"), Lines({"Bo", "Liv"}));
    // A value without a time means the whole day, so 09:30 fits. For the same reason, "greater
    // than" in the next line starts after that day and leaves Ana out.
    EXPECT_EQ(clients("Finish", equalTo, "2024-01-07"), Lines({"Ana"}));  // at any time
    EXPECT_EQ(clients("Finish", greaterThan, "2024-01-07"), Lines({"Bo"}));
    EXPECT_EQ(clients("Finish", greaterThan, "0:00"), clients("Finish", greaterThan, "0:01"));
    // This column has no time of day, so the value could never match; a message is expected
    // instead of an empty result.
    EXPECT_EQ(
        clients("Start", equalTo, "2024-01-05 10:00"),
        Lines({"In the condition on \"Start\", \"2024-01-05 10:00\" is more exact than the dates in the "
               "database."}));
    // This and the two refusals after it, of a maximum and of a sort, have one cause: each needs
    // an order that these texts don't have.
    EXPECT_EQ(clients("Start", lessThan, "2024-02-01"),
              Lines({"\"Start\" can only be compared for equal dates, as the database keeps them as "
                     "dd.mm.yyyy, which has another order."}));
    EXPECT_EQ(trade.Rows(trade.Ask({"Last start"})),
              Lines({"\"Last start\" can't be computed, as the database keeps its dates as dd.mm.yyyy, which "
                     "has another order."}));
    Query sorted = trade.Ask({"Start"});
    sorted.sorts = {{trade.Find("Start"), true}};
    EXPECT_EQ(trade.Rows(sorted),
              Lines({"\"Start\" can't be sorted, as the database keeps its dates as dd.mm.yyyy, which has "
                     "another order."}));
    // Without a day the text can't become a date, so the format itself is refused.
    add("Odd", "trip.start", "mm/yyyy");
    EXPECT_EQ(
        trade.Rows(trade.Ask({"Odd"})),
        Lines({"The format of \"Odd\" in the database, mm/yyyy, has to name year, month and day, such as "
               "dd.mm.yyyy or yyyymmdd."}));
}

TEST_F(MeasuresTest, AreKnownByWhatTheyCompute) {
    // The function round adds nothing up, so this is no measure and each order keeps its own row;
    // Bo's 2 comes from dividing 5 by 2 as integers. The comment runs to the end of the line, so
    // whatever the query puts after the text mustn't be swallowed by it.
    trade.Object("Net freight", "round(orders.freight/2,1) -- half");
    trade.Object("Lines", "count(*)");
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Net freight"})), Lines({"Ana 10", "Ana 5", "Bo 2"}));
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Lines"})),
              Lines({"\"Lines\" counts rows, but names no table. Choose one in the universe, with the button "
                     "Tables of its page."}));
    // Opens the file that the small universe keeps in its folder, since faultOf takes a connection
    // to judge an object by.
    Connection database("DRIVER=SQLite3;DATABASE=small.db", trade.folder.Path(""));
    EXPECT_EQ(faultOf(trade.universe, database, **trade.universe.Objects().Find(trade.Find("Lines"))),
              "It counts rows, but names no table. Choose one under Tables.");
    // With a table chosen, count(*) has rows to count: Ana has three lines and Bo one, and the
    // freight beside them isn't repeated.
    trade.universe.Objects().Modify(trade.Find("Lines"), [&](ObjectValues& lines) {
        lines.tables = {trade.universe.FindTable("line")->Id()};
    });
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Lines", "Freight"})), Lines({"Ana 3 30", "Bo 1 5"}));

    // Tables that were chosen for count(*) are those of this total alone, also where others refer to it.
    trade.Object("Heads", "count(*)");
    // Heads counts orders while Lines counts order lines, so a formula that refers to both has to
    // count each in its own table.
    trade.universe.Objects().Modify(trade.Find("Heads"), [&](ObjectValues& heads) {
        heads.tables = {trade.universe.FindTable("orders")->Id()};
    });
    // For Ana it is (3 + 0.0) / 2 = 1.5; adding 0.0 keeps the division from cutting off the
    // fraction.
    trade.Object("Lines for each", "(@Select(All\\Lines)+0.0)/@Select(All\\Heads)");
    trade.Object("Mean freight", "@Select(All\\Freight)/@Select(All\\Heads)");
    trade.Object("Refunds", "count(*)");
    trade.universe.Objects().Modify(trade.Find("Refunds"), [&](ObjectValues& refunds) {
        refunds.tables = {trade.universe.FindTable("refund")->Id()};
    });
    // Adds 30 and 2 for Ana, 5 and 0 for Bo. Liv has a refund but no freight, and a sum with a
    // missing part is missing.
    trade.Object("Freight and refunds", "@Select(All\\Freight)+@Select(All\\Refunds)");
    trade.Object("Unclear", "sum(orders.freight)/count(*)");
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Lines for each", "Mean freight", "Freight and refunds"})),
              Lines({"Ana 1.5 15 32", "Bo 1 5 5", "Liv ? ? ?"}));
    // The sum names orders, but that doesn't settle which rows count(*) means.
    EXPECT_EQ(faultOf(trade.universe, database, **trade.universe.Objects().Find(trade.Find("Unclear"))),
              "It counts rows, but names no table. Choose one under Tables.");
    trade.Object("Paid", "sum(payment.amount)/2");  // whose table was deleted
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Paid"})),
              Lines({"\"Paid\" names payment, but the universe has no such table."}));
    EXPECT_EQ(faultOf(trade.universe, database, **trade.universe.Objects().Find(trade.Find("Paid"))),
              "It names payment, but the universe has no such table.");

    // A measure keeps its WHERE text where others refer to it.
    trade.Object("Part shipped", "@Select(All\\Shipped)*1.0/@Select(All\\Orders)");
    // The share of shipped orders is 2 / 2 for Ana and 0 / 1 for Bo. If the WHERE text were lost
    // on the way, Bo would get 1; if it restricted both counts, he would have nothing to divide
    // by.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Orders", "Shipped", "Part shipped"})),
              Lines({"Ana 2 2 1", "Bo 1 0 0"}));

    // The end of a comment divides nothing.
    trade.Object("Refund count", "/* all */ count(refund.id)");
    // A sum without rows is missing, but a count is 0, as Bo's refunds show.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Freight", "Refund count"})),
              Lines({"Ana 30 2", "Bo 5 0", "Liv ? 1"}));

    // The inner total only appears when the reference is put in, so the message shows the complete
    // text.
    trade.Object("Largest sum", "max(@Select(All\\Freight))");
    trade.Object("Large client", "client.name", "sum(orders.freight)>20");
    EXPECT_EQ(
        trade.Rows(trade.Ask({"Largest sum"})),
        Lines({"\"Largest sum\" computes a total of totals: max(sum(orders.freight)). Change its SELECT "
               "text in the universe."}));
    EXPECT_EQ(
        trade.Rows(trade.Ask({"Large client"})),
        Lines({"The WHERE text of \"Large client\" computes totals, which single rows don't have. In the "
               "universe, make a condition of it."}));

    // With this end optional, clients without orders stay in the result, and Liv appears with 0
    // lines. It is set back below, as the conditions after it expect the plain join.
    trade.universe.Joins().Modify(clientOrders, [](JoinValues& join) { join.optionalEnd = 1; });
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Lines"})), Lines({"Ana 3", "Bo 1", "Liv 0"}));
    // Ana gave product 1 back twice, but her three lines are counted once.
    EXPECT_EQ(trade.Rows(trade.Ask({"Client", "Refunded product", "Lines"})), Lines({"Ana 1 3", "Liv 2 0"}));
    trade.universe.Joins().Modify(clientOrders, [](JoinValues& join) { join.optionalEnd = 0; });

    // A condition on a total restricts groups.
    Query query = trade.Ask({"Client"});
    // The condition has a total in its own text, so it can be judged only after the rows are
    // grouped: 30 is above 20 and stays.
    ElementId large =
        trade.universe.AddCondition({.name = "Large", .where = "sum(orders.freight)>20"}, trade.classId).Id();
    query.conditions.Add({large, true});
    EXPECT_EQ(trade.Rows(query), Lines({"Ana"}));
    EXPECT_EQ(faultOf(trade.universe, database, **trade.universe.Conditions().Find(large)), "");
    query.results.push_back(trade.Find("Refunded"));
    // The condition chooses clients by their freight although the query now adds up another table.
    EXPECT_EQ(trade.Rows(query), Lines({"Ana 45"}));
    // The text now needs groups for its first half and single rows for the second. No one place in
    // the query suits both, hence the refusal.
    trade.universe.Conditions().Modify(
        large, [](ConditionValues& condition) { condition.where += " AND client.country='France'"; });
    EXPECT_EQ(
        trade.Rows(query),
        Lines({"\"Large\" restricts both totals and rows. In the universe, make two conditions of it."}));
}

// MariaDB can't find the columns of a computed value in a condition on groups.
TEST_F(MeasuresTest, StandBesideComputedValuesInConditions) {
    trade.Object("Letters", "length(client.name)");
    Query query = trade.Ask({"Letters", "Freight"});
    // Three letters or a freight below 10: Ana fits by her name, Bo by his 5. As one alternative
    // is a total, both have to be judged on groups.
    query.conditions.Add(trade.Where("Letters", equalTo, {"3"}));
    query.conditions.Add(trade.Where("Freight", lessThan, {"10"}));
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    // The rows have to be the same with either quoting mark. The check after the loop sees the
    // last one, the backtick of MariaDB.
    for (const char* mark : {"\"", "`"}) {
        trade.universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.sqlNames.quote = mark; });
        EXPECT_EQ(trade.Rows(query), Lines({"2 5", "3 30"}));
    }
    // The value is the same in every row of its group, so MIN changes nothing and makes it a total
    // that the condition may use.
    EXPECT_NE(querySql(trade.universe, {query}).find("MIN(length(client.name)) = 3"), std::string::npos);
}

TEST(Measures, StandBesideColumnsOfOneNameInConditionsOfMariaDb) {
    // With this mode the server refuses columns that are neither grouped nor within a total. Both
    // tables have a column "name", so a condition on groups has to make clear which one is meant.
    MariaDbServer server(
        "SET GLOBAL sql_mode='ONLY_FULL_GROUP_BY';\n"
        "CREATE TABLE client (id INT, name TEXT);\nINSERT INTO client VALUES (1, 'Ana'), (2, 'Bo');\n"
        "CREATE TABLE orders (client_id INT, name TEXT, freight INT);\n"
        "INSERT INTO orders VALUES (1, 'early', 5), (1, 'late', 7), (2, 'early', 9);\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    SmallUniverse trade;
    // No rows are needed here: the universe describes the tables, and RowsOf asks the server that
    // has the data.
    trade.AddTable("client(id,name)", "");
    trade.AddTable("orders(client_id,name,freight)", "");
    trade.Join("orders.client_id=client.id");
    trade.universe.ModifyDefinition([](UniverseDefinition& definition) { definition.sqlNames.quote = "`"; });
    trade.Object("Client", "client.name");
    trade.Object("Order", "orders.name");
    trade.Object("Freight", "sum(orders.freight)");
    Query query = trade.Ask({"Client", "Order", "Freight"});
    query.conditions.Add(trade.Where("Order", equalTo, {"late"}));
    query.conditions.Add(trade.Where("Freight", greaterThan, {"8"}));
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    // Ana's late order fits by its name and Bo's by its freight of 9. Her early one, with 5, fits
    // neither.
    EXPECT_EQ(trade.RowsOf(server.ConnectionText(), query), Lines({"Ana late 7", "Bo early 9"}));
}

// By a column that may lack a value, databases compare each row with each other one: minutes for 20,000.
TEST(Measures, FindTheirRowsByPrimaryKeys) {
    SmallUniverse trade;
    trade.AddTable("client(id)", "(1)");
    // Two orders have no client and the same freight. They have to count as two, which gives the
    // 10 beside the missing reason, although the two rows differ in their number alone.
    trade.AddTable("orders(id,client,freight)", "(1,1,10),(2,1,20),(3,NULL,5),(4,NULL,5)");
    trade.AddTable("visit(client,reason)", "(1,'a'),(1,'b'),(1,'a')");
    trade.Join("orders.client=client.id", Cardinality::manyToOne, 2);
    trade.Join("visit.client=client.id");
    trade.Object("Reason", "visit.reason");
    trade.Object("Freight", "sum(orders.freight)");
    Query query = trade.Ask({"Reason", "Freight"});
    // The rows are the same with and without a known key. Reason "a" was noted twice for the
    // client, but the freight stays 10 + 20 = 30.
    for (ColumnKey key : {ColumnKey::none, ColumnKey::primary}) {
        trade.universe.Tables().Modify(trade.universe.FindTable("orders")->Id(),
                                       [&](TableValues& orders) { orders.columns[0].key = key; });
        EXPECT_EQ(trade.Rows(query), Lines({"? 10", "a 30", "b 30"}));
    }
    // The loop ends with the primary key set, so the SQL has to find the orders by that column
    // alone.
    EXPECT_NE(querySql(trade.universe, {query}).find("AND orders.id=related_rows.key_2"), std::string::npos);
}

// Which wants columns that are joined to have one type, empty ones too.
TEST(Measures, StandSideBySideInPostgres) {
    // Liv has a refund but neither order nor visit, so her freight and her last visit are missing,
    // in columns of type numeric and timestamp. The second table "refund" lies in another schema
    // and serves the last case.
    PostgresServer server(
        "CREATE TABLE client (id INT, name TEXT)\nINSERT INTO client VALUES (1, 'Ana'), (2, 'Liv')\n"
        "CREATE TABLE orders (client_id INT, freight NUMERIC(9, 2))\nINSERT INTO orders VALUES (1, 10), (1, "
        "20)\n"
        "CREATE TABLE refund (client_id INT, reason TEXT)\nINSERT INTO refund VALUES (1, 'wet'), (2, "
        "'late')\n"
        "CREATE TABLE visit (client_id INT, day TIMESTAMP, start TIME)\nINSERT INTO visit VALUES (1, "
        "'2024-01-05 10:30', '10:30')\n"
        "CREATE SCHEMA archive\nCREATE TABLE archive.refund (client_id INT, amount MONEY)\n"
        "INSERT INTO archive.refund VALUES (1, 4), (1, 5), (2, 6)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "There is no PostgreSQL server with its ODBC driver.";
    SmallUniverse universe;
    universe.universe.Tables().Add({.name = "client"});
    universe.Object("Client", "client.name");
    for (const char* table : {"orders", "refund", "visit"}) {
        universe.universe.Tables().Add({.name = table});
        universe.Join(std::string(table) + ".client_id=client.id");
    }
    universe.Object("Freight", "sum(orders.freight)");
    universe.universe.AddObject({.name = "Last reason", .select = "max(refund.reason)"}, universe.classId);
    universe.universe.AddObject({.name = "Last visit", .select = "max(visit.day)", .type = ColumnType::date},
                                universe.classId);
    Query query = universe.Ask({"Client", "Freight", "Last reason", "Last visit"});
    EXPECT_EQ(universe.RowsOf(server.ConnectionText(), query),
              Lines({"Ana 30 wet 2024-01-05 10:30:00", "Liv ? late ?"}));

    Connection database(server.ConnectionText(), "");
    // PostgreSQL puts missing values first when sorting downwards, so Liv would come before Ana if
    // the query didn't deal with it.
    query.sorts = {{universe.Find("Freight"), false}};
    QuerySurroundings surroundings;
    // The SQL depends on the product that is asked. This is a pointer into the connection, which
    // has to live as long as the surroundings are used.
    surroundings.asked = &database.Product();
    const ResultSet sorted = database.Read(querySql(universe.universe, {query}, surroundings));
    EXPECT_EQ(toText(sorted.columns[0].At(0)), "Ana") << "the largest, not the missing one of Liv";

    // The condition names a day, and the latest visit at 10:30 on that day has to fit.
    query.conditions.Add(universe.Where("Last visit", ConditionOperator::equalTo, {"2024-01-05"}));
    EXPECT_EQ(universe.RowsOf(server.ConnectionText(), query), Lines({"Ana 30 wet 2024-01-05 10:30:00"}));

    universe.universe.AddObject(
        {.name = "First hour", .select = "min(visit.start)", .type = ColumnType::time}, universe.classId);
    EXPECT_EQ(universe.RowsOf(server.ConnectionText(), universe.Ask({"Client", "Freight", "First hour"})),
              Lines({"Ana 30 10:30:00"}));
    // It refuses to divide by 0, which a count is where there are no rows.
    universe.Object("Refund rate", "count(refund.reason)*1.0/ /* each */ count(orders.freight)");
    // Ana has one refund and two orders, 1 * 1.0 / 2 = 0.5. Liv has no orders, so her rate is
    // missing instead of an error. The divisor has to be recognised behind the comment.
    EXPECT_EQ(universe.RowsOf(server.ConnectionText(), universe.Ask({"Client", "Refund rate"})),
              Lines({"Ana 0.5", "Liv ?"}));
    // A constant is grouped by nothing, also beside rows that are looked up first.
    universe.Object("Mark", "'x'");
    universe.Object("Reason", "refund.reason");
    // Liv's reason "late" has no freight beside it and one result is a plain column of refunds, so
    // her row isn't expected.
    EXPECT_EQ(universe.RowsOf(server.ConnectionText(), universe.Ask({"Mark", "Reason", "Freight"})),
              Lines({"x wet 30"}));
    universe.universe.Tables().Add({.name = "archive.refund"});
    universe.Join("archive.refund.client_id=client.id");
    universe.Object("Archived", "CAST(sum(archive.refund.amount) AS NUMERIC(9, 2))");
    // Both tables are called "refund" without their schema, and the query needs the two at once.
    // The refusal comes back as the first line, and only its end is compared.
    const std::string refusal =
        universe.RowsOf(server.ConnectionText(), universe.Ask({"Reason", "Archived"})).front();
    EXPECT_TRUE(refusal.ends_with("an alias of one tells them apart.")) << refusal;
}

// A sale belongs to the city of its client and to that of its store.
TEST(Joins, LeadOneWay) {
    SmallUniverse universe;
    // The one sale has a client from Oslo and a store in Rome, so its 5 could stand beside either
    // city.
    universe.AddTable("city(id,name)", "(1,'Oslo'),(2,'Rome')");
    universe.AddTable("client(id,city)", "(1,1)");
    universe.AddTable("store(id,city)", "(1,2)");
    universe.AddTable("sale(client,store,amount)", "(1,1,5)");
    universe.Join("client.city=city.id");
    universe.Join("store.city=city.id");
    universe.Join("sale.client=client.id");
    universe.Join("sale.store=store.id");
    universe.Object("City", "city.name");
    universe.Object("Client", "client.id");
    universe.Object("Store", "store.id");
    universe.Object("Amount", "sum(sale.amount)");
    // Both ways take the same number of joins but give different cities. Choosing one silently
    // would give a plausible but arbitrary total, so the message has to name a join of each.
    EXPECT_EQ(universe.Rows(universe.Ask({"City", "Amount"})),
              Lines({"Two ways lead between the tables of this query, and they find other rows: one by "
                     "client.city=city.id, the other by store.city=city.id. In the universe, an alias or a "
                     "context tells which is meant."}));
    // Here the client's own city is meant. The other way would lead down to sales and up through
    // stores.
    EXPECT_EQ(universe.Rows(universe.Ask({"City", "Client"})), Lines({"Oslo 1"}));

    // A line has one client, by its order, but several by those who bought its product before.
    SmallUniverse shop;
    // Ana and Bo both gave a pot back, so the way over refunds would credit the 4 pots to both.
    // From the line over its order there is one client, Ana, and that way has to win.
    shop.AddTable("client(id,name)", "(1,'Ana'),(2,'Bo')");
    shop.AddTable("product(id,name)", "(1,'pot')");
    shop.AddTable("refund(client,product)", "(1,1),(2,1)");
    shop.AddTable("orders(id,client)", "(1,1)");
    shop.AddTable("line(order_id,product,quantity)", "(1,1,4)");
    for (const char* join : {"refund.client=client.id", "refund.product=product.id",
                             "line.product=product.id", "line.order_id=orders.id", "orders.client=client.id"})
        shop.Join(join);
    shop.Object("Client", "client.name");
    shop.Object("Product", "product.name");
    shop.Object("Quantity", "sum(line.quantity)");
    EXPECT_EQ(shop.Rows(shop.Ask({"Client", "Product", "Quantity"})), Lines({"Ana pot 4"}));

    // Keys that repeat others make loops as well, but only one way that joins by all of them.
    SmallUniverse keys;
    keys.AddTable("orders(id,day)", "(1,'May')");
    keys.AddTable("line(order_id,no)", "(1,1),(1,2)");
    keys.AddTable("delivery(order_id,line_no,delivered)", "(1,1,2),(1,2,1)");
    keys.Join("line.order_id=orders.id");
    keys.Join("delivery.order_id=orders.id");
    // One join with two equations. By the order alone, each delivery would meet both lines; the
    // direct join to orders adds nothing, since the line belongs to the same order.
    keys.Join("delivery.order_id=line.order_id and delivery.line_no=line.no");
    keys.Object("Day", "orders.day");
    keys.Object("Line", "line.no");
    keys.Object("Delivered", "sum(delivery.delivered)");
    EXPECT_EQ(keys.Rows(keys.Ask({"Day", "Line", "Delivered"})), Lines({"May 1 2", "May 2 1"}));
}

TEST(Joins, HoldTogetherUnlessTheyAreRoles) {
    SmallUniverse universe;
    universe.AddTable("line(order_id,no)", "(1,1),(1,2),(2,1)");
    universe.AddTable("delivery(order_id,line_no,delivered)", "(1,1,2),(1,2,1),(2,1,3)");
    universe.AddTable("orders(id,day,shipped)", "(1,'a','b'),(2,'b','b')");
    universe.AddTable("calendar(day,month)", "('a','May'),('b','June')");
    universe.Join("delivery.order_id=line.order_id");
    universe.Join("delivery.line_no=line.no");
    // These two lead to the same column of the calendar, for the day of the order and for that of
    // shipping. Asking for both at once would keep only orders shipped on their own day. Order 1
    // belongs to May by one and to June by the other, so the query is refused.
    universe.Join("orders.day=calendar.day");
    universe.Join("orders.shipped=calendar.day");
    universe.Object("Order", "line.order_id");
    universe.Object("Line", "line.no");
    universe.Object("Delivered", "sum(delivery.delivered)");
    universe.Object("Month", "calendar.month");
    universe.Object("Orders", "count(orders.id)");
    EXPECT_EQ(universe.Rows(universe.Ask({"Order", "Line", "Delivered"})),
              Lines({"1 1 2", "1 2 1", "2 1 3"}));
    EXPECT_EQ(universe.Rows(universe.Ask({"Month", "Orders"})),
              Lines({"Two ways lead between the tables of this query, and they find other rows: one by "
                     "orders.day=calendar.day, the other by orders.shipped=calendar.day. In the universe, an "
                     "alias or "
                     "a context tells which is meant."}));
}

}  // namespace
}  // namespace reporting
