#pragma once

#include <string>

namespace platform {

// The relative path from the folder to a file in it or below. Other paths stay absolute.
std::string nameFromFolder(const std::string& path, const std::string& folder);

}  // namespace platform
