#include "platform/sqlite/read_only_opening.h"

#include <sqlite3.h>

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/sqlite/exact_totals.h"

namespace platform {

namespace {

using Names = std::string_view;  // each one between blanks

// They reach files and the program's memory. The authorizer below doesn't hear of those in computed columns,
// so they are taken out of the database.
constexpr struct {
    const char* name;
    int parameters;
} dangerousFunctions[] = {
    {"blob_export", 2}, {"blob_import", 1}, {"fts3_tokenizer", 1}, {"fts3_tokenizer", 2}};

// Their argument is the name of a table or index.
constexpr Names describingPragmas =
    " foreign_key_check foreign_key_list index_info index_list index_xinfo table_info table_list "
    "table_xinfo ";
// An argument would set them.
constexpr Names readablePragmas =
    " application_id auto_vacuum cache_size collation_list compile_options data_version database_list "
    "encoding foreign_keys freelist_count function_list journal_mode locking_mode module_list "
    "page_count page_size pragma_list query_only schema_version synchronous user_version ";

bool has(Names names, const char* name) {
    std::string word = " " + std::string(name) + ' ';
    std::ranges::transform(word, word.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return names.find(word) != names.npos;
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
        case SQLITE_PRAGMA: return has(describingPragmas, first) || (!second && has(readablePragmas, first));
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
