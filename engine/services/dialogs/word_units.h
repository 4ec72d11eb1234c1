#pragma once

#include "core/orx.h"

// Converts positions and sizes of dialogs that were designed for Word 6, whose units differ. Only for hosts
// that have set ORX_INSTANCE_WORD_UNITS.
class WordUnits {
public:
    explicit WordUnits(orxInstance& instance);

    int16_t X(int16_t units) const;
    int16_t Y(int16_t units) const;

private:
    struct Font {
        int width = 6;  // the average of its characters, in pixels
        int height = 13;
    };
    static Font Measure(orxInstance& instance, const char* name, int16_t points);

    bool areUsed;
    Font titles, dialogs;  // the system's font and that of the dialogs
};
