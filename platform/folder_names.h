#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The entries of a folder whose names equal the engine's text but for letter case. A character that such
// texts lack counts as a question mark. The folder is read once, and then followed by inotify: listing it for
// each new file would make macros slow that write thousands.
std::vector<std::string> namesLike(const std::string& folder, std::string_view engineText);

}  // namespace platform
