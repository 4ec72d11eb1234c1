/*
 * Holds the display names as arrays indexed by code, which formatName looks up, so the order of
 * the entries must follow the codes.
 */
#pragma once

#include <array>

#include "reporting/universe/object_format.h"

// The names of formats that users see, by the codes of ObjectFormat.
namespace reporting {

// Code 0 has an empty name, so "as usual" belongs to 1 and "left" to 2.
inline constexpr std::array horizontalAlignmentNames = {"",        "as usual", "left",
                                                        "centred", "right",    "justified"};
inline constexpr std::array verticalAlignmentNames = {"", "top", "middle", "bottom", "justified"};
inline constexpr std::array borderStyleNames = {"none",   "thin",   "medium", "thick",
                                                "double", "dashed", "dotted"};
inline constexpr std::array shadingNames = {
    "background alone",
    "100 %",
    "90 %",
    "75 %",
    "60 %",
    "50 %",
    "40 %",
    "25 %",
    "10 %",
    "horizontal lines",
    "vertical lines",
    "falling lines",
    "rising lines",
    "grid",
    "slanting grid",
    "thick horizontal lines",
    "thick vertical lines",
    "thick falling lines",
    "thick rising lines",
    "thick grid",
    "thick slanting grid",
};
// Positions 0 to 8, up to "10 %"; "horizontal lines" is at 9. Another plain entry must raise this
// number.
constexpr std::size_t plainShadings = 9;  // the first ones, without lines

template <class Names, class Code>
const char* formatName(const Names& names, Code code) {
    // A negative code becomes a huge number in the conversion and so gets the question marks too.
    return std::size_t(code) < names.size() ? names[std::size_t(code)] : "???";
}

}  // namespace reporting
