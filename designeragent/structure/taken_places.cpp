/*
 * Looks for room by trying a limited set of left edges and, at each, going down the boxes that are
 * in the way. The boxes stay sorted by their upper edges, on which FreeHeight relies. NearestFree
 * combines both steps and compares places by horizontal plus vertical distance.
 */
#include "designeragent/structure/taken_places.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

TakenPlaces::TakenPlaces(std::vector<DrawingBox> taken, int unit) : gridUnit(unit), boxes(std::move(taken)) {
    std::ranges::sort(boxes, {}, &DrawingBox::top);
}

void TakenPlaces::Add(const DrawingBox& box) {
    boxes.insert(std::ranges::upper_bound(boxes, box.top, {}, &DrawingBox::top), box);
}

std::vector<int> TakenPlaces::ColumnsFor(int width) const {
    std::vector<int> columns;
    for (const DrawingBox& box : boxes) {
        // With unit 10, width 50 and a box from 100 to 201, the edges are 100, 250 and 10.
        for (int x : {box.left, box.right + Gap() + gridUnit - 1, box.left - Gap() - width}) {
            if (x >= gridUnit) columns.push_back(snapped(x, gridUnit));
        }
    }
    std::ranges::sort(columns);
    columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
    return columns;
}

int TakenPlaces::FreeHeight(int x, const DrawingBox& size, int wish) const {
    int free = gridUnit;
    std::optional<int> above;
    for (const DrawingBox& box : boxes) {
        if (box.right + Gap() <= x || x + size.right + Gap() <= box.left) continue;
        int lowest = snapped(box.top - gridUnit - size.bottom, gridUnit);
        // The wish lies in or above this room. Later boxes begin no higher, so they can't block
        // it.
        if (free <= lowest && wish <= lowest) break;
        if (free <= lowest) above = lowest;
        free = std::max(free, snapped(box.bottom + 2 * gridUnit - 1, gridUnit));
    }
    int below = std::max(free, wish);
    // With unit 10, height 30, wish 90 and a box from 100 to 151, 60 is free above and 170 below,
    // so 60 wins. A tie goes below.
    return above && wish - *above < below - wish ? *above : below;
}

DrawingPoint TakenPlaces::NearestFree(const DrawingBox& wish) const {
    DrawingBox size = wish.MovedBy({-wish.left, -wish.top});
    std::vector<int> columns = ColumnsFor(size.right);
    columns.push_back(std::max(wish.left, gridUnit));
    auto placeIn = [&](int x) { return DrawingPoint{x, FreeHeight(x, size, wish.top)}; };
    auto distance = [&](DrawingPoint place) {
        return std::abs(place.x - wish.left) + std::abs(place.y - wish.top);
    };
    DrawingPoint nearest = placeIn(columns.back());
    for (int x : columns) {
        // The sideways distance alone is already too long, whatever the height.
        if (std::abs(x - wish.left) >= distance(nearest)) continue;
        DrawingPoint place = placeIn(x);
        if (distance(place) < distance(nearest)) nearest = place;
    }
    return nearest;
}
