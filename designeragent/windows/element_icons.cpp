/*
 * Draws the small pictures for the elements of a universe and for the tables and columns of a
 * database. Each drawing is a constant list of strokes, an ink with a path, which drawnIcon turns
 * into an icon. The functions choose among the drawings and keep the icons in static locals, so
 * each is drawn once and then handed out as a copy that shares its data.
 */
#include "designeragent/windows/element_icons.h"

#include "windows/drawn_icon.h"

static constexpr Stroke classDrawing[] = {{Ink::line, "M2 15 L2 4 L7 4 L9 6 L16 6 L16 15 L2 15 M2 8 L16 8"}};
static constexpr Stroke dimensionDrawing[] = {{Ink::blue, "M9 2 L15 5.5 L15 12.5 L9 16 L3 12.5 L3 5.5 Z"}};
static constexpr Stroke detailDrawing[] = {{Ink::green, "M9 4 L15 14 L3 14 Z"}};
// Two strokes for one picture: an icon may have as many as it needs.
static constexpr Stroke measureDrawing[] = {{Ink::red, "M3 15 L3 10 L6 10 L6 15 Z M8 15 L8 6 L11 6 L11 15 Z"},
                                            {Ink::red, "M13 15 L13 2 L16 2 L16 15 Z"}};
static constexpr Stroke conditionDrawing[] = {{Ink::blue, "M2 3 L16 3 L11 9 L11 15 L7 13 L7 9 L2 3"}};
static constexpr Stroke joinDrawing[] = {
    {Ink::line, "M2 3 L7 3 L7 8 L2 8 L2 3 M11 10 L16 10 L16 15 L11 15 L11 10"}, {Ink::blue, "M7 6 L11 12"}};

static constexpr Stroke ownerDrawing[] = {
    {Ink::line, "M3 4 L15 4 L15 15 L3 15 L3 4 M3 8 L15 8 M3 11.5 L15 11.5"}};
static constexpr Stroke tableDrawing[] = {{Ink::line, "M2 4 L16 4 L16 14 L2 14 L2 4 M2 7 L16 7 M7 7 L7 14"}};
// Repeats the stroke of the plain table and adds a green one, so a change of tableDrawing shows in
// both icons. It has to come after tableDrawing.
static constexpr Stroke knownTableDrawing[] = {tableDrawing[0], {Ink::green, "M9 11 L12 14 L17 7"}};
static constexpr Stroke columnDrawing[] = {{Ink::line, "M6 9 L12 9"}};
static constexpr Stroke keyDrawing[] = {{Ink::red, "O6 9 3 M9 9 L16 9 L16 12 M13 9 L13 12"}};
// The same path as keyDrawing: only the ink tells a foreign key from a primary one, so change both
// paths together.
static constexpr Stroke foreignKeyDrawing[] = {{Ink::blue, "O6 9 3 M9 9 L16 9 L16 12 M13 9 L13 12"}};

QIcon classIcon() {
    // Drawn at the first call and not as a global, which would be drawn before main has set up the
    // application.
    static const QIcon icon = drawnIcon(classDrawing);
    return icon;
}

QIcon objectIcon(reporting::Qualification qualification) {
    // The first call draws all three, whichever is asked for.
    static const QIcon dimension = drawnIcon(dimensionDrawing);
    static const QIcon detail = drawnIcon(detailDrawing);
    static const QIcon measure = drawnIcon(measureDrawing);
    switch (qualification) {
        case reporting::Qualification::detail: return detail;
        case reporting::Qualification::measure: return measure;
        // Leaves the switch for the return below. Without a default, compilers can warn when a
        // qualification is added but not handled here.
        case reporting::Qualification::dimension: break;
    }
    return dimension;
}

QIcon conditionIcon() {
    static const QIcon icon = drawnIcon(conditionDrawing);
    return icon;
}

QIcon joinIcon() {
    static const QIcon icon = drawnIcon(joinDrawing);
    return icon;
}

QIcon ownerIcon() {
    static const QIcon icon = drawnIcon(ownerDrawing);
    return icon;
}

QIcon tableIcon(bool isKnown) {
    static const QIcon unknown = drawnIcon(tableDrawing), known = drawnIcon(knownTableDrawing);
    return isKnown ? known : unknown;
}

QIcon columnIcon(reporting::ColumnKey key) {
    static const QIcon usual = drawnIcon(columnDrawing), primary = drawnIcon(keyDrawing),
                       foreign = drawnIcon(foreignKeyDrawing);
    if (key == reporting::ColumnKey::primary) return primary;
    // Whatever is neither a primary nor a foreign key gets the usual icon.
    return key == reporting::ColumnKey::foreign ? foreign : usual;
}
