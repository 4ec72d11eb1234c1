/*
 * Holds the descriptive texts of a document and two dates that may be absent, comparable as one
 * value.
 */
#pragma once

#include <optional>
#include <string>

#include "reporting/databases/date_time.h"

namespace reporting {

// The properties of a document.
struct Summary {
    std::string author = {}, subject = {}, comments = {}, keywords = {}, title = {};
    std::optional<DateTime> lastPrinted = {}, lastSaved = {};

    bool operator==(const Summary&) const = default;
};

}  // namespace reporting
