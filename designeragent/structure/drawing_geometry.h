/*
 * Points, boxes and rounding for the drawing, in whole drawing units with y growing downwards.
 * Boxes include their edges, so a line can be a box without width or height and still meet others.
 */
#pragma once

#include <algorithm>

// A point in the drawing of tables and joins, in drawing units. By default, a grid unit has 12 of them.
struct DrawingPoint {
    int x = 0;
    int y = 0;

    DrawingPoint operator+(DrawingPoint other) const { return {x + other.x, y + other.y}; }
    DrawingPoint operator-(DrawingPoint other) const { return {x - other.x, y - other.y}; }
    bool operator==(const DrawingPoint&) const = default;
};

struct DrawingBox {
    int left = 0, top = 0, right = 0, bottom = 0;

    // Puts the corners in order, which Contains and Meets rely on.
    static DrawingBox Between(DrawingPoint one, DrawingPoint other) {
        return {std::min(one.x, other.x), std::min(one.y, other.y), std::max(one.x, other.x),
                std::max(one.y, other.y)};
    }
    DrawingPoint Centre() const { return {(left + right) / 2, (top + bottom) / 2}; }
    bool Contains(DrawingPoint point) const {
        return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
    }
    // Boxes that share just an edge or a corner meet as well.
    bool Meets(const DrawingBox& other) const {
        return left <= other.right && other.left <= right && top <= other.bottom && other.top <= bottom;
    }
    // A default box is the point (0, 0), not an empty box, so joining others to it takes in the
    // origin.
    DrawingBox With(const DrawingBox& other) const {
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    DrawingBox GrownBy(int margin) const {
        return {left - margin, top - margin, right + margin, bottom + margin};
    }
    DrawingBox MovedBy(DrawingPoint distance) const {
        return {left + distance.x, top + distance.y, right + distance.x, bottom + distance.y};
    }
    bool operator==(const DrawingBox&) const = default;
};

// Rounds a coordinate down to the grid.
constexpr int snapped(int coordinate, int gridUnit) {
    // The rest of a negative number is negative or zero. With a unit of 12, -5 has the rest -5,
    // which becomes 7, and the result is -12.
    int rest = coordinate % gridUnit;
    return coordinate - (rest < 0 ? rest + gridUnit : rest);
}

// The nearest grid point.
constexpr DrawingPoint nearestGridPoint(DrawingPoint point, int gridUnit) {
    // Halfway between two grid lines it goes up: 18 becomes 24 with a unit of 12.
    return {snapped(point.x + gridUnit / 2, gridUnit), snapped(point.y + gridUnit / 2, gridUnit)};
}
