/*
 * Keeps the latest 1000 lines by dropping the oldest, and passes each new line on to `onLine` if
 * that is set.
 */
#include "reporting/application/log.h"

void mavik::Log::Write(const std::string& text, int code) {
    constexpr std::size_t mostLines = 1000;
    if (lines.size() == mostLines) lines.pop_front();
    lines.push_back({text, code});
    if (onLine) onLine(lines.back());
}
