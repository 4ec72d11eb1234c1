#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/query/comparison.h"

namespace reporting {

// What a query needs to know beside its universe.
struct QuerySurroundings {
    // The values for a prompt. Nothing: no variable of that name has any.
    std::function<std::optional<std::vector<std::string>>(const std::string& variable)> valuesOf;
    DateReader readDate;
    bool isEscaping = false;  // the database that is asked has escapes in texts, whatever the universe knows
};

}  // namespace reporting
