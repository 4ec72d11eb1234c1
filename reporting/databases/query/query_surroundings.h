#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "reporting/databases/database_product.h"
#include "reporting/databases/query/comparison.h"

namespace reporting {

// What a query needs to know beside its universe.
struct QuerySurroundings {
    // The values for a prompt. Nothing: no variable of that name has any.
    std::function<std::optional<std::vector<std::string>>(const std::string& variable)> valuesOf;
    // The same as one text, for a condition that takes a single value. Nothing: its values are all there is.
    std::function<std::optional<std::string>(const std::string& variable)> wholeValueOf{};
    ValueReaders readers{};
    const DatabaseProduct* asked = nullptr;  // whatever the universe is for; null: that one
    std::set<std::uint32_t> singles{};       // objects whose numbers have seven digits or so

    const DatabaseProduct& ProductFor(const UniverseDefinition& universe) const {
        return asked ? *asked : productOf(universe);
    }
};

}  // namespace reporting
