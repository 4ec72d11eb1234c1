/*
 * Merges object formats and works out the fill colour of a cell. Take and KeepCommon go through
 * the list of fields of ObjectFormat, so an attribute in that list needs no code of its own here.
 */
#include "reporting/universe/object_format.h"

#include <array>
#include <tuple>

#include "reporting/universe/format_fields.h"

namespace reporting {

// Calls use(member) for each attribute of a format.
template <class Use>
static void forEachAttribute(Use use) {
    std::apply([&](const auto&... fields) { (use(fields.member), ...); }, fieldsOf<ObjectFormat>);
}

void ObjectFormat::Take(const ObjectFormat& changes) {
    forEachAttribute([&](auto member) {
        // Tests whether there is a value, not what it is: isBold = false is taken over too.
        if (changes.*member) this->*member = changes.*member;
    });
    // The markers for a reset were copied above like other values and are cleared only now.
    if (numberFormat == "") numberFormat.reset();
    if (fontName == "") fontName.reset();
    if (fontSize == 0) fontSize.reset();
}

void ObjectFormat::KeepCommon(const ObjectFormat& another) {
    forEachAttribute([&](auto member) {
        // A value on one side only is a difference too.
        if (this->*member != another.*member) (this->*member).reset();
    });
}

std::optional<Colour> ObjectFormat::Fill() const {
    constexpr std::array shares = {0, 100, 90, 75, 60, 50, 40, 25, 10};  // in percent, as shadingNames
    constexpr int shareOfLines = 25;                                     // shadings with lines become plain
    const std::size_t number = shading.value_or(0);
    if (!background && number == 0) return std::nullopt;
    Colour back = background.value_or(Colour{.isAutomatic = true});
    Colour front = shadingColour.value_or(Colour{.isAutomatic = true});
    if (back.isAutomatic) back = {255, 255, 255};
    if (front.isAutomatic) front = {0, 0, 0};
    // Numbers from 9 on lie beyond the table and count as lines.
    const int share = number < shares.size() ? shares[number] : shareOfLines;
    auto mixed = [share](int frontPart, int backPart) {
        // Black at 50 percent on white gives 255 * 50 / 100 = 127, rounded down.
        return std::uint8_t((frontPart * share + backPart * (100 - share)) / 100);
    };
    return Colour{mixed(front.red, back.red), mixed(front.green, back.green), mixed(front.blue, back.blue)};
}

}  // namespace reporting
