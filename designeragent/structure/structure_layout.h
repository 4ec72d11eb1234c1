#pragma once

#include <array>
#include <string>

// How the structure window is divided. Universes keep it as text; a damaged text gives the default layout.
struct StructureLayout {
    bool areListsShown = false;
    int upperHeight = 0;  // of the lists or of a second view; 0: there is only one
    int lowerHeight = 0;
    std::array<int, 3> listWidths{};  // of tables, joins and contexts; 0: as usual

    static StructureLayout FromText(const std::string& text);
    std::string ToText() const;

    bool operator==(const StructureLayout&) const = default;
};

// What a view of the drawing shows.
struct DrawingView {
    int zoom = usualZoom;
    int x = 0, y = 0;  // of the upper left corner, in the units of the drawing
    int caretX = 12, caretY = 12;

    // At the usual step a grid unit is as high as a line of the system's font.
    static constexpr int largestZoom = 8, usualZoom = 6;

    static DrawingView FromText(const std::string& text);
    std::string ToText() const;

    bool operator==(const DrawingView&) const = default;
};
