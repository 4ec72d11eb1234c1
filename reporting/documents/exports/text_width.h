#pragma once

#include <string_view>

namespace reporting {

// About how wide a line of text is in an ordinary font, by the height of its letters. For formats that others
// lay out: each program has fonts of its own.
double textWidth(std::string_view text, bool isBold = false);

}  // namespace reporting
