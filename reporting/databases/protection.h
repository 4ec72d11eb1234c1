#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "reporting/databases/database_product.h"
#include "reporting/databases/odbc_handle.h"

namespace reporting {

class Session;

// Keeps a session from changing its database, and from reaching files and other servers, as its SQL may come
// from strangers. Where the database can refuse to write, it does so itself.
class Protection {
public:
    // Called once the session is open. Throws a DatabaseError when the database can't be protected.
    void Begin(Session& session, bool isHeldBySqlite);
    // Throws a DatabaseError when the SQL text could do more than read data.
    void RequireHarmless(std::string sql) const;

private:
    friend class ReadOnlyTransaction;
    enum class Means : std::uint8_t { sqlite, readOnlyTransactions, rollback };

    Means means = Means::sqlite;
    const DatabaseProduct* product = nullptr;
    std::vector<std::string> refusedWords;  // in lower case
};

// While this exists, queries change nothing, neither in the database nor in the session. Servers may share
// sessions between programs, so each query has a transaction of its own.
class ReadOnlyTransaction {
public:
    explicit ReadOnlyTransaction(Session& askedSession);
    ~ReadOnlyTransaction();
    ReadOnlyTransaction(const ReadOnlyTransaction&) = delete;
    ReadOnlyTransaction& operator=(const ReadOnlyTransaction&) = delete;

private:
    Session& session;
    std::unique_ptr<OdbcHandle> statement;  // starts and ends the transaction; null: the driver does
};

}  // namespace reporting
