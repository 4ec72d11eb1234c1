#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/date_time.h"

namespace reporting {

// The format of dates that a database keeps as texts: dd.mm.yyyy, yyyymmdd, d/m/yyyy hh:nn:ss.
class DatePattern {
public:
    // Nothing: the format lacks the year, month or day, or has unknown letters.
    static std::optional<DatePattern> From(std::string_view text);

    const std::string& Text() const { return pattern; }
    bool HasTime() const;
    bool IsSortable() const;  // texts and dates have the same order

    std::string Write(const DateTime& moment) const;
    std::optional<DateTime> Read(std::string_view text) const;

private:
    // A format letter with the number of its repetitions, or a single other character.
    struct Piece {
        char letter;
        std::size_t length;
    };

    std::string pattern;
    std::vector<Piece> pieces;
};

}  // namespace reporting
