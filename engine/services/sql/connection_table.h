#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/orx.h"
#include "core/threads/lock.h"
#include "services/sql/connection.h"

// The connections that the macros of an instance have open, each under a number that no other ever had in
// this process.
class orxSqlConnectionTable {
public:
    static constexpr std::size_t capacity = 50;

    explicit orxSqlConnectionTable(orxInstance& owner) : instance(owner) {}

    // Binds ODBC's library through the instance's hooks. False, now and later: it is missing.
    bool LoadOdbc();

    // The number of the new connection, or what ODBC returned: never more than SQL_NO_DATA.
    int32_t Open(const std::string& text, std::string& completedText);
    // Null: no open connection has the number. The errors of its last call are forgotten.
    orxSqlConnection* Find(int32_t number);
    orxSqlConnection* Choose(int32_t number);  // and makes it the current one
    int32_t Close(int32_t number);

    // Goes on where the last call of any instance stopped.
    SQLRETURN NextDataSource(std::string& name) const;

    orxSqlConnection* Current();  // that SQLError reports on; null: it is closed, or there was none

    orxLock lock;

private:
    orxInstance& instance;
    bool hasSoughtOdbc = false;
    std::optional<platform::Odbc> odbc;
    std::map<int32_t, std::unique_ptr<orxSqlConnection>> connections;
    std::unique_ptr<orxSqlConnection> refused;  // could not be opened
    int32_t current = 0;                        // 0: the refused one, if any
};
