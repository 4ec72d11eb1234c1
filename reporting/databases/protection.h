#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "reporting/databases/database_product.h"
#include "reporting/databases/odbc_handle.h"

namespace reporting {

class Session;

// Keeps a session from changing its database and from reaching beyond it, as what it runs may come from
// somebody else. The database itself refuses to write where it can do so.
class Protection {
public:
    // Once the session is open. Throws a DatabaseError when its database can't be kept as it is.
    void Begin(Session& session, bool isHeldBySqlite);
    // Throws a DatabaseError when the text does more than ask for data.
    void RequireHarmless(std::string sql) const;

private:
    friend class ReadOnlyTransaction;
    enum class Means : std::uint8_t { sqlite, readOnlyTransactions, rollback };

    Means means = Means::sqlite;
    const DatabaseProduct* product = nullptr;
    std::vector<std::string> refusedWords;  // in small letters
};

// What is asked while this exists changes nothing, neither in the database nor in the session. Servers may
// share sessions between programs, so nothing is set for longer.
class ReadOnlyTransaction {
public:
    explicit ReadOnlyTransaction(Session& askedSession);
    ~ReadOnlyTransaction();
    ReadOnlyTransaction(const ReadOnlyTransaction&) = delete;
    ReadOnlyTransaction& operator=(const ReadOnlyTransaction&) = delete;

private:
    Session& session;
    std::unique_ptr<OdbcHandle> statement;  // starts and ends the transaction, where SQL does so
};

}  // namespace reporting
