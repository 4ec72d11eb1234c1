#pragma once

#include <string>

// The suite's own files, in the build folder as well as installed.
namespace platform {

std::string programFolder();  // where the running program lies, and the others beside it
std::string exampleFolder();  // empty: there are none

// True for a file among the examples that this user can't change, as when the suite is installed.
bool isFixedExample(const std::string& path);

// Such a file in a copy of all examples in this folder. An earlier copy stays as it is. Throws
// std::filesystem::filesystem_error.
std::string copyOfExample(const std::string& path, const std::string& folder);

}  // namespace platform
