#include "designeragent/document/window_placement.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

WindowPlacement WindowPlacement::FromText(const std::string& text) {
    Rectangle stored;
    std::istringstream numbers(text);
    if (!(numbers >> stored.left >> stored.top >> stored.right >> stored.bottom)) return {};
    WindowPlacement placement{stored};
    if (stored.right < 0) {
        placement.state = WindowState::minimised;
    } else if (stored.bottom < 0) {
        placement.state = WindowState::maximised;
    }
    placement.place.right = std::abs(stored.right);
    placement.place.bottom = std::abs(stored.bottom);
    return placement;
}

std::string WindowPlacement::ToText() const {
    std::ostringstream text;
    text << place.left << ' ' << place.top << ' '
         << (state == WindowState::minimised ? -place.right : place.right) << ' '
         << (state == WindowState::maximised ? -place.bottom : place.bottom);
    return text.str();
}

static constexpr int leastSize = 48;

// The stored place may come from a larger screen.
static void fitInto(int area, int& start, int& end) {
    if (end > area && area - start < leastSize) start = 0;
    end = std::min(end, area);
}

WindowPlacement placeOfUniverseWindow(const WindowPlacement& stored, int areaWidth, int areaHeight,
                                      int usualWidth) {
    if (stored.place.IsEmpty()) return {{0, 0, std::min(usualWidth, areaWidth), areaHeight}};
    WindowPlacement shown = stored;
    fitInto(areaWidth, shown.place.left, shown.place.right);
    fitInto(areaHeight, shown.place.top, shown.place.bottom);
    return shown;
}

WindowPlacement placeOfStructureWindow(const WindowPlacement& stored, int areaWidth, int areaHeight,
                                       const WindowPlacement& universeWindow) {
    if (!stored.place.IsEmpty()) return placeOfUniverseWindow(stored, areaWidth, areaHeight, 0);
    Rectangle place{0, 0, areaWidth, areaHeight};
    if (universeWindow.state == WindowState::normal) {
        place.left = std::clamp(universeWindow.place.right, 0, std::max(0, areaWidth - leastSize));
        place.top = universeWindow.place.top;
        place.bottom = universeWindow.place.bottom;
    }
    return {place};
}
