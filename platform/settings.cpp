#include "platform/settings.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include <vector>

#include "platform/file_replacement.h"
#include "platform/files.h"

namespace {

std::string SettingsFile() {
    return platform::settingsFolder() + "/settings.ini";
}

// Whoever changes the file reads it first, and nobody else may write it in between.
class OnlyWriter {
public:
    OnlyWriter() : folder(open(platform::settingsFolder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        while (flock(folder, LOCK_EX) != 0 && errno == EINTR) continue;
    }
    ~OnlyWriter() {
        if (folder >= 0) close(folder);
    }
    OnlyWriter(const OnlyWriter&) = delete;
    OnlyWriter& operator=(const OnlyWriter&) = delete;

private:
    int folder;
};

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

// Blanks and quotes at the ends of a value are kept by quotes around it.
std::string Quote(const std::string& value) {
    return Unquote(value) == value && Trim(value) == value ? value : '"' + value + '"';
}

std::string KeyIn(const std::string& line) {
    std::size_t equals = line.find('=');
    return equals == std::string::npos || Trim(line).starts_with(';') ? "" : NameIn(line.substr(0, equals));
}

bool IsHeading(const std::string& line) {
    return Trim(line).starts_with('[');
}

std::string SectionIn(const std::string& heading) {
    std::string text = Trim(heading);
    return NameIn(std::string_view(text).substr(1, text.find(']') - 1));
}

std::vector<std::string> LinesIn(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        std::size_t end = std::min(text.find('\n'), text.size());
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

platform::SettingValues ValuesIn(const std::vector<std::string>& lines, const std::string& section) {
    platform::SettingValues settings;
    bool isWanted = false;
    for (const std::string& line : lines) {
        if (IsHeading(line)) {
            isWanted = SectionIn(line) == NameIn(section);
        } else if (std::string key = KeyIn(line); isWanted && !key.empty()) {
            settings.emplace(key, Unquote(Trim(std::string_view(line).substr(line.find('=') + 1))));
        }
    }
    return settings;
}

void SetValue(std::vector<std::string>& lines, const std::string& section, const std::string& key,
              const std::string& value) {
    auto isWanted = [&](const std::string& line) {
        return IsHeading(line) && SectionIn(line) == NameIn(section);
    };
    if (std::ranges::none_of(lines, isWanted)) lines.push_back('[' + section + ']');
    auto first = std::ranges::find_if(lines, isWanted) + 1;
    auto last = std::find_if(first, lines.end(), IsHeading);
    auto isItsLine = [name = NameIn(key)](const std::string& text) { return KeyIn(text) == name; };
    auto line = std::find_if(first, last, isItsLine);
    if (line == last) {
        while (line != first && Trim(line[-1]).empty()) --line;
        line = lines.insert(line, "");
    }
    *line = key + '=' + Quote(value);
}

}  // namespace

std::string platform::settingsFolder() {
    const char* configuration = std::getenv("XDG_CONFIG_HOME");
    if (configuration && *configuration) return configuration + std::string("/orx");
    const char* home = std::getenv("HOME");
    return (home ? home : "") + std::string("/.config/orx");
}

platform::SettingValues platform::readSettings(const std::string& section) {
    return ValuesIn(LinesIn(readWholeFile(SettingsFile()).value_or("")), section);
}

std::error_code platform::writeSettings(const std::string& section, const SettingValues& values) {
    return changeSettings(section, [&](const SettingValues&) { return values; });
}

std::error_code platform::changeSettings(
    const std::string& section, const std::function<SettingValues(const SettingValues& present)>& change) {
    std::error_code failure;
    std::filesystem::create_directories(settingsFolder(), failure);
    if (failure) return failure;
    OnlyWriter lock;
    std::optional<std::string> former = readFileIfAny(SettingsFile());
    if (!former) return std::make_error_code(std::errc::io_error);  // what can't be read would be lost

    std::vector<std::string> lines = LinesIn(*former);
    for (const auto& [key, value] : change(ValuesIn(lines, section))) {
        if (value.find_first_of("\r\n") != std::string::npos)
            return std::make_error_code(std::errc::invalid_argument);
        SetValue(lines, section, key, value);
    }
    std::string text;
    for (const std::string& line : lines) text += line + '\n';
    return text == *former ? std::error_code() : replaceFile(SettingsFile(), text);
}
