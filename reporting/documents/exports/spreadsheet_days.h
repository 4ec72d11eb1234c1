#pragma once

#include <optional>

#include "reporting/databases/date_time.h"

namespace reporting {

// A date or time as spreadsheets keep it. Nothing: they disagree about the days before March 1900.
inline std::optional<double> spreadsheetDays(const DateTime& moment) {
    constexpr DateTime firstDay{1900, 3, 1};
    if (moment < firstDay && !moment.IsTimeAlone()) return {};
    return toSerial(moment);
}

}  // namespace reporting
