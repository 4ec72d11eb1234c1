#pragma once

#include <string>

namespace platform {

// A whole path as it is called from the folder, when the file lies there or below, also behind symbolic
// links. Others stay whole.
std::string nameFromFolder(const std::string& path, const std::string& folder);

}  // namespace platform
