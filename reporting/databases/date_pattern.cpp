/*
 * Turns a date format into a list of pieces, then writes and reads dates by walking that list.
 * From builds the pieces and checks the format, so that the other methods can count on each unit
 * standing there at most once, with a length that suits it. A piece whose letter is in `units`
 * stands for a number; any other piece is a character that must appear in the text as it is.
 */
#include "reporting/databases/date_pattern.h"

#include <algorithm>

#include "platform/character_kinds.h"

namespace reporting {

namespace {

constexpr std::string_view units = "ymdhns";  // from the longest unit to the shortest

std::size_t longest(char letter) {
    return letter == 'y' ? 4 : 2;
}

int partOf(const DateTime& moment, char letter) {
    switch (letter) {
        case 'y': return moment.year;
        case 'm': return moment.month;
        case 'd': return moment.day;
        case 'h': return moment.hour;
        case 'n': return moment.minute;
        default: return moment.second;
    }
}

// Read takes at most four digits for a year and two for the other parts, so the narrower types
// lose nothing.
void setPart(DateTime& moment, char letter, int part) {
    auto small = static_cast<std::uint8_t>(part);
    switch (letter) {
        case 'y': moment.year = static_cast<std::int16_t>(part); break;
        case 'm': moment.month = small; break;
        case 'd': moment.day = small; break;
        case 'h': moment.hour = small; break;
        case 'n': moment.minute = small; break;
        default: moment.second = small;
    }
}

}  // namespace

std::optional<DatePattern> DatePattern::From(std::string_view text) {
    DatePattern made;
    made.pattern = text;
    std::string known;
    for (std::size_t at = 0; at < text.size();) {
        char letter = platform::isLetter(text[at]) ? static_cast<char>(text[at] | 0x20) : text[at];
        std::size_t end = at + 1;
        if (units.find(letter) == units.npos) {
            if (platform::isLetter(letter) && letter != 't') return std::nullopt;
            // Such a character keeps its case: a T in the format is written as T, and Read asks
            // for T.
            letter = text[at];
        } else {
            while (end < text.size() && (text[end] | 0x20) == letter) ++end;
            // Separators aren't in `known`. In yyyy-mm-dd hh:mm the first mm comes when `known` is
            // "y" and stays the month, the second when it is "ymdh".
            bool isMinute = letter == 'm' && known.ends_with('h');  // as in hh:mm
            if (isMinute) letter = 'n';
            std::size_t length = end - at;
            // A year needs all four letters, the others one or two, so yy and mmm are refused.
            bool isWhole = length == longest(letter) || (length == 1 && letter != 'y');
            if (!isWhole || known.find(letter) != known.npos) return std::nullopt;
            known += letter;
        }
        made.pieces.push_back({letter, end - at});
        at = end;
    }
    for (char needed : {'y', 'm', 'd'}) {
        if (known.find(needed) == known.npos) return std::nullopt;
    }
    return made;
}

bool DatePattern::HasTime() const {
    return std::ranges::any_of(pieces, [](const Piece& piece) { return piece.letter == 'h'; });
}

bool DatePattern::IsSortable() const {
    std::size_t next = 0;
    for (const Piece& piece : pieces) {
        std::size_t unit = units.find(piece.letter);
        if (unit == units.npos) continue;
        // yyyymmdd passes with the units 0, 1 and 2. dd.mm.yyyy fails at its first piece, which is
        // 2 in place of 0, and yyyy-m-d at m, since "10" would sort before "9".
        if (unit != next++ || piece.length != longest(piece.letter)) return false;
    }
    return true;
}

std::string DatePattern::Write(const DateTime& moment) const {
    std::string text;
    for (const Piece& piece : pieces) {
        if (units.find(piece.letter) == units.npos) {
            text += piece.letter;
            continue;
        }
        std::string number = std::to_string(partOf(moment, piece.letter));
        // The smaller size is subtracted, as the difference would wrap around for a number longer
        // than its piece: 12 with the piece d stays "12", while 9 with dd becomes "09".
        text += std::string(piece.length - std::min(piece.length, number.size()), '0') + number;
    }
    return text;
}

std::optional<DateTime> DatePattern::Read(std::string_view text) const {
    while (text.ends_with(' ')) text.remove_suffix(1);
    DateTime moment;
    for (const Piece& piece : pieces) {
        if (units.find(piece.letter) == units.npos) {
            if (!text.starts_with(piece.letter)) return std::nullopt;
            text.remove_prefix(1);
            continue;
        }
        // A single letter takes a second digit if there is one, so d reads 9 and 12. Longer pieces
        // take exactly their length, which splits 20230109 without separators.
        std::size_t digits = 0;
        int number = 0;
        while (digits < std::max(piece.length, std::size_t{2}) && digits < text.size() &&
               platform::isDigit(text[digits]))
            number = number * 10 + (text[digits++] - '0');
        if (digits < piece.length) return std::nullopt;
        setPart(moment, piece.letter, number);
        text.remove_prefix(digits);
    }
    // Units that the format lacks have kept their 0, which is valid for a time of day.
    return text.empty() && isValid(moment) ? std::optional(moment) : std::nullopt;
}

}  // namespace reporting
