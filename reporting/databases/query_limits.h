#pragma once

#include <cstddef>

namespace reporting {

// What a query may use up; 0 is no limit. Further rows and characters are left out, more time is an error.
struct QueryLimits {
    std::size_t rows = 0;
    std::size_t characters = 0;  // of each text
    int secondsToAnswer = 0;
    int secondsToFetch = 0;
};

}  // namespace reporting
