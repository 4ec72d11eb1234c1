#include "designeragent/windows/element_icons.h"

#include "windows/drawn_icon.h"

static constexpr Stroke classDrawing[] = {{Ink::line, "M2 15 L2 4 L7 4 L9 6 L16 6 L16 15 L2 15 M2 8 L16 8"}};
static constexpr Stroke dimensionDrawing[] = {{Ink::blue, "M9 2 L15 5.5 L15 12.5 L9 16 L3 12.5 L3 5.5 Z"}};
static constexpr Stroke detailDrawing[] = {{Ink::green, "M9 4 L15 14 L3 14 Z"}};
static constexpr Stroke measureDrawing[] = {{Ink::red, "M3 15 L3 10 L6 10 L6 15 Z M8 15 L8 6 L11 6 L11 15 Z"},
                                            {Ink::red, "M13 15 L13 2 L16 2 L16 15 Z"}};
static constexpr Stroke conditionDrawing[] = {{Ink::blue, "M2 3 L16 3 L11 9 L11 15 L7 13 L7 9 L2 3"}};

QIcon classIcon() {
    static const QIcon icon = drawnIcon(classDrawing);
    return icon;
}

QIcon objectIcon(mavik::Qualification qualification) {
    static const QIcon dimension = drawnIcon(dimensionDrawing);
    static const QIcon detail = drawnIcon(detailDrawing);
    static const QIcon measure = drawnIcon(measureDrawing);
    switch (qualification) {
        case mavik::Qualification::detail: return detail;
        case mavik::Qualification::measure: return measure;
        case mavik::Qualification::dimension: break;
    }
    return dimension;
}

QIcon conditionIcon() {
    static const QIcon icon = drawnIcon(conditionDrawing);
    return icon;
}
