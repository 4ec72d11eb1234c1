#pragma once

#include <map>
#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe_definition.h"

namespace reporting {

enum class ConnectionKind {
    own = 1,       // the user's
    machine = 2,   // a data source that ODBC knows by name; only its system can change it
    universe = 4,  // that an open universe brings along
};

// A way to a database, as users know it.
struct NamedConnection {
    ConnectionKind kind = ConnectionKind::own;
    std::string name{};
    std::string text{};                               // for ODBC, without the password
    std::string password{};                           // empty: it isn't kept
    std::string lockedPassword{};                     // kept, but encrypted with a key that isn't there now
    std::map<std::string, std::string> parameters{};  // what the database can't do, such as NO_DISTINCT

    bool operator==(const NamedConnection&) const = default;
};

NamedConnection connectionOf(const UniverseDefinition& universe);

// Opens the connection and says what answers there: "SQLite 3.40.1, 8 tables". Throws a DatabaseError.
std::string testConnection(Connection& connection);

}  // namespace reporting
