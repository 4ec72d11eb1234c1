#pragma once

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "services/sql/connection_table.h"

// What all SQL functions of macros have in common: the instance's connections, a Long as result, and error
// 912 when ODBC is missing.
template <typename Work>
ORX_VARIANT sqlCall(orxContext& context, Work&& work) {
    ORX_VARIANT result{};
    result.type = ORX_VT_LONG;
    result.asLong = SQL_ERROR;
    SqlConnectionTable* connections = context.Instance()->sqlConnections;
    if (!connections) return result;
    if (!connections->LoadOdbc()) {
        context.SetError(Message::OdbcNotInstalled);
        result.type = ORX_VT_INTEGER;
        result.asInteger = SQL_ERROR;
        return result;
    }
    try {
        result.asLong = work(*connections);
    } catch (...) {
        orxError error = caughtError();
        context.SetErrorInfo({.code = error.code, .text = error.text});
    }
    return result;
}
