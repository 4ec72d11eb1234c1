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

// The same with values made from the present ones, while no other program changes them.
std::error_code changeSettings(const std::string& section,
                               const std::function<SettingValues(const SettingValues& present)>& change);

// Keeps other programs from changing files of the settings folder, which has to exist. It is held from
// reading to writing. The lock file belongs to the user alone, so that nobody else can hold it.
class SettingsLock {
public:
    SettingsLock();
    ~SettingsLock();
    SettingsLock(const SettingsLock&) = delete;
    SettingsLock& operator=(const SettingsLock&) = delete;

private:
    int file;
};

}  // namespace platform
