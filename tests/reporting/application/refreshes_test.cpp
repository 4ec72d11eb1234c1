#include "reporting/application/refreshes.h"

#include <gtest/gtest.h>

#include "reporting/shop.h"

namespace mavik {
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

}  // namespace
}  // namespace mavik
