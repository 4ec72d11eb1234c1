#pragma once

#include <functional>
#include <optional>
#include <string>

#include "reporting/databases/database_product.h"
#include "reporting/databases/query/comparison.h"

namespace reporting {

// What a query needs to know besides its universe.
struct QuerySurroundings {
    // The value of a prompt's variable, which may be a list. Nothing: the variable doesn't exist.
    std::function<std::optional<std::string>(const std::string& variable)> answerTo;
    ValueReaders readers{};
    const DatabaseProduct* asked = nullptr;  // the database that runs the query; null: that of the universe

    const DatabaseProduct& ProductFor(const UniverseDefinition& universe) const {
        return asked ? *asked : productOf(universe);
    }
};

}  // namespace reporting
