#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "reporting/universe/structure_elements.h"

namespace reporting {

// What a function of SQL gives.
enum class FunctionResult : std::uint8_t {
    fixed,         // always the same type
    asFirst,       // as its first argument is: min, lag
    asAll,         // as all of its arguments are: coalesce
    asAllButFirst  // the first one is a condition: iif
};

// How many digits behind the point a number has that always comes from a function.
enum class FunctionDigits : std::uint8_t {
    unknown,
    none,         // count
    asArguments,  // sum
    asQuotient,   // avg: those of its argument, and more
    asTold        // round, by its second argument
};

struct FunctionType {
    FunctionResult result = FunctionResult::fixed;
    ColumnType type = ColumnType::other;
    FunctionDigits digits = FunctionDigits::unknown;
};

// Of functions of PostgreSQL, MariaDB and SQLite. Nothing: only the database knows.
std::optional<FunctionType> findFunctionType(std::string_view name);

}  // namespace reporting
