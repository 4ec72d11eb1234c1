/*
 * Wraps SQLite's C interface, turning its result codes into a SqliteError with a kind of fault and
 * SQLite's message. All work happens in a temporary database: CopyFrom fills it from a file that
 * it opens read-only, and CopyTo writes the result elsewhere. Each statement belongs to one
 * SqliteStatement, which must be gone before its SqliteDatabase, as sqlite3_close refuses while
 * statements are left.
 */
#include "platform/sqlite/sqlite_database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files.h"

namespace platform {

namespace {

// Extended codes keep the primary code in their low byte: SQLITE_IOERR_SHORT_READ is 522, and 522
// & 0xff is 10, SQLITE_IOERR. Only within that case does the whole code decide.
SqliteFault faultOf(int code) {
    switch (code & 0xff) {
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB: return SqliteFault::damaged;
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_AUTH: return SqliteFault::unreadable;
        case SQLITE_FULL: return SqliteFault::diskFull;
        case SQLITE_IOERR:
            if (code == SQLITE_IOERR_SHORT_READ) return SqliteFault::damaged;
            return code == SQLITE_IOERR_WRITE ? SqliteFault::diskFull : SqliteFault::other;
        default: return SqliteFault::other;
    }
}

// Code and message are those of the latest call on the connection, so nothing else may use it
// between the failure and this.
[[noreturn]] void fail(sqlite3* database) {
    throw SqliteError(faultOf(sqlite3_extended_errcode(database)), sqlite3_errmsg(database));
}

void check(int result, sqlite3* database) {
    if (result != SQLITE_OK) fail(database);
}

// A file from somebody else may hold triggers and views. They stay in it, but do nothing here.
void trustNothing(sqlite3* database) {
    sqlite3_db_config(database, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    // Expressions in the schema can then call only those functions that are marked as innocuous.
    sqlite3_db_config(database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
}

}  // namespace

// Whether the file is sparse: a small archive can hold one that is larger than the disk. SQLite leaves gaps
// of single pages at most.
static bool hasLargeGap(const std::string& path) {
    constexpr off_t largest = 1 << 20;
    const int file = openFile(path, FileAccess::read);
    if (file < 0) return false;
    const off_t end = lseek(file, 0, SEEK_END);
    off_t gap = 0, data = 0;
    // A file with 4096 bytes of data and then a hole up to 8 MiB gives gap = 4096 and data =
    // 8388608, so the difference exceeds 1 MiB and ends the loop. Without another hole, SEEK_HOLE
    // returns the end of the file, and the difference isn't positive.
    while (data < end && data - gap <= largest) {
        gap = lseek(file, data, SEEK_HOLE);
        if (gap < 0 || gap >= end) break;
        data = lseek(file, gap, SEEK_DATA);
        if (data < 0) data = end;  // none comes any more
    }
    close(file);
    return data - gap > largest;
}

SqliteStatement::~SqliteStatement() {
    sqlite3_finalize(statement);
}

// A statement must be reset before values can be bound to it. Resetting keeps the old values, so
// they are cleared too: a place that Start gets no value for is null, not what the last run had.
void SqliteStatement::Reset() {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
}

// Both the end and an error reset the statement, so that it doesn't hold its read of the database
// open. Calling this again after false therefore starts at the first row, with the same values.
bool SqliteStatement::Next() {
    int result = sqlite3_step(statement);
    if (result == SQLITE_ROW) return true;
    sqlite3* database = sqlite3_db_handle(statement);
    if (result != SQLITE_DONE) {
        // Made before the reset, while the connection still tells of the failed step.
        SqliteError error(faultOf(sqlite3_extended_errcode(database)), sqlite3_errmsg(database));
        sqlite3_reset(statement);
        throw error;
    }
    sqlite3_reset(statement);
    return false;
}

void SqliteStatement::BindInteger(int place, std::int64_t value) {
    check(sqlite3_bind_int64(statement, place, value), sqlite3_db_handle(statement));
}
void SqliteStatement::Bind(int place, std::string_view text) {
    const char* start = text.data() ? text.data() : "";  // null would store a missing value
    // SQLITE_TRANSIENT makes SQLite copy the text, so the caller's may be gone before the
    // statement runs.
    check(sqlite3_bind_text64(statement, place, start, text.size(), SQLITE_TRANSIENT, SQLITE_UTF8),
          sqlite3_db_handle(statement));
}
void SqliteStatement::Bind(int place, SqliteBytes value) {
    const char* start = value.bytes.data() ? value.bytes.data() : "";
    check(sqlite3_bind_blob64(statement, place, start, value.bytes.size(), SQLITE_TRANSIENT),
          sqlite3_db_handle(statement));
}

std::int64_t SqliteStatement::Integer(int column) const {
    return sqlite3_column_int64(statement, column);
}
// The text has to be fetched before its length: fetching may convert the value to UTF-8, and the
// length is then that of the converted form. A null value gives an empty text.
std::string_view SqliteStatement::Text(int column) const {
    const unsigned char* text = sqlite3_column_text(statement, column);
    return {reinterpret_cast<const char*>(text), std::size_t(sqlite3_column_bytes(statement, column))};
}
std::string_view SqliteStatement::Bytes(int column) const {
    const void* bytes = sqlite3_column_blob(statement, column);
    return {static_cast<const char*>(bytes), std::size_t(sqlite3_column_bytes(statement, column))};
}

SqliteDatabase::SqliteDatabase() {
    // A file without a name: SQLite keeps it in memory while it is small, and unlinks it from the start.
    constexpr int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI;
    if (sqlite3_open_v2("", &database, flags, nullptr) != SQLITE_OK) {
        // A failed opening usually leaves a connection too. It holds the message, which is copied
        // before closing frees it.
        SqliteError error(SqliteFault::other, sqlite3_errmsg(database));
        sqlite3_close(database);
        throw error;
    }
    trustNothing(database);
    // The journal still allows ROLLBACK. What a crash could damage is of no use afterwards, as the
    // database ends with the process.
    Execute("PRAGMA journal_mode=MEMORY; PRAGMA synchronous=OFF");
}

SqliteDatabase::~SqliteDatabase() {
    sqlite3_close(database);
}

// Replaces the whole content of this database. The gaps are looked for first, as the copy would
// write them out as real pages. The later checks run on the copy, when the source is closed.
void SqliteDatabase::CopyFrom(const std::string& path) {
    if (hasLargeGap(path)) throw SqliteError(SqliteFault::damaged, sqlite3_errstr(SQLITE_CORRUPT));
    sqlite3* source = nullptr;
    // Such files are replaced as a whole. So a journal beside the file isn't its own, and is ignored.
    int opened = sqlite3_open_v2(fileAddress(path, "immutable=1").c_str(), &source,
                                 SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
    sqlite3_backup* copy =
        opened == SQLITE_OK ? sqlite3_backup_init(database, "main", source, "main") : nullptr;
    if (copy) sqlite3_backup_step(copy, -1);
    // Stands if no copy could begin. A missing file gives SQLITE_CANTOPEN here, which becomes the
    // fault "unreadable".
    int result = opened == SQLITE_OK ? SQLITE_ERROR : opened;
    if (copy) result = sqlite3_backup_finish(copy);
    if (result != SQLITE_OK) {
        SqliteError error(faultOf(result), sqlite3_errstr(result));
        sqlite3_close(source);
        throw error;
    }
    sqlite3_close(source);
    // Expressions in a file from somebody else could compute for ever.
    Execute("PRAGMA ignore_check_constraints=ON");
    // Has to come before quick_check, which could evaluate such expressions. In table_xinfo,
    // hidden is 2 or 3 for computed columns, while 1 is a hidden column of a virtual table and
    // passes. In index_xinfo, cid -2 stands for an expression.
    if (Number("SELECT count(*) FROM sqlite_schema AS part WHERE "
               "EXISTS(SELECT 1 FROM pragma_table_xinfo(part.name) WHERE hidden > 1) OR "
               "EXISTS(SELECT 1 FROM pragma_index_list(part.name) WHERE partial) OR "
               "EXISTS(SELECT 1 FROM pragma_index_xinfo(part.name) WHERE cid = -2)"))
        throw SqliteError(SqliteFault::damaged, "It has computed columns or indexes");
    SqliteStatement check = Prepare("PRAGMA quick_check(1)");
    // Finds a file that was cut off: 3 pages of 4096 bytes need 12288, so one of 10000 bytes is
    // refused.
    std::uintmax_t size = std::uintmax_t(Number("PRAGMA page_count") * Number("PRAGMA page_size"));
    if (std::filesystem::file_size(path) < size || !check.Next() || check.Text(0) != "ok")
        throw SqliteError(SqliteFault::damaged, sqlite3_errstr(SQLITE_CORRUPT));
}

// VACUUM can't run inside a transaction, so commit first. The address is understood as a URI
// because the constructor opened the connection with SQLITE_OPEN_URI.
void SqliteDatabase::CopyTo(const std::string& path) const {
    // Written anew, so that nothing remains of what was deleted.
    Prepare("VACUUM INTO ?").Run(fileAddress(path, "mode=rw"));
}

// Stops at the first command that fails. Those before it stay done, unless a transaction encloses
// them all.
void SqliteDatabase::Execute(const std::string& sql) const {
    check(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), database);
}

SqliteStatement SqliteDatabase::Prepare(std::string_view sql) const {
    sqlite3_stmt* statement = nullptr;
    // Only the first command in the text is compiled; whatever follows it is ignored.
    check(sqlite3_prepare_v2(database, sql.data(), int(sql.size()), &statement, nullptr), database);
    // The pointer becomes a SqliteStatement directly in the caller's variable. That needs its
    // constructor to stay implicit, as it can't be copied.
    return statement;
}

std::int64_t SqliteDatabase::Number(std::string_view sql) const {
    SqliteStatement statement = Prepare(sql);
    // A null in the first row gives 0 as well, such as max(id) of an empty table.
    return statement.Next() ? statement.Integer(0) : 0;
}

bool SqliteDatabase::HasTable(std::string_view name) const {
    SqliteStatement tables = Prepare("SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = ?");
    tables.Start(name);
    return tables.Next();
}

// SQLite doesn't nest BEGIN, so a second transaction throws here. Its destructor then doesn't run
// and can't roll back the first one.
SqliteTransaction::SqliteTransaction(SqliteDatabase& changedDatabase) : database(changedDatabase) {
    database.Execute("BEGIN");
}

SqliteTransaction::~SqliteTransaction() {
    if (!isOpen) return;
    try {
        database.Execute("ROLLBACK");
    } catch (const SqliteError&) {  // after some errors SQLite has done it already
    }
}

void SqliteTransaction::Commit() {
    database.Execute("COMMIT");
    // Reached only if COMMIT succeeded; otherwise the destructor still rolls back.
    isOpen = false;
}

}  // namespace platform
