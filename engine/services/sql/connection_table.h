#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/orx.h"
#include "core/threads/lock.h"
#include "core/threads/long_wait.h"
#include "services/sql/connection.h"

// The connections that the macros of an instance have open, each under a number that no other ever had in
// this process.
class SqlConnectionTable {
public:
    static constexpr std::size_t capacity = 50;

    explicit SqlConnectionTable(orxInstance& owner) : instance(owner) {}

    // Binds ODBC's library through the instance's hooks. False, now and later: it is missing.
    bool LoadOdbc();

    // The number of the new connection, or what ODBC returned: never more than SQL_NO_DATA.
    int32_t Open(const std::string& text, std::string& completedText);
    int32_t Refuse(const std::string& state, const std::string& reason);  // to open one; SQLError tells why
    // Null: no open connection has the number. Work with one through a SqlUse.
    std::shared_ptr<SqlConnection> Find(int32_t number);
    std::shared_ptr<SqlConnection> Choose(int32_t number);  // and makes it the current one
    int32_t Close(int32_t number);
    void CloseButKeepErrors(int32_t number);  // for SQLError
    void CloseAll();

    // Goes on where the last call of any instance stopped.
    SQLRETURN NextDataSource(std::string& name) const;

    std::shared_ptr<SqlConnection> Current();  // that SQLError reports on; null: it is closed or never was

private:
    int32_t RefuseAnother();

    ReentrantLock lock;  // never held while a database is waited for
    orxInstance& instance;
    bool hasSoughtOdbc = false;
    std::optional<platform::Odbc> odbc;
    std::map<int32_t, std::shared_ptr<SqlConnection>> connections;
    std::shared_ptr<SqlConnection> former;  // has at most errors to tell of
    int32_t current = 0;                    // 0: the former one, if any
};

// A connection that a function works with. Others that want it wait.
class SqlUse {
public:
    explicit SqlUse(std::shared_ptr<SqlConnection> found, bool forgetsErrors = true);

    // False: it isn't open, and has no errors to tell of, or belongs to a macro that waits for it meanwhile.
    explicit operator bool() const {
        return connection && (connection->handle || !connection->errors.empty());
    }
    SqlConnection& operator*() const { return *connection; }
    SqlConnection* operator->() const { return connection.get(); }

private:
    std::shared_ptr<SqlConnection> connection;
    std::optional<LongLock> lock;
};
