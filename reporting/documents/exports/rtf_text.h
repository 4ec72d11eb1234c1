#pragma once

#include <string>
#include <string_view>

namespace mavik {

// The text as it stands in a document for word processors.
std::string escapedRtf(std::string_view text);

}  // namespace mavik
