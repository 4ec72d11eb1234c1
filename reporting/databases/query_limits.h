#pragma once

#include <cstddef>

namespace reporting {

// Limits of a query; 0 is none. Rows and characters beyond them are left out, but a timeout is an error.
struct QueryLimits {
    std::size_t rows = 0;
    std::size_t characters = 0;  // of each text
    int secondsToAnswer = 0;
    int secondsToFetch = 0;
};

}  // namespace reporting
