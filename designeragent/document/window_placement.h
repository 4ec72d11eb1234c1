#pragma once

#include <string>

// Keys of Universe::view, which keeps the state of a universe's windows. In older files, 1, 2 and 6 have
// another meaning.
enum class UniverseView : int {
    structureLayout = 3,
    upperDrawing = 4,  // while there are two
    drawing = 5,
    firstColumns = 7,     // that scrolled tables show
    isStructureOpen = 8,  // empty: no
    integrityCheck = 9,   // its options
    universeWindow = 10,
    structureWindow = 11
};

struct Rectangle {
    int left = 0, top = 0, right = 0, bottom = 0;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return Width() <= 0 || Height() <= 0; }
    bool operator==(const Rectangle&) const = default;
};

enum class WindowState { normal, minimised, maximised };

// The place of a window in its normal state, and its present state. Places are parts of the area that holds
// the windows, so that each window keeps its share when that has another size. As text it has four numbers; a
// negative right stands for minimised, a negative bottom for maximised.
struct WindowPlacement {
    static constexpr int wholeArea = 10000;  // its width, and its height

    Rectangle place;
    WindowState state = WindowState::normal;

    static WindowPlacement FromText(const std::string& text);  // an empty place: there is none
    std::string ToText() const;

    bool operator==(const WindowPlacement&) const = default;
};
