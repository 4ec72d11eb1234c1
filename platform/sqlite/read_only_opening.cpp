#include "platform/sqlite/read_only_opening.h"

#include <sqlite3.h>

#include <algorithm>

#include "platform/sqlite/exact_totals.h"

namespace platform {

namespace {

// They reach files and the program's memory. The authorizer below doesn't hear of those in computed columns,
// so they are taken out of the database.
constexpr struct {
    const char* name;
    int parameters;
} dangerousFunctions[] = {
    {"blob_export", 2}, {"blob_import", 1}, {"fts3_tokenizer", 1}, {"fts3_tokenizer", 2}};

// Whether it reads a setting, or describes a table or an index. A checkpoint writes, even with query_only.
bool isReading(const char* pragma, const char* argument) {
    auto isLike = [&](const char* pattern) { return sqlite3_strlike(pattern, pragma, 0) == 0; };
    return argument ? isLike("%info") || isLike("%list") || isLike("%key_check") : !isLike("wal_checkpoint");
}

// What is being opened by this thread.
thread_local ReadOnlyOpening* present = nullptr;

bool isAllowed(int action, const char* first, const char* second) {
    switch (action) {
        case SQLITE_SELECT:
        case SQLITE_READ:
        case SQLITE_RECURSIVE:
        case SQLITE_TRANSACTION:
        case SQLITE_FUNCTION:
        // Virtual tables prepare such statements when they are read. With query_only, none can run.
        case SQLITE_INSERT:
        case SQLITE_UPDATE:
        case SQLITE_DELETE: return true;
        case SQLITE_PRAGMA: return isReading(first, second);
        default: return false;
    }
}

int authorize(void*, int action, const char* first, const char* second, const char*, const char*) {
    // While it opens the connection, the driver itself may do everything.
    return present || isAllowed(action, first, second) ? SQLITE_OK : SQLITE_DENY;
}

}  // namespace

// SQLite calls this for every database of the process once it is open.
int ReadOnlyOpening::Hold(sqlite3* database, const char** /*error*/, const void* /*functions*/) {
    if (!present) return SQLITE_OK;
    int result = sqlite3_exec(database, "PRAGMA query_only=1", nullptr, nullptr, nullptr);
    if (result != SQLITE_OK) return result;
    present->opened = database;
    return sqlite3_set_authorizer(database, authorize, nullptr);
}

ReadOnlyOpening::ReadOnlyOpening() {
    static const int registration = sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Hold));
    if (registration == SQLITE_OK) present = this;
}

bool ReadOnlyOpening::End() {
    present = nullptr;
    if (!opened || sqlite3_enable_load_extension(opened, 0) != SQLITE_OK) return false;
    useExactTotals(opened);
    return std::ranges::all_of(dangerousFunctions, [&](const auto& function) {
        return sqlite3_create_function(opened, function.name, function.parameters, SQLITE_ANY, nullptr,
                                       nullptr, nullptr, nullptr) == SQLITE_OK;
    });
}

ReadOnlyOpening::~ReadOnlyOpening() {
    present = nullptr;
}

}  // namespace platform
