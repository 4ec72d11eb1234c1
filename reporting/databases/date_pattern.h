#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/date_time.h"

namespace reporting {

// How a database keeps dates that aren't of its own type for them: dd.mm.yyyy, yyyymmdd, d/m/yyyy hh:nn:ss.
class DatePattern {
public:
    // Nothing: the text lacks the year, month or day, or has other letters.
    static std::optional<DatePattern> From(std::string_view text);

    const std::string& Text() const { return pattern; }
    bool HasTime() const;
    bool IsSortable() const;  // the order of the texts is that of the dates

    std::string Write(const DateTime& moment) const;
    std::optional<DateTime> Read(std::string_view text) const;

private:
    // As many of the same letter. Others stand for themselves, one by one.
    struct Piece {
        char letter;
        std::size_t length;
    };

    std::string pattern;
    std::vector<Piece> pieces;
};

}  // namespace reporting
