#include "reporting/application/refreshes.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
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
    Query query = customers->Definition().queries.front();
    query.conditions.Add(
        {shop.Object("City"), false, ConditionOperator::inList, {{OperandType::prompt, {"Cities"}}}});
    customers->SetQueries({query});

    std::string events, lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    application.onEvent = [&](ApplicationEvent event) {
        events += std::to_string(static_cast<int>(event)) + ' ' +
                  std::to_string(customers->Rows().RowCount()) + ';';
        if (event == ApplicationEvent::afterRefresh) refreshDocument(application, document);
    };
    EXPECT_FALSE(refreshDocument(application, document));
    EXPECT_EQ(lastInLog,
              "Data provider \"Customers\": The condition on \"City\" asks for the variable \"Cities\", "
              "which has no "
              "value.");
    application.variables.Add({.name = "Cities", .values = {"Lyon", "Porto"}});
    EXPECT_TRUE(refreshDocument(application, document));
    EXPECT_EQ(events, "2 0;3 0;2 0;3 2;");
    EXPECT_NE(sqlText(application, *customers).find("IN ('Lyon', 'Porto')"), std::string::npos);
}

TEST(Refreshes, EndWhenTheirTimeIsOverAlsoWhereTheDatabaseIsLocked) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::string lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    auto document = application.documents.Open(shop.folder.Path("sales.document"));
    document->DataProviders().front()->SetLimits(0, 1);
    FILE* other = popen("sqlite3 shop.db", "w");
    std::fputs("BEGIN EXCLUSIVE;\n.shell touch locked\n", other);
    std::fflush(other);
    while (!std::filesystem::exists("locked")) std::this_thread::yield();
    auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(refreshDataProvider(application, document->DataProviders().front()));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_EQ(lastInLog, "Data provider \"Revenue by country\": The database didn't answer within 1 s.");
    pclose(other);
    EXPECT_TRUE(refreshDataProvider(application, document->DataProviders().front()));
}

TEST(Refreshes, TakeAllQueriesOfUsers) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    std::shared_ptr<DataProvider> provider =
        application.documents.Open("sales.document")->DataProviders().at(1);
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
        EXPECT_EQ(rows ? provider->Rows().RowCount() : 0, rows) << sql;
        EXPECT_EQ(provider->Definition().sql, sql);
    }
}

}  // namespace
}  // namespace reporting
