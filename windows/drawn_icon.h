#pragma once

#include <QIcon>
#include <span>

enum class Ink { line, red, green, blue };

// A path on a grid of 18 by 18: M moves, L draws a line, Z closes and fills, O draws a circle around a point.
struct Stroke {
    Ink ink;
    const char* path;  // null: nothing
};

// Drawn in the colours of the palette, sharp at any scale. The strokes must stay as long as the icon.
QIcon drawnIcon(std::span<const Stroke> strokes);
