#pragma once

#include <string>

// The paper of a universe, in 1/1440 inch, as its user has chosen it.
struct PageSetup {
    int width = 11906, height = 16838;  // A4
    int left = 850, top = 850, right = 850, bottom = 850;

    static constexpr int unitsPerInch = 1440, unitsPerPoint = 20;
    static constexpr int edgeHeight = 500;  // of the header and of the footer

    int ContentWidth() const { return width - left - right; }
    int ContentHeight() const { return height - top - bottom - 2 * edgeHeight; }
    bool HasRoom() const;      // for content
    void RequireRoom() const;  // throws a runtime_error when there is none

    // A text without a page that has room for content gives the usual one.
    static PageSetup FromText(const std::string& text, const PageSetup& usual);
    std::string ToText() const;

    bool operator==(const PageSetup&) const = default;
};

// How many pages the drawing covers. It is printed at 96 units per inch.
struct DrawingPages {
    DrawingPages(const PageSetup& paper, int drawingWidth, int drawingHeight);

    static constexpr int unitLength = PageSetup::unitsPerInch / 96;
    int pageWidth, pageHeight;  // in units of the drawing
    int across, down;

    int Count() const { return across * down; }
};
