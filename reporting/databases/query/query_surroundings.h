#pragma once

#include <functional>
#include <optional>
#include <string>

#include "reporting/databases/database_product.h"
#include "reporting/databases/query/comparison.h"

namespace reporting {

// What a query needs to know beside its universe.
struct QuerySurroundings {
    // The text for a prompt, which may have several values. Nothing: there is no variable of that name.
    std::function<std::optional<std::string>(const std::string& variable)> answerTo;
    ValueReaders readers{};
    const DatabaseProduct* asked = nullptr;  // whatever the universe is for; null: that one

    const DatabaseProduct& ProductFor(const UniverseDefinition& universe) const {
        return asked ? *asked : productOf(universe);
    }
};

}  // namespace reporting
