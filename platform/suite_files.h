#pragma once

#include <string>

// The suite's own files, in the build folder as well as installed.
namespace platform {

std::string programFolder();  // where the running program lies, and the others beside it
std::string libraryFolder();
std::string exampleFolder();  // empty: there are none

// Whether the file lies in the folder of installed examples, which are never written to.
bool isInstalledExample(const std::string& path);
std::string ownExampleFolder();  // in the user's documents, for copies of them
std::string placeOfExampleCopy(const std::string& path, const std::string& folder);

// Copies all examples into the folder, without replacing files there, and returns the copy of this one.
// Throws std::filesystem::filesystem_error.
std::string copyOfExample(const std::string& path, const std::string& folder);

}  // namespace platform
