#pragma once

#include <optional>

#include "reporting/databases/date_time.h"

namespace reporting {

// The serial number that spreadsheets use for a date or time. Nothing for dates before March 1900, whose
// numbers differ between programs.
inline std::optional<double> spreadsheetDays(const DateTime& moment) {
    constexpr DateTime firstDay{1900, 3, 1};
    if (moment < firstDay && !moment.IsTimeAlone()) return {};
    return toSerial(moment);
}

}  // namespace reporting
