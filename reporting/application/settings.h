#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <system_error>

namespace reporting {

// Typed values of one section of the user's settings file. Changes are kept here until Save.
class Settings {
public:
    explicit Settings(const std::string& settingsSection);  // as the file has them now

    std::optional<std::int64_t> Number(const std::string& key) const;  // nothing: missing or no number
    std::optional<std::string> Text(const std::string& key) const;
    void Set(const std::string& key, std::int64_t value);
    void Set(const std::string& key, const std::string& value);  // a single line

    void Encrypt(const std::string& key);  // unless the value is encrypted already

    // Writes only what was set here, so that programs running side by side keep each other's settings.
    std::error_code Save();

private:
    std::string section;
    std::map<std::string, std::string> values;   // by keys in lower case
    std::map<std::string, std::string> changed;  // by keys as written
};

}  // namespace reporting
