#pragma once

#include <optional>
#include <string>

#include "reporting/databases/query/moment.h"
#include "reporting/databases/value.h"

// SQLite keeps dates as the texts that it is given, and its driver writes numbers with 15 digits. So what was
// read, or what somebody means, stands for all values within a range there.
namespace reporting {

struct ValueRange {
    std::string from, behind;
    std::string expression;  // in place of the one that is compared
};

// The text of a moment may lack 0:00 or whole minutes, or go on with zeros, and have a T before the time and
// a Z behind it.
ValueRange keptMoments(const Moment& moment, const std::string& expression);
// The texts so that those of other zones than UTC stand behind the same time in UTC, and not for it.
std::string withZonesBehind(const std::string& moments);
// Nothing: the driver writes no other number so.
std::optional<ValueRange> numbersWrittenAs(const Value& number, const std::string& expression);

}  // namespace reporting
