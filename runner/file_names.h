#pragma once

#include <string>

// Parts of the paths of macros, with either separator.

bool hasExtension(const std::string& path);
// The text with another extension, or with one when it had none.
std::string replaceExtension(const std::string& path, const std::string& extension);
std::string fileNameOf(const std::string& path);
std::string folderOf(const std::string& path);  // with its last separator
