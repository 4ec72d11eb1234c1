/*
 * Writes the window layout and the drawing view as numbers separated by spaces and reads them
 * back, so ToText and FromText must keep the same order.
 */
#include "designeragent/structure/structure_layout.h"

#include <algorithm>
#include <sstream>

StructureLayout StructureLayout::FromText(const std::string& text) {
    StructureLayout layout;
    std::istringstream numbers(text);
    numbers >> layout.areListsShown >> layout.upperHeight >> layout.lowerHeight;
    for (int& width : layout.listWidths) numbers >> width;
    // A missing number or a word makes the stream fail. The defaults then replace everything,
    // including the numbers that were read before.
    bool isDamaged = !numbers || layout.upperHeight < 0 || layout.lowerHeight < 0 ||
                     std::ranges::min(layout.listWidths) < 0;
    return isDamaged ? StructureLayout() : layout;
}

std::string StructureLayout::ToText() const {
    std::ostringstream text;
    text << areListsShown << ' ' << upperHeight << ' ' << lowerHeight;
    for (int width : listWidths) text << ' ' << width;
    return text.str();
}

DrawingView DrawingView::FromText(const std::string& text) {
    DrawingView view;
    std::istringstream numbers(text);
    numbers >> view.zoom >> view.x >> view.y >> view.caretX >> view.caretY;
    if (!numbers || view.x < 0 || view.y < 0 || view.caretX < 0 || view.caretY < 0) return {};
    // A zoom out of range is only limited, 11 to 8 for example, while a negative position discards
    // the whole text.
    view.zoom = std::clamp(view.zoom, 0, largestZoom);
    return view;
}

std::string DrawingView::ToText() const {
    std::ostringstream text;
    text << zoom << ' ' << x << ' ' << y << ' ' << caretX << ' ' << caretY;
    return text.str();
}
