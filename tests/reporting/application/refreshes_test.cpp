/*
 * Checks refreshDocument and refreshDataProvider, which run the SQL of data providers on the
 * database of the Shop and keep the rows in the provider. The SQL comes from queries on a universe
 * or from the user, and sqlText tells it without running it. Failures return false and explain
 * themselves in the log, which the tests catch with onLine. The application reads universes from
 * their files, so a changed universe has to be saved before a provider uses it.
 */
#include "reporting/application/refreshes.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "reporting/shop.h"

namespace reporting {
namespace {

TEST(Refreshes, UseWhatTheApplicationHas) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::shared_ptr<Document> document = application.documents.Open("sales.document");
    std::shared_ptr<DataProvider> customers = document->DataProviders().at(1);
    // This is a copy. The condition counts once SetQueries has given the changed query back.
    Query query = customers->Definition().queries.front();
    query.conditions.Add(
        {shop.Object("City"), false, ConditionOperator::inList, {{OperandType::prompt, {"Cities"}}}});
    customers->SetQueries({query});

    std::string events, lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    application.onEvent = [&](ApplicationEvent event) {
        events += std::to_string(static_cast<int>(event)) + ' ' +
                  std::to_string(customers->Rows().RowCount()) + ';';
        // A refresh from within this event must not start another round, or the two would call
        // each other forever.
        if (event == ApplicationEvent::afterRefresh) refreshDocument(application, document);
    };
    EXPECT_FALSE(refreshDocument(application, document));
    EXPECT_EQ(lastInLog,
              "Data provider \"Customers\": The condition on \"City\" asks for the variable \"Cities\", "
              "which has no "
              "value.");
    application.variables.Add({.name = "Cities", .text = "Lyon;Porto"});
    EXPECT_TRUE(refreshDocument(application, document));
    // Each entry is the number of an event and the rows at that time. The failed refresh gives "2
    // 0;3 0;", so its end is announced too, and the second gives "2 0;3 2;" with its two cities.
    // Four entries for two calls show that the nested calls raised no events.
    EXPECT_EQ(events, "2 0;3 0;2 0;3 2;");
    // The semicolon in the variable's text separates the values of the list.
    EXPECT_NE(sqlText(application, *customers).find("IN ('Lyon', 'Porto')"), std::string::npos);
}

TEST(Refreshes, TellOfAContextThatTheUniverseLacks) {
    Shop shop;
    shop.Universe().Contexts().Add({.name = "Sales"});
    shop.file->Save(shop.folder.Path("Shop.universe"));
    Application application("test");
    std::string lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    std::shared_ptr<Document> document = application.documents.Open(shop.folder.Path("sales.document"));
    // The variable named Context chooses the context. An unknown name doesn't stop the refresh; it
    // just leaves a line in the log.
    std::shared_ptr<Variable> context = application.variables.Add({.name = "Context", .text = "Sails"});
    EXPECT_TRUE(refreshDocument(application, document));
    EXPECT_EQ(lastInLog, "The universe \"Shop\" has no context \"Sails\". It has Sales.");
    lastInLog.clear();
    // The application holds this same variable, so the change needs no second Add. Letter case
    // doesn't matter in names of contexts.
    context->text = "sales";
    EXPECT_TRUE(refreshDocument(application, document));
    EXPECT_EQ(lastInLog, "");
}

TEST(Refreshes, TellTheSqlThatTheyRun) {
    Shop shop;
    // The column holds texts. Compared as texts, '9', '100' and '25.5' are all greater than '10',
    // which makes three rows; compared as numbers, 9 drops out and two remain.
    ASSERT_EQ(std::system("sqlite3 shop.db \"CREATE TABLE bill(amount TEXT);"
                          "INSERT INTO bill VALUES('9'), ('10'), ('100'), ('25.5')\""),
              0);
    Universe& universe = shop.Universe();
    universe.Tables().Add({.name = "bill", .columns = {{.name = "amount"}}});
    ElementId amount = universe
                           .AddObject({.name = "Amount", .select = "bill.amount", .type = ColumnType::number},
                                      universe.AddClass({.name = "Bills"}).Id())
                           .Id();
    shop.file->Save(shop.folder.Path("Shop.universe"));
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::shared_ptr<DataProvider> bills = application.documents.Create()->AddDataProvider("Bills", "Shop");
    Query query;
    query.results = {amount};
    query.conditions.Add({amount, false, ConditionOperator::greaterThan, {{OperandType::constant, {"10"}}}});
    bills->SetQueries({query});
    // The first round runs the SQL made from the query, the second runs what sqlText told, now as
    // the user's own SQL. Equal results show that the told SQL includes the conversion to numbers.
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(refreshDataProvider(application, bills));
        ASSERT_EQ(bills->Rows().RowCount(), 2u) << "amounts kept as texts are compared as numbers";
        EXPECT_EQ(bills->Rows().columns[0].At(0), Value(std::int64_t{100}));
        bills->SetSql(sqlText(application, *bills));
    }
}

