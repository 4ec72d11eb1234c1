#pragma once

#include <stdexcept>

namespace reporting {

// A query can't be put into SQL. The text tells what to change.
class QueryError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace reporting
