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

// Objects by what their database keeps.
struct ComparedColumns {
    // Numbers of seven digits or so, as REAL of PostgreSQL and FLOAT of MariaDB have: 1.55 is a little less
    // there, and equals 1.55 only once that is written so too.
    std::set<std::uint32_t> singles{};
    std::set<std::uint32_t> bytes{};  // which a driver gives as they are
};

// What a query needs to know beside its universe.
struct QuerySurroundings {
    // The values for a prompt. Nothing: no variable of that name has any.
    std::function<std::optional<std::vector<std::string>>(const std::string& variable)> valuesOf;
    // The same as one text, for a condition that takes a single value. Nothing: its values are all there is.
    std::function<std::optional<std::string>(const std::string& variable)> wholeValueOf{};
    ValueReaders readers{};
    const DatabaseProduct* asked = nullptr;  // whatever the universe is for; null: that one
    ComparedColumns compared{};

    const DatabaseProduct& ProductFor(const UniverseDefinition& universe) const {
        return asked ? *asked : productOf(universe);
    }
};

}  // namespace reporting
