/*
 * Wraps handles of ODBC and turns failed calls into exceptions. Check passes a failure to
 * ThrowReason, which gathers the diagnostic records of the handle, adds advice where a message is
 * known, and throws ConnectionLost or a plain DatabaseError. The records tell of the latest call
 * on that handle, so a result has to be checked before the handle is used again.
 */
#include "reporting/databases/odbc_handle.h"

#include <algorithm>
#include <string_view>

#include "reporting/databases/database_error.h"

namespace reporting {

namespace {

// What the user can do, for errors where the database's message doesn't tell.
const char* adviceOn(std::string_view message) {
    if (message.find("could not identify an equality operator") != message.npos ||
        message.find("could not identify an ordering operator") != message.npos ||
        message.find("input of anonymous composite types") != message.npos)
        return "\nThe database can't compare values of this type. Let the SQL text of the object make a text "
               "of each, such as CAST(product.details AS TEXT).";
    if (message.find("table reference") != message.npos ||
        message.find("Not unique table/alias") != message.npos)
        return "\nTwo tables of the universe have this name, with different owners: an alias of one tells "
               "them apart.";
    // The records are joined before this is asked, so starts_with sees the text of the first one
    // only, without its names in brackets.
    if (message.starts_with("not authorized")) return "\nOnly what reads the database is possible here.";
    if (message.starts_with("attempt to write a readonly database"))
        return "\nOnly what reads the database is possible here. If the SQL text does no more, a program was "
               "ended while it changed the database: open it with that program again.";
    return "";
}

// PostgreSQL's states 57P01 to 57P05 mean that the server closes the connection. MariaDB's driver has one
// state for all errors, and codes of its own for a server that can't be reached, or not any more.
bool isServerMissing(std::string_view state, SQLINTEGER code) {
    constexpr SQLINTEGER ofMariaDb[] = {2002, 2003, 2005, 2006, 2013};
    // Class 08 is SQL's own for connection errors. HY000 is a general error, so there the code
    // decides: 2006 means a missing server, 1064 doesn't.
    return state.starts_with("08") || state.starts_with("57P0") ||
           (state == "HY000" && std::ranges::count(ofMariaDb, code) > 0);
}

}  // namespace

const platform::Odbc& odbcFunctions() {
    const platform::Odbc* functions = platform::odbc();
    if (!functions)
        throw DatabaseError("Databases are reached through ODBC, which isn't installed (unixodbc).");
    return *functions;
}

OdbcHandle::OdbcHandle(SQLSMALLINT handleKind, SQLHANDLE parent) : kind(handleKind) {
    if (!platform::odbcSucceeded(odbcFunctions().AllocHandle(kind, parent, &handle))) {
        throw DatabaseError("ODBC can't serve another connection or query.");
    }
    // ODBC allocates no connection from an environment whose version isn't set, so this precedes
    // any use of it as a parent.
    if (kind == SQL_HANDLE_ENV) {
        odbcFunctions().SetEnvAttr(handle, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3),
                                   0);
    }
}

void OdbcHandle::ThrowReason() const {
    std::string message;
    bool isLost = false;
    SQLCHAR state[SQL_SQLSTATE_SIZE + 1], text[SQL_MAX_MESSAGE_LENGTH * 4];
    SQLINTEGER code;
    SQLSMALLINT length;
    constexpr SQLSMALLINT mostRecords = 100;
    // Records count from 1, and the call fails behind the last one. The limit ends the loop even
    // with a driver that never runs out of them.
    for (SQLSMALLINT record = 1; record <= mostRecords; ++record) {
        SQLRETURN result =
            odbcFunctions().GetDiagRec(kind, handle, record, state, &code, text, sizeof text, &length);
        if (!platform::odbcSucceeded(result)) break;
        // "[unixODBC][Driver]no such table" loses one name per round and becomes "no such table".
        // A "[" that is never closed stays.
        std::string_view line(reinterpret_cast<const char*>(text));
        while (line.starts_with('[') && line.find(']') != line.npos) line.remove_prefix(line.find(']') + 1);
        // One record that tells of a missing server is enough, wherever it stands among the
        // others.
        isLost = isLost || isServerMissing(reinterpret_cast<const char*>(state), code);
        while (line.ends_with('\n')) line.remove_suffix(1);
        message += (message.empty() ? "" : "\n") + std::string(line);
    }
    if (message.empty()) message = "The database gives no reason.";
    message += adviceOn(message);
    if (isLost) throw ConnectionLost(message);
    throw DatabaseError(message);
}

void OdbcHandle::Check(SQLRETURN result) const {
    if (!platform::odbcSucceeded(result)) ThrowReason();
}

}  // namespace reporting
