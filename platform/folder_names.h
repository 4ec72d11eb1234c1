#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The names in a folder that differ from an engine's text in upper and lower case at most. A name with
// characters that such texts lack has question marks for them. The folder is listed once, as long as the
// system tells of its changes.
std::vector<std::string> namesLike(const std::string& folder, std::string_view engineText);

}  // namespace platform
