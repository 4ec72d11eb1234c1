#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "designeragent/check/integrity_result_item.h"
#include "reporting/databases/connection.h"

enum class Check : std::uint8_t { structure, objects, joins, conditions, cardinalities, loops, contexts };

struct CheckOptions {
    std::array<bool, 7> isOn{true, true, true, true, true, true, true};
    bool isThorough = false;  // also tells which objects have another type than their column

    bool Has(Check check) const { return isOn[std::size_t(check)]; }
    std::size_t Count() const { return std::size_t(std::ranges::count(isOn, true)); }
    CheckOptions WithDatabaseChecks() const;  // all that compare with the database

    // As a universe keeps them for its window. Any other text gives the usual ones.
    static CheckOptions FromText(const std::string& text);
    std::string ToText() const;

    bool operator==(const CheckOptions&) const = default;
};

// Hears what is looked at next, and what was found until then. False ends the check there.
using CheckProgress = std::function<bool(const std::string& task, const IntegrityReport& found)>;

// Looks for what doesn't fit in a universe, and between it and its database. It may run in a thread of its
// own with a copy of the universe; Connection::Cancel then ends a question that takes long.
IntegrityReport checkIntegrity(const reporting::Universe& universe, reporting::Connection& connection,
                               const CheckOptions& options, const CheckProgress& progress = {});
