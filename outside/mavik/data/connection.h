#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "outside/mavik/data/connection_text.h"
#include "outside/mavik/data/database_error.h"
#include "outside/mavik/data/query_limits.h"
#include "outside/mavik/data/result_set.h"
#include "outside/mavik/data/statement.h"

namespace mavik {

// A connection to a database over ODBC. It opens when it is first needed, and whatever fails throws a
// DatabaseError. One thread at a time uses it; only Cancel may be called from another one.
class Connection {
public:
    // Relative names of files in the text count from the folder.
    Connection(const std::string& connectionText, const std::string& folder);
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    void UseAccount(const std::string& userName,
                    const std::string& userPassword);  // in place of what the text says
    void Open(int seconds = 0);  // gives up after so many seconds; 0: when the driver does
    void Close();
    bool IsOpen() const { return connection != nullptr; }

    // The rows of a query. Its columns take names and types from those given, which are empty, and what these
    // leave out from what the driver says.
    ResultSet Read(const std::string& sql, const QueryLimits& limits = {},
                   std::vector<ResultColumn> columns = {});
    // Lets the database read a single query without running it.
    void Prepare(const std::string& sql);
    // The rows that one of ODBC's catalogue functions gives.
    ResultSet ReadCatalogue(const std::function<SQLRETURN(SQLHSTMT)>& ask);
    std::string Information(SQLUSMALLINT kind);  // a text that SQLGetInfo gives, such as SQL_DBMS_NAME
    std::uint32_t Number(SQLUSMALLINT kind);     // a number or mask that it gives

    // Makes what runs at present fail.
    void Cancel() {
        isCancelled = true;
        running.Cancel();
    }
    bool IsCancelled() const { return isCancelled; }  // for long work between two questions

private:
    ConnectionText text;
    std::string user, password;
    std::unique_ptr<OdbcHandle> environment;
    std::unique_ptr<OdbcHandle> connection;  // while it is open
    RunningStatement running;
    std::atomic<bool> isCancelled = false;
};

// The names by which connections may call for a driver.
std::vector<std::string> installedDrivers();
// Databases that the machine's ODBC knows by name.
std::vector<std::string> dataSources();

}  // namespace mavik
