#pragma once

#include <functional>
#include <map>
#include <string>
#include <system_error>

// The user's settings file, orx/settings.ini in the configuration folder: sections of "key=value" lines in
// UTF-8.
namespace platform {

std::string settingsFolder();            // may not exist yet
std::error_code createSettingsFolder();  // nobody else may enter it

using SettingValues = std::map<std::string, std::string>;  // by key

// The keys are in lower case. Empty when the file or the section is missing.
SettingValues readSettings(const std::string& section);

// Gives keys of one section new values; all other lines stay as they are. A value is one line of text.
std::error_code writeSettings(const std::string& section, const SettingValues& values);

// The same with values that follow from the present ones, which no other program changes meanwhile.
std::error_code changeSettings(const std::string& section,
                               const std::function<SettingValues(const SettingValues& present)>& change);

}  // namespace platform
