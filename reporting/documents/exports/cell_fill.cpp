/*
 * Mixes the shading colour into the background by the percentage that belongs to the shading code,
 * giving one plain colour. Automatic or unset colours count as black on white.
 */
#include "reporting/documents/exports/cell_fill.h"

namespace reporting {

std::optional<Colour> cellFill(const ObjectFormat& format) {
    constexpr int shares[] = {0, 100, 90, 75, 60, 50, 40, 25, 10}, shareOfLines = 25;  // in percent
    const std::size_t shading = format.shading.value_or(0);
    if (!format.background && shading == 0) return std::nullopt;
    Colour back = format.background.value_or(Colour{.isAutomatic = true});
    Colour front = format.shadingColour.value_or(Colour{.isAutomatic = true});
    if (back.isAutomatic) back = {255, 255, 255};
    if (front.isAutomatic) front = {0, 0, 0};
    const int share = shading < std::size(shares) ? shares[shading] : shareOfLines;
    auto mixed = [&](int one, int other) {
        // Whole numbers, rounded down: code 2 has a share of 90, so black on white gives (0 * 90 +
        // 255 * 10) / 100 = 25.
        return std::uint8_t((one * share + other * (100 - share)) / 100);
    };
    return Colour{mixed(front.red, back.red), mixed(front.green, back.green), mixed(front.blue, back.blue)};
}

}  // namespace reporting
