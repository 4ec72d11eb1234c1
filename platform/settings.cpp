#include "platform/settings.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>

namespace {

std::filesystem::path SettingsFile() {
    const char* configuration = std::getenv("XDG_CONFIG_HOME");
    if (configuration && *configuration) return std::filesystem::path(configuration) / "orx/settings.ini";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/") / ".config/orx/settings.ini";
}

std::string Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r";
    std::size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

// Letter case doesn't matter in the names of sections and keys.
std::string NameIn(std::string_view text) {
    std::string name = Trim(text);
    std::ranges::transform(name, name.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return name;
}

// Quotes keep blanks around a value.
std::string Unquote(const std::string& value) {
    bool isQuoted =
        value.size() >= 2 && value.front() == value.back() && (value.front() == '"' || value.front() == '\'');
    return isQuoted ? value.substr(1, value.size() - 2) : value;
}

}  // namespace

std::map<std::string, std::string> platform::readSettings(const std::string& section) {
    std::map<std::string, std::string> settings;
    std::ifstream file(SettingsFile());
    bool isWanted = false;
    for (std::string line; std::getline(file, line);) {
        line = Trim(line);
        if (line.starts_with('[')) {
            isWanted = NameIn(std::string_view(line).substr(1, line.find(']') - 1)) == NameIn(section);
            continue;
        }
        std::size_t equals = line.find('=');
        if (!isWanted || line.starts_with(';') || equals == std::string::npos) continue;
        std::string_view text = line;
        settings.emplace(NameIn(text.substr(0, equals)), Unquote(Trim(text.substr(equals + 1))));
    }
    return settings;
}
