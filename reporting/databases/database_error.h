#pragma once

#include <stdexcept>

namespace reporting {

// A database can't be reached, or refuses a request. The text, in UTF-8, has the database's own message.
class DatabaseError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The database can't be reached, or not any more. The request may have been valid.
class ConnectionLost : public DatabaseError {
public:
    using DatabaseError::DatabaseError;
};

}  // namespace reporting
