/*
 * Writes a window's place and state as four numbers and reads them back. Both methods must agree
 * on the signs that carry the state.
 */
#include "designeragent/document/window_placement.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

WindowPlacement WindowPlacement::FromText(const std::string& text) {
    std::istringstream numbers(text);
    auto next = [&numbers] {
        int number = 0;
        // A failed read gives 0, and so do those after it, so an empty text ends as an empty
        // place.
        numbers >> number;
        return std::clamp(number, -wholeArea, wholeArea);
    };
    const int left = next(), top = next(), right = next(), bottom = next();
    WindowPlacement placement{{left, top, std::abs(right), std::abs(bottom)}};
    // "0 0 -5000 6000" becomes a minimised window with right 5000. Minimised wins if both are
    // negative.
    if (right < 0)
        placement.state = WindowState::minimised;
    else if (bottom < 0)
        placement.state = WindowState::maximised;
    return placement;
}

std::string WindowPlacement::ToText() const {
    std::ostringstream text;
    text << place.left << ' ' << place.top << ' '
         << (state == WindowState::minimised ? -place.right : place.right) << ' '
         << (state == WindowState::maximised ? -place.bottom : place.bottom);
    return text.str();
}
