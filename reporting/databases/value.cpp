/*
 * Converts between texts, numbers and the variant Value. Whole numbers become integers whether
 * they come as texts or as doubles, because parseNumber passes what it reads as a double through
 * numberValue. The way back goes through the toText functions, where the one for values hands
 * doubles to the one for numbers.
 */
#include "reporting/databases/value.h"

#include <charconv>
#include <cmath>

#include "platform/lost_characters.h"

namespace reporting {

namespace {

constexpr double lowestPlain = 1e-6;
constexpr double highestPlain = 1e16;           // beyond it, the last digits would be wrong
constexpr double mostWhole = 9007199254740992;  // 2^53: beyond it, a double can't hold every integer

// The whole text must be used up: from_chars alone would accept "12abc" as 12.
template <class Number>
bool reads(std::string_view text, Number& number) {
    auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    return failure == std::errc{} && end == text.data() + text.size();
}

template <class... Cases>
struct Visitor : Cases... {
    using Cases::operator()...;
};
template <class... Cases>
Visitor(Cases...) -> Visitor<Cases...>;

}  // namespace

Value numberValue(double number) {
    // The size is checked before the cast, which is undefined for doubles out of range. NaN and
    // infinity fail the comparison and stay doubles.
    bool isWhole = std::abs(number) < mostWhole && std::trunc(number) == number;
    if (isWhole) return static_cast<std::int64_t>(number);
    return number;
}

Value parseNumber(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    // from_chars takes a minus but no plus. "+-5" keeps its plus and so remains no number.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int64_t whole;
    // "12.0" fails here, as ".0" is left over. It is then read as a double and becomes the integer
    // 12.
    if (reads(text, whole)) return whole;
    double number;
    if (reads(text, number)) return numberValue(number);
    return {};
}

std::string shownValue(std::string_view text) {
    constexpr std::size_t mostCharacters = 100;
    std::string_view beginning = platform::beginningOf(text, mostCharacters);
    return std::string(beginning) + (beginning.size() < text.size() ? "..." : "");
}

std::string toText(double number) {
    double size = std::abs(number);
    // Zero is below lowestPlain and needs its own case. 1e15 is written with all its digits, 1e16
    // as "1e+16".
    bool plain = number == 0 || (size >= lowestPlain && size < highestPlain);
    char digits[64];
    auto format = plain ? std::chars_format::fixed : std::chars_format::general;
    // Without a precision, to_chars writes the shortest text that gives the same double again,
    // such as "0.1". In the plain range this fits easily into the 64 characters.
    return {digits, std::to_chars(digits, digits + sizeof digits, number, format).ptr};
}

std::string toText(const Value& value) {
    return std::visit(Visitor{[](std::monostate) { return std::string(); },
                              [](bool truth) { return std::string(truth ? "-1" : "0"); },
                              [](std::int64_t whole) { return std::to_string(whole); },
                              [](double number) { return toText(number); },
                              [](const DateTime& moment) { return toText(moment); },
                              [](const std::string& text) { return text; }},
                      value);
}

}  // namespace reporting
