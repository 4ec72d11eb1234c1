#pragma once

#include "platform/odbc.h"

namespace reporting {

// ODBC's functions. Throws a DatabaseError when they aren't installed.
const platform::Odbc& odbcFunctions();

// An environment, a connection or a statement of ODBC, freed with this object.
class OdbcHandle {
public:
    OdbcHandle(SQLSMALLINT handleKind, SQLHANDLE parent);
    ~OdbcHandle() { odbcFunctions().FreeHandle(kind, handle); }
    OdbcHandle(const OdbcHandle&) = delete;
    OdbcHandle& operator=(const OdbcHandle&) = delete;

    operator SQLHANDLE() const { return handle; }
    // Throws a DatabaseError unless the call went well. It has what the driver or the driver manager says,
    // without their own names in front.
    void Check(SQLRETURN result) const;

private:
    [[noreturn]] void ThrowReason() const;

    SQLSMALLINT kind;
    SQLHANDLE handle = nullptr;
};

}  // namespace reporting
