/*
 * Runs a query through the ODBC functions bound at run time, and checks that binding reports a
 * function that is missing. The query needs the SQLite driver, the binding test only a stub.
 */
#include "platform/odbc.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(Odbc, AnswersAQueryInUtf8) {
    const platform::Odbc* odbc = platform::odbc();
    ASSERT_TRUE(odbc);
    SQLHENV environment = nullptr;
    SQLHDBC connection = nullptr;
    SQLHSTMT statement = nullptr;
    ASSERT_EQ(odbc->AllocHandle(SQL_HANDLE_ENV, nullptr, &environment), SQL_SUCCESS);
    // ODBC wants the version set before a connection is allocated from the environment.
    odbc->SetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, reinterpret_cast<void*>(SQL_OV_ODBC3), 0);
    ASSERT_EQ(odbc->AllocHandle(SQL_HANDLE_DBC, environment, &connection), SQL_SUCCESS);
    SQLRETURN connected =
        odbc->DriverConnect(connection, nullptr, platform::odbcText("Driver=SQLite3;Database=:memory:"),
                            SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT);
    ASSERT_TRUE(platform::odbcSucceeded(connected)) << "is the package libsqliteodbc installed?";

    odbc->AllocHandle(SQL_HANDLE_STMT, connection, &statement);
    EXPECT_EQ(odbc->ExecDirect(statement, platform::odbcText("SELECT 'Köln'"), SQL_NTS), SQL_SUCCESS);
    char city[20] = "";
    SQLLEN length = 0;
    // Binding only notes where the column goes; each Fetch then fills the buffer.
    odbc->BindCol(statement, 1, SQL_C_CHAR, city, sizeof city, &length);
    EXPECT_EQ(odbc->Fetch(statement), SQL_SUCCESS);
    EXPECT_STREQ(city, "Köln");
    EXPECT_EQ(odbc->Fetch(statement), SQL_NO_DATA);

    // Handles are freed in the reverse order of their making, and the connection is closed before
    // its handle goes.
    odbc->FreeHandle(SQL_HANDLE_STMT, statement);
    odbc->Disconnect(connection);
    odbc->FreeHandle(SQL_HANDLE_DBC, connection);
    odbc->FreeHandle(SQL_HANDLE_ENV, environment);
}

TEST(Odbc, IsIncompleteWithoutOneOfItsFunctions) {
    platform::Odbc functions;
    platform::Function any = [] {};
    EXPECT_TRUE(platform::bindOdbc(functions, [=](const char*) { return any; }));
    // A single missing name must make the whole binding fail, or a later call would go through a
    // null pointer.
    EXPECT_FALSE(platform::bindOdbc(
        functions, [=](const char* name) { return std::string(name) == "SQLFetch" ? nullptr : any; }));
}

}  // namespace
