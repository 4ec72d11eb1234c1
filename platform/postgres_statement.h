#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

// What is told by the words of a text for PostgreSQL, whose later statements don't count.
struct PostgresStatement {
    explicit PostgresStatement(std::string_view sql);

    bool mayGiveRows = false;
    bool writes = false;   // also within WITH, and then it can't be part of another query
    std::size_t main = 0;  // where it begins behind what WITH names; 0: no WITH stands before it
    std::size_t end = 0;   // where a ";" ends it, or the text
};

// Whether one of the statements is a COPY from STDIN or to STDOUT. The ODBC driver waits for ever for its
// end.
bool copiesOverConnection(std::string_view sql);

}  // namespace platform
