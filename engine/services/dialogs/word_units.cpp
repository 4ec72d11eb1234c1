#include "services/dialogs/word_units.h"

#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "services/dialogs/dialog_font.h"

WordUnits::WordUnits(orxInstance& instance) : areUsed(instance.HasFlag(ORX_INSTANCE_WORD_UNITS)) {
    DialogFont font(instance);
    // With the same font for both, the units are equal.
    if (!areUsed || font.IsSystemFont()) return;
    titles = Measure(instance, nullptr, 0);
    dialogs = Measure(instance, font.Name(), font.Points());
}

WordUnits::Font WordUnits::Measure(orxInstance& instance, const char* name, int16_t points) {
    constexpr const char* letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    int32_t width = 0, height = 0;
    windowsOf(instance).measureText(name, points, letters, &width, &height);
    return {std::max((width / 26 + 1) / 2, 1), std::max(height, 1)};
}

int16_t WordUnits::X(int16_t units) const {
    if (!areUsed || units == ORX_CENTRED) return units;
    int pixels = (titles.width * units + 2) / 8;
    return int16_t((pixels * 4 + dialogs.width / 2) / dialogs.width);
}

int16_t WordUnits::Y(int16_t units) const {
    if (!areUsed || units == ORX_CENTRED) return units;
    int pixels = (titles.height * units + 6) / 12;
    return int16_t((pixels * 8 + dialogs.height / 2) / dialogs.height);
}
