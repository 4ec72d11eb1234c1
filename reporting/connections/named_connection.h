#pragma once

#include <map>
#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe_definition.h"

namespace reporting {

enum class ConnectionKind {
    own = 1,       // the user's
    machine = 2,   // an ODBC data source (DSN) of the machine, which can't be changed here
    universe = 4,  // of an open universe
};

// A connection to a database, as users know it.
struct NamedConnection {
    ConnectionKind kind = ConnectionKind::own;
    std::string name{};
    std::string text{};                               // the ODBC connection string, without the password
    std::string password{};                           // empty: not stored
    std::string lockedPassword{};                     // encrypted, while its key is unavailable
    std::map<std::string, std::string> parameters{};  // what the database can't do, such as NO_DISTINCT

    bool operator==(const NamedConnection&) const = default;
};

NamedConnection connectionOf(const UniverseDefinition& universe);

// Opens the connection and says what answers there: "SQLite, 8 tables". Throws a DatabaseError.
std::string testConnection(Connection& connection);

}  // namespace reporting
