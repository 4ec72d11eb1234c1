/*
 * Writes a moment as an ODBC escape: {t, {d or {ts.
 */
#include "reporting/databases/query/moment.h"

namespace reporting {

std::string Moment::Literal() const {
    const char* kind = time.IsTimeAlone() ? "{t '" : isDay ? "{d '" : "{ts '";
    // Without this, a {ts literal at midnight would lack its time.
    bool isMidnight = !isDay && time.IsDay();
    return kind + toText(time) + (isMidnight ? " 00:00:00" : "") + fraction + "'}";
}

}  // namespace reporting