TEST(Refreshes, TellTheirSqlWhileTheServerIsAway) {
    Shop shop;
    shop.Universe().ModifyDefinition([](UniverseDefinition& definition) {
        // No server can be reached there. The SQL must still be told, with the universe and the
        // kind of database alone, while running it fails.
        definition.connectionText = "DRIVER=PostgreSQL Unicode;DATABASE=shop;SERVERNAME=/nowhere";
    });
    const ElementId city = shop.Object("City");
    shop.file->Save(shop.folder.Path("Shop.universe"));
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::shared_ptr<DataProvider> cities = application.documents.Create()->AddDataProvider("Cities", "Shop");
    Query query;
    query.results = {city};
    query.conditions.Add({city, false, ConditionOperator::equalTo, {{OperandType::constant, {"Porto"}}}});
    cities->SetQueries({query});
    EXPECT_NE(sqlText(application, *cities).find("= 'Porto'"), std::string::npos);
    EXPECT_FALSE(refreshDataProvider(application, cities));
}

TEST(Refreshes, EndWhenTheirTimeIsOverAlsoWhereTheDatabaseIsLocked) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::string lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    auto document = application.documents.Open(shop.folder.Path("sales.document"));
    // The 1 is the time limit in seconds that the message below names.
    document->DataProviders().front()->SetLimits(0, 1);
    FILE* other = popen("sqlite3 shop.db", "w");
    // The other program works through its lines in order, so the file "locked" appears once it
    // holds the lock. Without the flush, the lines could stay in the buffer here and the loop
    // below would never end.
    std::fputs("BEGIN EXCLUSIVE;\n.shell touch locked\n", other);
    std::fflush(other);
    while (!std::filesystem::exists("locked")) std::this_thread::yield();
    auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(refreshDataProvider(application, document->DataProviders().front()));
    // Far more than the limit, to allow for slow machines, but enough to notice a wait that
    // ignores it.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_EQ(lastInLog.find("Data provider \"Revenue by country\": The database let nobody in within 1 s"),
              0u)
        << lastInLog;
    // Closing the pipe ends the input of sqlite3, which gives up the lock as it exits. pclose
    // waits for that, so the next refresh finds the database free.
    pclose(other);
    EXPECT_TRUE(refreshDataProvider(application, document->DataProviders().front()));
}

TEST(Refreshes, TakeAllQueriesOfUsers) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::shared_ptr<DataProvider> provider =
        application.documents.Open("sales.document")->DataProviders().at(1);
    // Semicolons at the end or within comments don't make a second statement, but the one before
    // DELETE does, and then nothing runs.
    struct {
        const char* sql;
        std::size_t rows;  // 0: refused
    } cases[] = {{"VALUES ('a', 'b', '2023-01-09'), ('c', 'd', '2023-01-09'); -- both; of them", 2},
                 {"values ('a', 'b', '2023-01-09'), ('c', 'd', '2023-01-09') -- both; of them", 2},
                 {"SELECT 'a', 'b', '2023-01-09' /* one; */", 1},
                 {"SELECT 'a', 'b', '2023-01-09'; DELETE FROM orders", 0}};
    for (auto [sql, rows] : cases) {
        provider->SetSql(sql);
        EXPECT_EQ(refreshDataProvider(application, provider), rows > 0) << sql;
        // After a refusal the rows aren't looked at, since they needn't belong to this SQL.
        EXPECT_EQ(rows ? provider->Rows().RowCount() : 0, rows) << sql;
        // The user's text stays as it was typed, also when it was refused.
        EXPECT_EQ(provider->Definition().sql, sql);
    }
}

}  // namespace
}  // namespace reporting
