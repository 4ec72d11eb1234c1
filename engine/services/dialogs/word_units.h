#pragma once

#include "core/orx.h"

// Places and sizes of dialogs that were laid out for Word 6, which counts in other units than macros do. They
// stay as they are unless the host set ORX_INSTANCE_WORD_UNITS.
class WordUnits {
public:
    explicit WordUnits(orxInstance& instance);

    int16_t X(int16_t units) const;
    int16_t Y(int16_t units) const;

private:
    struct Font {
        int width = 6;  // the average of its letters, in pixels
        int height = 13;
    };
    static Font Measure(orxInstance& instance, const char* name, int16_t points);

    bool areUsed;
    Font titles, dialogs;  // the system's font and that of the dialogs
};
