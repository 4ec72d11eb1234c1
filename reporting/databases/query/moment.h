#pragma once

#include <string>

#include "reporting/databases/date_time.h"

namespace reporting {

// A date, a time or both, as a condition names them.
struct Moment {
    DateTime time;
    std::string fraction{};  // of the second, with its point, as it is written: some databases keep texts
    bool isDay = false;      // with all of its moments

    std::string Literal() const;  // in ODBC's own form, which each driver turns into that of its database
};

}  // namespace reporting
