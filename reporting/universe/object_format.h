#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>

namespace reporting {

struct Colour {
    std::uint8_t red = 0, green = 0, blue = 0;
    bool isAutomatic = false;  // the colour of the page, whatever the numbers are

    bool operator==(const Colour&) const = default;
};

enum class HorizontalAlignment : std::uint8_t { general = 1, left, centre, right, justified };
enum class VerticalAlignment : std::uint8_t { top = 1, middle, bottom, justified };
enum class BorderStyle : std::uint8_t { none, thin, medium, thick, doubled, dashed, dotted };

// The format of an object's values in reports. Attributes without a value have the default of reports.
struct ObjectFormat {
    std::optional<std::string> numberFormat{};  // also for dates; as macros write it: "#,##0.00"
    std::optional<HorizontalAlignment> horizontal{};
    std::optional<VerticalAlignment> vertical{};
    std::optional<bool> wrapsWords{};

    std::optional<std::string> fontName{};
    std::optional<std::int16_t> fontSize{};  // in points
    std::optional<bool> isBold{}, isItalic{}, isUnderlined{}, isStruckOut{};
    std::optional<Colour> textColour{};

    std::optional<Colour> shadingColour{}, background{};
    std::optional<std::uint8_t> shading{};  // as shadingNames; 0: the background alone

    std::optional<BorderStyle> leftBorder{}, rightBorder{}, topBorder{}, bottomBorder{};
    std::optional<Colour> leftColour{}, rightColour{}, topColour{}, bottomColour{};

    bool operator==(const ObjectFormat&) const = default;
    bool IsEmpty() const { return *this == ObjectFormat(); }
    void Take(const ObjectFormat& changes);        // all attributes with a value; "" and size 0 reset one
    void KeepCommon(const ObjectFormat& another);  // resets attributes that differ

    // The background, mixed with the colour of the shading. Nothing: the cell is transparent.
    std::optional<Colour> Fill() const;
};

// One side of a cell.
struct BorderSide {
    const char* name;
    std::optional<BorderStyle> ObjectFormat::*style;
    std::optional<Colour> ObjectFormat::*colour;
};
inline constexpr BorderSide borderSides[] = {
    {"top", &ObjectFormat::topBorder, &ObjectFormat::topColour},
    {"left", &ObjectFormat::leftBorder, &ObjectFormat::leftColour},
    {"bottom", &ObjectFormat::bottomBorder, &ObjectFormat::bottomColour},
    {"right", &ObjectFormat::rightBorder, &ObjectFormat::rightColour},
};

}  // namespace reporting
