#pragma once

#include <optional>
#include <string>

#include "reporting/databases/date_time.h"

namespace reporting {

// What a document tells about itself.
struct Summary {
    std::string author = {}, subject = {}, comments = {}, keywords = {}, title = {};
    std::optional<DateTime> lastPrinted = {}, lastSaved = {};

    bool operator==(const Summary&) const = default;
};

}  // namespace reporting
