#pragma once

#include <string_view>

namespace reporting {

// Whether its first letter is one of Arabic, Hebrew or another script that is read from the right.
bool isRightToLeft(std::string_view text);

}  // namespace reporting
