#pragma once

#include <stdexcept>

namespace reporting {

// A database can't be reached or refuses something. The text, in UTF-8, tells what the database itself says.
class DatabaseError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The database can't be reached, or no longer. What was asked may have been right.
class ConnectionLost : public DatabaseError {
public:
    using DatabaseError::DatabaseError;
};

}  // namespace reporting
