#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/value_text_rules.h"

enum class DateOrder {
    Settings,      // as the short date format has them
    MonthDayYear,  // as in macro source
    YearMonthDay,  // as Write # puts them into a file
};

// Reads a date, a time or both: "12/31/1999", "31 Dec", "Jan 5, 1999 3:15 PM", "14:30". A year that isn't
// given is the current one. False, and the date as it was, for any other text.
bool parseDate(std::string_view text, const ValueTextRules& rules, DateOrder order, ORX_DATE& date);
