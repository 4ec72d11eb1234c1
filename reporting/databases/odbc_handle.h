#pragma once

#include "platform/odbc.h"

namespace reporting {

// The functions of ODBC. Throws a DatabaseError when it isn't installed.
const platform::Odbc& odbcFunctions();

// An environment, connection or statement of ODBC, freed with this object.
class OdbcHandle {
public:
    OdbcHandle(SQLSMALLINT handleKind, SQLHANDLE parent);
    ~OdbcHandle() { odbcFunctions().FreeHandle(kind, handle); }
    OdbcHandle(const OdbcHandle&) = delete;
    OdbcHandle& operator=(const OdbcHandle&) = delete;

    operator SQLHANDLE() const { return handle; }
    // Throws a DatabaseError if the call failed, with the messages of the driver or driver manager. The names
    // in brackets before them are left out.
    void Check(SQLRETURN result) const;

private:
    [[noreturn]] void ThrowReason() const;

    SQLSMALLINT kind;
    SQLHANDLE handle = nullptr;
};

}  // namespace reporting
