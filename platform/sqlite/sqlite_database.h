#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace platform {

enum class SqliteFault { other, damaged, unreadable, diskFull };

class SqliteError : public std::runtime_error {
public:
    SqliteError(SqliteFault errorFault, const std::string& text) : runtime_error(text), fault(errorFault) {}
    SqliteFault Fault() const { return fault; }

private:
    SqliteFault fault;
};

// Marks a value as bytes that are no text.
struct SqliteBytes {
    std::string_view bytes;
};

// One SQL command with a "?" for each value. Run it as often as needed:
//
//     SqliteStatement insert = database.Prepare("INSERT INTO employee VALUES(?, ?)");
//     insert.Run(7, "Okafor");
//
//     SqliteStatement names = database.Prepare("SELECT name FROM employee WHERE id > ?");
//     for (names.Start(3); names.Next();) print(names.Text(0));
class SqliteStatement {
public:
    SqliteStatement(sqlite3_stmt* preparedStatement) : statement(preparedStatement) {}
    ~SqliteStatement();
    SqliteStatement(const SqliteStatement&) = delete;
    SqliteStatement& operator=(const SqliteStatement&) = delete;

    template <class... Values>
    void Start(const Values&... values) {
        Reset();
        int place = 0;
        (Bind(++place, values), ...);
    }
    bool Next();  // false: there is no other row
    template <class... Values>
    void Run(const Values&... values) {
        Start(values...);
        while (Next()) {
        }
    }

    // Of the present row, by columns from 0. Texts and bytes stay until the next one.
    std::int64_t Integer(int column) const;
    std::string_view Text(int column) const;
    std::string_view Bytes(int column) const;

private:
    void Reset();
    void Bind(int place, std::integral auto value) { BindInteger(place, static_cast<std::int64_t>(value)); }
    void BindInteger(int place, std::int64_t value);
    void Bind(int place, std::string_view text);
    void Bind(int place, SqliteBytes bytes);

    sqlite3_stmt* statement;
};

// A temporary database, which is deleted with this object, or with the process. Errors are thrown as a
// SqliteError.
class SqliteDatabase {
public:
    SqliteDatabase();
    ~SqliteDatabase();
    SqliteDatabase(const SqliteDatabase&) = delete;
    SqliteDatabase& operator=(const SqliteDatabase&) = delete;

    // Copies an untrusted file: it is checked, and expressions in its schema aren't evaluated.
    void CopyFrom(const std::string& path);
    void CopyTo(const std::string& path) const;  // an empty file that exists; left to the caller to flush

    void Execute(const std::string& sql) const;  // one or several commands
    SqliteStatement Prepare(std::string_view sql) const;
    std::int64_t Number(std::string_view sql) const;  // in the first row; 0: there is none
    bool HasTable(std::string_view name) const;

private:
    sqlite3* database = nullptr;
};

// Changes that are made together or, without Commit, not at all.
class SqliteTransaction {
public:
    explicit SqliteTransaction(SqliteDatabase& changedDatabase);
    ~SqliteTransaction();
    SqliteTransaction(const SqliteTransaction&) = delete;
    SqliteTransaction& operator=(const SqliteTransaction&) = delete;

    void Commit();

private:
    SqliteDatabase& database;
    bool isOpen = true;
};

}  // namespace platform
