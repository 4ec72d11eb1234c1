/*
 * Reads and changes one section of an INI file by splitting the text into lines, and edits those
 * lines in place so that comments, order and other sections survive. Reading turns the lines into
 * a map and takes no lock. A change creates the folder, takes the lock, reads the file, has a
 * callback make new values from the present ones and replaces the file if its text differs. The
 * folder has to come before the lock, whose file lies in it.
 */
#include "platform/settings.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include <vector>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/text_parts.h"
#include "platform/user.h"

namespace {

std::string settingsFile() {
    return platform::settingsFolder() + "/settings.ini";
}

// The name of a section or key in lower case.
std::string nameIn(std::string_view text) {
    std::string name(platform::trimmed(text));
    std::ranges::transform(name, name.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return name;
}

// The value without the quotes around it, which keep its blanks.
std::string unquote(std::string_view value) {
    // The size is checked so that a lone quote isn't taken for both the opening and the closing
    // one.
    bool isQuoted =
        value.size() >= 2 && value.front() == value.back() && (value.front() == '"' || value.front() == '\'');
    return std::string(isQuoted ? value.substr(1, value.size() - 2) : value);
}

std::string quote(const std::string& value) {
    // Quotes just what reading would alter. A value 'a' that has quotes of its own is stored as
    // "'a'", and unquote takes off the outer pair only.
    return unquote(value) == value && platform::trimmed(value) == value ? value : '"' + value + '"';
}

std::string keyIn(const std::string& line) {
    // The first equals sign divides the line: a=b=c has the key a and the value b=c.
    std::size_t equals = line.find('=');
    return equals == std::string::npos || platform::trimmed(line).starts_with(';')
               ? ""
               : nameIn(line.substr(0, equals));
}

bool isHeading(const std::string& line) {
    return platform::trimmed(line).starts_with('[');
}

std::string sectionIn(const std::string& heading) {
    std::string_view text = platform::trimmed(heading);
    // In [Main] the bracket is at 5, so 4 characters are taken. Without a closing bracket, npos -
    // 1 takes all the rest.
    return nameIn(text.substr(1, text.find(']') - 1));
}

std::vector<std::string> linesIn(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) lines.emplace_back(platform::takeUntil(text, "\n"));
    return lines;
}

platform::SettingValues valuesIn(const std::vector<std::string>& lines, const std::string& section) {
    platform::SettingValues settings;
    bool isWanted = false;
    for (const std::string& line : lines) {
        if (isHeading(line)) {
            isWanted = sectionIn(line) == nameIn(section);
        } else if (std::string key = keyIn(line); isWanted && !key.empty()) {
            // The first of several equal keys counts, since emplace doesn't overwrite. setValue
            // changes the first one too, so a new value is the one that is read.
            settings.emplace(key,
                             unquote(platform::trimmed(std::string_view(line).substr(line.find('=') + 1))));
        }
    }
    return settings;
}

void setValue(std::vector<std::string>& lines, const std::string& section, const std::string& key,
              const std::string& value) {
    auto isWanted = [&](const std::string& line) {
        return isHeading(line) && sectionIn(line) == nameIn(section);
    };
    if (std::ranges::none_of(lines, isWanted)) lines.push_back('[' + section + ']');
    // Searched anew, as push_back may have moved the lines. The heading exists by now, so the step
    // past it is valid.
    auto first = std::ranges::find_if(lines, isWanted) + 1;
    auto last = std::find_if(first, lines.end(), isHeading);
    auto isItsLine = [name = nameIn(key)](const std::string& text) { return keyIn(text) == name; };
    auto line = std::find_if(first, last, isItsLine);
    // A new key goes above the blank lines that end the section, so these still separate it from
    // the next heading.
    if (line == last) {
        while (line != first && platform::trimmed(line[-1]).empty()) --line;
        line = lines.insert(line, "");
    }
    *line = key + '=' + quote(value);
}

}  // namespace

std::string platform::settingsFolder() {
    const char* configuration = std::getenv("XDG_CONFIG_HOME");
    if (configuration && *configuration) return configuration + std::string("/orx");
    return homeFolder() + "/.config/orx";
}

std::error_code platform::createSettingsFolder() {
    std::error_code failure;
    const std::string folder = settingsFolder();
    std::filesystem::create_directories(std::filesystem::path(folder).parent_path(), failure);
    // create_directories makes the parents only. The last folder is made by mkdir, which closes it
    // to others from the start; one that exists already is no failure.
    if (!failure && mkdir(folder.c_str(), S_IRWXU) != 0 && !std::filesystem::is_directory(folder))
        failure = {errno, std::generic_category()};
    return failure;
}

platform::SettingValues platform::readSettings(const std::string& section) {
    return valuesIn(linesIn(readWholeFile(settingsFile()).value_or("")), section);
}

std::error_code platform::writeSettings(const std::string& section, const SettingValues& values) {
    // Keys that aren't among the values keep their lines, as setValue removes nothing.
    return changeSettings(section, [&](const SettingValues&) { return values; });
}

std::error_code platform::changeSettings(
    const std::string& section, const std::function<SettingValues(const SettingValues& present)>& change) {
    if (std::error_code failure = createSettingsFolder()) return failure;
    // Held while the callback runs. A callback that calls writeSettings or changeSettings would
    // wait for ever, as flock treats each opening of the lock file as another holder.
    SettingsLock lock;
    std::optional<std::string> former = readFileIfAny(settingsFile());
    if (!former) return std::make_error_code(std::errc::io_error);  // what can't be read would be lost

    std::vector<std::string> lines = linesIn(*former);
    for (const auto& [key, value] : change(valuesIn(lines, section))) {
        // A line break would make further lines of the value, even a heading. Returning here
        // leaves the file as it was, without the values set before.
        if (value.find_first_of("\r\n") != std::string::npos)
            return std::make_error_code(std::errc::invalid_argument);
        setValue(lines, section, key, value);
    }
    std::string text;
    for (const std::string& line : lines) text += line + '\n';
    return text == *former ? std::error_code() : replaceFile(settingsFile(), text);
}

// O_CLOEXEC matters for the lock: a started program would inherit the descriptor and keep the lock
// after this one has closed it.
platform::SettingsLock::SettingsLock()
    : file(open((settingsFolder() + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK,
                S_IRUSR | S_IWUSR)) {
    while (flock(file, LOCK_EX) != 0 && errno == EINTR) continue;
}

platform::SettingsLock::~SettingsLock() {
    if (file >= 0) close(file);
}
