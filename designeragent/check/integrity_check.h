#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "designeragent/check/integrity_report.h"
#include "reporting/databases/connection.h"

enum class Check : std::uint8_t { structure, objects, joins, conditions, cardinalities, loops, contexts };

struct CheckOptions {
    std::array<bool, 7> isOn{true, true, true, true, true, true, true};
    bool isThorough = false;  // also tells which objects have another type than their column

    bool Has(Check check) const { return isOn[std::size_t(check)]; }
    std::size_t Count() const { return std::size_t(std::ranges::count(isOn, true)); }
    CheckOptions WithDatabaseChecks() const;  // with all checks that need the database

    // The text that a universe keeps. A damaged text gives the default options.
    static CheckOptions FromText(const std::string& text);
    std::string ToText() const;

    bool operator==(const CheckOptions&) const = default;
};

// Called before each task, with the findings so far. Returning false stops the check.
using CheckProgress = std::function<bool(const std::string& task, const IntegrityReport& found)>;

// Looks for faults in a universe, and for differences from its database. It can run in another thread with a
// copy of the universe; Connection::Cancel then ends a long query.
IntegrityReport checkIntegrity(const reporting::Universe& universe, reporting::Connection& connection,
                               const CheckOptions& options, const CheckProgress& progress = {});
