#pragma once

#include <sql.h>
#include <sqlext.h>

#include <functional>
#include <string>

#include "platform/libraries.h"

// Databases through ODBC. This header brings ODBC's types and constants; its functions are reached through a
// table, since nothing links its library, so that programs also start where it is missing:
//
//     const platform::Odbc* odbc = platform::odbc();
//     if (!odbc) ...  // ODBC isn't installed
//     odbc->ExecDirect(statement, text, SQL_NTS);  // calls SQLExecDirect
//
// Texts go in and come back in UTF-8.
namespace platform {

constexpr const char* odbcLibrary = "libodbc.so.2";

struct Odbc {
#define ODBC_FUNCTION(name) decltype(&::SQL##name) name = nullptr;
#include "platform/odbc_functions.inc"
#undef ODBC_FUNCTION
};

// The driver manager, loaded by the first call. Null: it is missing or lacks one of the functions.
const Odbc* odbc();

// Fills the table by looking up each function. False: one is missing.
bool bindOdbc(Odbc& functions, const std::function<Function(const char* name)>& find);

// ODBC takes texts by an address without `const`, but leaves them alone.
inline SQLCHAR* odbcText(const std::string& text) {
    return reinterpret_cast<SQLCHAR*>(const_cast<char*>(text.c_str()));
}

inline bool odbcSucceeded(SQLRETURN result) {
    return result == SQL_SUCCESS || result == SQL_SUCCESS_WITH_INFO;
}

// Appends a value of the current row to the text, in as many parts as it takes. `length` is the last one that
// the driver gave: SQL_NULL_DATA for NULL. An invalid length gives SQL_ERROR.
SQLRETURN readOdbcText(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column, std::string& text,
                       SQLLEN& length);

}  // namespace platform
