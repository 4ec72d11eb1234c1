#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "reporting/databases/connection_text.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/odbc_handle.h"
#include "reporting/databases/query_limits.h"
#include "reporting/databases/result_set.h"

namespace reporting {

class Session;

// A read-only connection to a database through ODBC. It opens at the first request. Errors are thrown as
// DatabaseError. Only one thread at a time may use it, but any thread may call Cancel. For a connection from
// a universe, requireKnownServer has to be called first.
class Connection {
public:
    // Relative paths in the connection string start at the folder.
    Connection(const std::string& connectionText, const std::string& folder);
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    void UseName(const std::string& knownName);  // for error messages
    void UseAccount(const std::string& userName,
                    const std::string& userPassword);  // replaces that of the connection string
    static constexpr int longestLogin = 20;            // seconds
    void Open(int seconds = longestLogin);             // then the login fails
    void Close();
    bool IsOpen() const { return session != nullptr; }

    // Runs a query. `columns` are empty columns with the names and types to use; for further ones, the
    // driver's description counts. All values are read as texts, as drivers' types aren't reliable.
    ResultSet Read(const std::string& sql, const QueryLimits& limits = {},
                   std::vector<ResultColumn> columns = {});
    // Lets the database parse a single query without running it. Returns the columns of its result.
    std::vector<ResultColumn> Prepare(const std::string& sql);
    // Calls one of ODBC's catalogue functions, such as SQLTables, and returns its rows. `ask` may outlive the
    // call, so it needs its own copies.
    ResultSet ReadCatalogue(const std::function<SQLRETURN(SQLHSTMT)>& ask);
    const DatabaseProduct& Product();
    std::string Information(SQLUSMALLINT kind);  // a text from SQLGetInfo, such as SQL_DBMS_VER
    std::uint32_t Number(SQLUSMALLINT kind);     // a number or bit mask from SQLGetInfo

    // Cancels the current request within a second, also while the connection opens. This and all later
    // requests throw a ConnectionLost.
    void Cancel();
    bool IsCancelled() const { return isCancelled; }  // for long work between requests

private:
    ConnectionText Complete(const std::string& driver) const;
    void Use(std::shared_ptr<Session> next);
    template <class Result>
    Result Ask(std::function<Result(Session&)> question);

    ConnectionText text;
    std::string name, user, password;
    std::shared_ptr<Session> session;  // null while the connection is closed
    std::mutex lock;
    std::shared_ptr<Session> cancellable;  // may still be opening
    std::atomic<bool> isCancelled = false;
};

}  // namespace reporting
