#include "reporting/documents/exports/cell_fill.h"

#include "reporting/universe/format_names.h"

namespace reporting {

std::optional<Colour> cellFill(const ObjectFormat& format) {
    constexpr Colour black{}, white{255, 255, 255};
    Colour back = format.background.value_or(Colour{.isAutomatic = true});
    Colour front = format.shadingColour.value_or(Colour{.isAutomatic = true});
    if (back.isAutomatic) back = white;
    if (front.isAutomatic) front = black;
    std::size_t shading = format.shading.value_or(0);
    bool isMixed = shading > 0 && shading < shadingShares.size();
    if (!isMixed) return format.background ? std::optional(back) : std::nullopt;
    int share = shadingShares[shading];
    auto mixed = [&](int one, int other) {
        return std::uint8_t((one * share + other * (100 - share)) / 100);
    };
    return Colour{mixed(front.red, back.red), mixed(front.green, back.green), mixed(front.blue, back.blue)};
}

}  // namespace reporting
