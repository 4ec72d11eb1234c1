/*
 * Gives the JSON codec of fields_text.h what it needs for formats: the range of each enumeration
 * and the saved names of the members of Colour and ObjectFormat. The codec finds the functions by
 * the type of their argument and the lists by specialisation.
 */
#pragma once

#include "reporting/universe/fields_text.h"
#include "reporting/universe/object_format.h"

// The names under which formats stand in universes and documents.
namespace reporting {

constexpr HorizontalAlignment largest(HorizontalAlignment) {
    return HorizontalAlignment::justified;
}
// Replaces the template that would begin the range at 0; a code below this value is refused on
// reading.
constexpr HorizontalAlignment smallest(HorizontalAlignment) {
    return HorizontalAlignment::general;
}
constexpr VerticalAlignment smallest(VerticalAlignment) {
    return VerticalAlignment::top;
}
constexpr VerticalAlignment largest(VerticalAlignment) {
    return VerticalAlignment::justified;
}
// A border style has no `smallest` here, so its range begins at 0.
constexpr BorderStyle largest(BorderStyle) {
    return BorderStyle::dotted;
}

template <>
inline constexpr auto fieldsOf<Colour> = std::tuple(Field{"red", &Colour::red},
                                                    Field{"green", &Colour::green},
                                                    Field{"blue", &Colour::blue},
                                                    Field{"isAutomatic", &Colour::isAutomatic});

// The strings are what saved texts contain, and some differ from the members, as "size" for
// fontSize. A member can be renamed freely, but under a changed string old values would be skipped
// as unknown and fall back to their defaults.
template <>
inline constexpr auto fieldsOf<ObjectFormat> = std::tuple(
    Field{"number", &ObjectFormat::numberFormat}, Field{"horizontal", &ObjectFormat::horizontal},
    Field{"vertical", &ObjectFormat::vertical}, Field{"wrapsWords", &ObjectFormat::wrapsWords},
    Field{"font", &ObjectFormat::fontName}, Field{"size", &ObjectFormat::fontSize},
    Field{"isBold", &ObjectFormat::isBold}, Field{"isItalic", &ObjectFormat::isItalic},
    Field{"isUnderlined", &ObjectFormat::isUnderlined}, Field{"isStruckOut", &ObjectFormat::isStruckOut},
    Field{"colour", &ObjectFormat::textColour}, Field{"shadingColour", &ObjectFormat::shadingColour},
    Field{"background", &ObjectFormat::background}, Field{"shading", &ObjectFormat::shading},
    Field{"leftBorder", &ObjectFormat::leftBorder}, Field{"rightBorder", &ObjectFormat::rightBorder},
    Field{"topBorder", &ObjectFormat::topBorder}, Field{"bottomBorder", &ObjectFormat::bottomBorder},
    Field{"leftColour", &ObjectFormat::leftColour}, Field{"rightColour", &ObjectFormat::rightColour},
    Field{"topColour", &ObjectFormat::topColour}, Field{"bottomColour", &ObjectFormat::bottomColour});

}  // namespace reporting
