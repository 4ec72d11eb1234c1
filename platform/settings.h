#pragma once

#include <map>
#include <string>
#include <system_error>

// The user's settings file, orx/settings.ini in the configuration folder: sections of "key=value" lines in
// UTF-8.
namespace platform {

std::string settingsFolder();  // may not exist yet

// By key, in lower case. Empty when the file or the section is missing.
std::map<std::string, std::string> readSettings(const std::string& section);

// Gives keys of one section new values; all other lines stay as they are. A value is one line of text.
std::error_code writeSettings(const std::string& section, const std::map<std::string, std::string>& values);

}  // namespace platform
