#include "platform/sqlite/read_only_opening.h"

#include <sqlite3.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

namespace platform {

namespace {

using Names = std::string_view;  // each one between blanks

// Those that only compute, of all versions of SQLite.
constexpr Names harmlessFunctions =
    " -> ->> abs acos acosh asin asinh atan atan2 atanh avg bm25 ceil ceiling changes char coalesce "
    "concat concat_ws cos cosh count cume_dist current_date current_time current_timestamp date "
    "datetime degrees dense_rank exp first_value floor format glob group_concat hex highlight if "
    "ifnull iif instr json json_array json_array_length json_error_position json_extract "
    "json_group_array json_group_object json_insert json_object json_patch json_pretty json_quote "
    "json_remove json_replace json_set json_type json_valid jsonb jsonb_array jsonb_extract "
    "jsonb_group_array jsonb_group_object jsonb_insert jsonb_object jsonb_patch jsonb_remove "
    "jsonb_replace jsonb_set julianday lag last_insert_rowid last_value lead length like likelihood "
    "likely ln log log10 log2 lower ltrim match matchinfo max median min mod nth_value ntile nullif "
    "octet_length offsets percent_rank percentile percentile_cont percentile_disc pi pow power printf "
    "quote radians random randomblob rank regexp replace round row_number rtreecheck rtreedepth "
    "rtreenode rtrim sign sin sinh snippet soundex sqlite_compileoption_get sqlite_compileoption_used "
    "sqlite_source_id sqlite_version sqrt strftime string_agg substr substring subtype sum tan tanh "
    "time timediff total total_changes trim trunc typeof unhex unicode unistr unistr_quote unixepoch "
    "unlikely upper zeroblob ";

// The driver's own functions for files, and SQLite's for libraries.
constexpr Names fileFunctions = " blob_export blob_import fts3_tokenizer load_extension ";

// What these answer, they answer about a table or an index.
constexpr Names describingPragmas =
    " foreign_key_check foreign_key_list index_info index_list index_xinfo table_info table_list "
    "table_xinfo ";
// These would change something if they were given a value.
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

bool isAllowed(bool mayUseLibraries, int action, const char* first, const char* second) {
    switch (action) {
        case SQLITE_SELECT:
        case SQLITE_READ:
        case SQLITE_RECURSIVE:
        case SQLITE_TRANSACTION:
        // Tables of some kinds prepare their changes when they are read. As the database is read-only, none
        // runs.
        case SQLITE_INSERT:
        case SQLITE_UPDATE:
        case SQLITE_DELETE: return true;
        case SQLITE_FUNCTION:
            return mayUseLibraries ? !has(fileFunctions, second) : has(harmlessFunctions, second);
        case SQLITE_PRAGMA: return has(describingPragmas, first) || (!second && has(readablePragmas, first));
        default: return false;
    }
}

template <bool mayUseLibraries>
int authorize(void*, int action, const char* first, const char* second, const char*, const char*) {
    // The driver itself prepares a connection as the user's attributes tell.
    return present || isAllowed(mayUseLibraries, action, first, second) ? SQLITE_OK : SQLITE_DENY;
}

}  // namespace

// SQLite calls this for every database of the process once it is open.
int ReadOnlyOpening::Hold(sqlite3* database, const char** /*error*/, const void* /*functions*/) {
    if (!present) return SQLITE_OK;
    int result = sqlite3_exec(database, "PRAGMA query_only=1", nullptr, nullptr, nullptr);
    if (result != SQLITE_OK) return result;
    present->opened = database;
    return sqlite3_set_authorizer(database, present->mayUseLibraries ? authorize<true> : authorize<false>,
                                  nullptr);
}

ReadOnlyOpening::ReadOnlyOpening(bool hasLibraries) : mayUseLibraries(hasLibraries) {
    static const int registration = sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Hold));
    if (registration == SQLITE_OK) present = this;
}

// Authorize doesn't hear of functions in the columns and checks of a file's tables.
bool ReadOnlyOpening::End() {
    present = nullptr;
    if (!opened) return false;
    for (auto [name, parameters] : {std::pair("blob_import", 1), {"blob_export", 2}})
        sqlite3_create_function(opened, name, parameters, SQLITE_ANY, nullptr, nullptr, nullptr, nullptr);
    return sqlite3_db_config(opened, SQLITE_DBCONFIG_ENABLE_LOAD_EXTENSION, 0, nullptr) == SQLITE_OK;
}

ReadOnlyOpening::~ReadOnlyOpening() {
    present = nullptr;
}

}  // namespace platform
