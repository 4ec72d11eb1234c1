#pragma once

#include <string>

// The suite's own files, in the build folder as well as installed.
namespace platform {

std::string programFolder();  // where the running program lies, and the others beside it
std::string libraryFolder();
std::string exampleFolder();  // empty: there are none

// True below the folder of the installed examples. Nobody changes these, not even who could.
bool isInstalledExample(const std::string& path);
std::string ownExampleFolder();  // in the user's documents, for copies of them
std::string placeOfExampleCopy(const std::string& path, const std::string& folder);

// An example in a copy of all of them in this folder. An earlier copy stays as it is. Throws
// std::filesystem::filesystem_error.
std::string copyOfExample(const std::string& path, const std::string& folder);

}  // namespace platform
