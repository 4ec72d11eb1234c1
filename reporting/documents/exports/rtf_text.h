#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The text as it stands in a document for word processors.
std::string escapedRtf(std::string_view text);

}  // namespace reporting
