#pragma once

#include <string>

#include "platform/odbc.h"

namespace mavik {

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
    // What the driver or the driver manager says about the last call, without their own names in front.
    std::string Message() const;
    // Throws Message as a DatabaseError unless the call went well.
    void Check(SQLRETURN result) const;

private:
    SQLSMALLINT kind;
    SQLHANDLE handle = nullptr;
};

}  // namespace mavik
