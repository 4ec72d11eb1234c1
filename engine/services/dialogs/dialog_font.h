#pragma once

#include <string>

#include "core/orx.h"

// The font that an instance's dialogs are drawn with. The engine's own texts, "Helv" and 8 points, stand for
// the system's font; a host that sets others gets that font.
class DialogFont {
public:
    explicit DialogFont(orxInstance& instance);

    bool IsSystemFont() const { return isSystemFont; }
    // As the window hooks take them
    const char* Name() const { return isSystemFont ? nullptr : name.c_str(); }
    int16_t Points() const { return points; }

private:
    std::string name;
    int16_t points;
    bool isSystemFont;
};
