#pragma once

#include <string>

#include "core/orx.h"

// The font of an instance's dialogs. The engine's defaults, "Helv" and 8 points, mean the system's font. A
// host can set another one.
class DialogFont {
public:
    explicit DialogFont(orxInstance& instance);

    bool IsSystemFont() const { return isSystemFont; }
    // For the window hooks
    const char* Name() const { return isSystemFont ? nullptr : name.c_str(); }
    int16_t Points() const { return points; }

private:
    std::string name;
    int16_t points;
    bool isSystemFont;
};
