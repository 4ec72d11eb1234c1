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

// A connection to a database over ODBC. It only reads, whatever it is asked. It opens when it is first
// needed, and whatever fails throws a DatabaseError. One thread at a time uses it; only Cancel may be called
// from another one. Whoever takes the text from a universe asks reporting/connections/known_servers.h before.
class Connection {
public:
    // Relative names of files in the text count from the folder.
    Connection(const std::string& connectionText, const std::string& folder);
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    void UseName(const std::string& knownName);  // in messages
    void UseAccount(const std::string& userName,
                    const std::string& userPassword);  // in place of what the text says
    static constexpr int longestLogin = 20;            // seconds
    void Open(int seconds = longestLogin);             // gives up after them
    void Close();
    bool IsOpen() const { return session != nullptr; }

    // The rows of a query. Its columns take names and types from those given, which are empty, and what these
    // leave out from what the driver says. Drivers can't be trusted with types: all values are read as text.
    ResultSet Read(const std::string& sql, const QueryLimits& limits = {},
                   std::vector<ResultColumn> columns = {});
    // Lets the database read a single query without running it.
    void Prepare(const std::string& sql);
    // The rows that one of ODBC's catalogue functions gives. What `ask` needs must be its own copy.
    ResultSet ReadCatalogue(const std::function<SQLRETURN(SQLHSTMT)>& ask);
    const DatabaseProduct& Product();
    std::string Information(SQLUSMALLINT kind);  // a text that SQLGetInfo gives, such as SQL_DBMS_VER
    std::uint32_t Number(SQLUSMALLINT kind);     // a number or mask that it gives

    // Makes what runs at present fail within a second, opening too, and all that is asked later.
    void Cancel();
    bool IsCancelled() const { return isCancelled; }  // for long work between two questions

private:
    ConnectionText Complete(const std::string& driver) const;
    void Use(std::shared_ptr<Session> next);
    template <class Result>
    Result Ask(std::function<Result(Session&)> question);

    ConnectionText text;
    std::string name, user, password;
    std::shared_ptr<Session> session;  // while it is open
    std::mutex lock;
    std::shared_ptr<Session> cancellable;  // which may just be opening
    std::atomic<bool> isCancelled = false;
};

}  // namespace reporting
