// A driver of ODBC that does what none should. The name of the database says what:
//
//     columns  its functions of the catalogue succeed without a result
//     rows     it gives more rows than it was asked for
//     length   a value is -5 bytes long
//     logout   it never answers when it is to disconnect
//     batches  it takes several statements without a sign between them, as SQL Server does

#include <sql.h>
#include <sqlext.h>
#include <unistd.h>

#include <cstring>
#include <string>

#define DRIVER extern "C" __attribute__((visibility("default"))) SQLRETURN SQL_API

namespace {

std::string fault;
SQLULEN* rowsRead = nullptr;
SQLLEN* length = nullptr;
int handles = 0;

SQLRETURN say(SQLPOINTER target, SQLSMALLINT size, const char* text) {
    std::strncpy(static_cast<char*>(target), text, static_cast<std::size_t>(size));
    return SQL_SUCCESS;
}

}  // namespace

DRIVER SQLAllocHandle(SQLSMALLINT, SQLHANDLE, SQLHANDLE* handle) {
    *handle = &handles + ++handles;
    return SQL_SUCCESS;
}
DRIVER SQLFreeHandle(SQLSMALLINT, SQLHANDLE) {
    return SQL_SUCCESS;
}
DRIVER SQLSetEnvAttr(SQLHENV, SQLINTEGER, SQLPOINTER, SQLINTEGER) {
    return SQL_SUCCESS;
}
DRIVER SQLDriverConnect(SQLHDBC, SQLHWND, SQLCHAR* text, SQLSMALLINT, SQLCHAR*, SQLSMALLINT, SQLSMALLINT*,
                        SQLUSMALLINT) {
    std::string attributes = reinterpret_cast<char*>(text);
    fault = attributes.substr(attributes.find("DATABASE=") + 9);
    return SQL_SUCCESS;
}
DRIVER SQLDisconnect(SQLHDBC) {
    while (fault == "logout") pause();
    return SQL_SUCCESS;
}
DRIVER SQLSetConnectAttr(SQLHDBC, SQLINTEGER, SQLPOINTER, SQLINTEGER) {
    return SQL_SUCCESS;
}
DRIVER SQLEndTran(SQLSMALLINT, SQLHANDLE, SQLSMALLINT) {
    return SQL_SUCCESS;
}
DRIVER SQLGetInfo(SQLHDBC, SQLUSMALLINT kind, SQLPOINTER target, SQLSMALLINT size, SQLSMALLINT*) {
    if (kind == SQL_DBMS_NAME)
        return say(target, size, fault == "batches" ? "Microsoft SQL Server" : "Faulty");
    if (kind == SQL_DRIVER_ODBC_VER) return say(target, size, "03.51");
    SQLUINTEGER abilities = SQL_GD_BOUND | SQL_GD_BLOCK | SQL_GD_ANY_COLUMN | SQL_GD_ANY_ORDER;
    if (kind == SQL_GETDATA_EXTENSIONS) std::memcpy(target, &abilities, sizeof abilities);
    return SQL_SUCCESS;
}

DRIVER SQLSetStmtAttr(SQLHSTMT, SQLINTEGER attribute, SQLPOINTER value, SQLINTEGER) {
    if (attribute == SQL_ATTR_ROWS_FETCHED_PTR) rowsRead = static_cast<SQLULEN*>(value);
    return SQL_SUCCESS;
}
DRIVER SQLFreeStmt(SQLHSTMT, SQLUSMALLINT) {
    return SQL_SUCCESS;
}
DRIVER SQLCancel(SQLHSTMT) {
    return SQL_SUCCESS;
}
DRIVER SQLPrepare(SQLHSTMT, SQLCHAR*, SQLINTEGER) {
    return SQL_SUCCESS;
}
DRIVER SQLExecute(SQLHSTMT) {
    return SQL_SUCCESS;
}
DRIVER SQLTables(SQLHSTMT, SQLCHAR*, SQLSMALLINT, SQLCHAR*, SQLSMALLINT, SQLCHAR*, SQLSMALLINT, SQLCHAR*,
                 SQLSMALLINT) {
    return SQL_SUCCESS;
}
DRIVER SQLNumResultCols(SQLHSTMT, SQLSMALLINT* count) {
    *count = fault == "columns" ? 0 : 1;
    return SQL_SUCCESS;
}
DRIVER SQLDescribeCol(SQLHSTMT, SQLUSMALLINT, SQLCHAR* name, SQLSMALLINT size, SQLSMALLINT*,
                      SQLSMALLINT* type, SQLULEN*, SQLSMALLINT*, SQLSMALLINT*) {
    *type = SQL_VARCHAR;
    return say(name, size, "a");
}
DRIVER SQLBindCol(SQLHSTMT, SQLUSMALLINT, SQLSMALLINT, SQLPOINTER, SQLLEN, SQLLEN* lengths) {
    length = lengths;
    return SQL_SUCCESS;
}
DRIVER SQLFetch(SQLHSTMT) {
    *rowsRead = fault == "rows" ? 1'000'000 : 1;
    *length = fault == "length" ? -5 : 0;
    return SQL_SUCCESS;
}
