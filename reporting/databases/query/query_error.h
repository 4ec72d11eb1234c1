#pragma once

#include <stdexcept>

namespace reporting {

// A query can't be written in SQL. The text tells the user what to change.
class QueryError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace reporting
