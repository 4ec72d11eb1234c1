#pragma once

#include <string>

// Keys of Universe::view, which keeps the state of a universe's windows.
enum class UniverseView : int {
    universeWindow = 1,
    structureWindow = 2,
    structureLayout = 3,
    upperDrawing = 4,  // while there are two
    drawing = 5,
    firstColumns = 7,     // that scrolled tables show
    isStructureOpen = 8,  // empty: no
    integrityCheck = 9    // its options
};

struct Rectangle {
    int left = 0, top = 0, right = 0, bottom = 0;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return Width() <= 0 || Height() <= 0; }
    bool operator==(const Rectangle&) const = default;
};

enum class WindowState { normal, minimised, maximised };

// The place of a window in its normal state, and its present state. As text it has four numbers; a negative
// right stands for minimised, a negative bottom for maximised.
struct WindowPlacement {
    Rectangle place;
    WindowState state = WindowState::normal;

    static WindowPlacement FromText(const std::string& text);  // an empty place: there is none
    std::string ToText() const;

    bool operator==(const WindowPlacement&) const = default;
};

// Where the universe window opens in an area of this size.
WindowPlacement placeOfUniverseWindow(const WindowPlacement& stored, int areaWidth, int areaHeight,
                                      int usualWidth);
// The structure window opens beside it.
WindowPlacement placeOfStructureWindow(const WindowPlacement& stored, int areaWidth, int areaHeight,
                                       const WindowPlacement& universeWindow);
