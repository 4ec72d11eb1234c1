#pragma once

#include <map>
#include <string>

// The user's settings file, orx/settings.ini in the configuration folder: sections of "key=value" lines in
// UTF-8.
namespace platform {

// By key, in lower case. Empty when the file or the section is missing.
std::map<std::string, std::string> readSettings(const std::string& section);

}  // namespace platform
