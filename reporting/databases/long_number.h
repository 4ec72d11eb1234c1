#pragma once

#include "reporting/databases/value.h"

namespace reporting {

// A whole number with more than the 15 digits that macros and spreadsheets show: others would stand in place
// of the last ones, which matters when it names a patient or an account.
inline bool isLongNumber(const Value& value) {
    constexpr std::int64_t longest = 999'999'999'999'999;
    const auto* whole = std::get_if<std::int64_t>(&value);
    return whole && (*whole > longest || *whole < -longest);
}

}  // namespace reporting
