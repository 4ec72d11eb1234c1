/*
 * Splits an ODBC connection string into pairs of name and value, and answers from them which
 * server or file is meant, whether two strings lead to the same database, and why a connection
 * can't be used. The constructor fills the list in the order of the string; the other methods go
 * through Get and Set, which ignore the letter case of names. Paths stay as written until
 * CompletePath makes them absolute, so relative ones have to be completed before two connections
 * are compared.
 */
#include "reporting/databases/connection_text.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/relative_name.h"
#include "platform/text_parts.h"

namespace reporting {

using platform::isOneOfNoCase;

namespace {

// The order counts: Server returns the first of these that has a value.
constexpr auto serverAttributes = std::to_array<std::string_view>({"SERVER", "SERVERNAME", "HOST", "SOCKET"});
constexpr auto databaseAttributes = std::to_array<std::string_view>({"DATABASE", "DBQ"});
constexpr auto passwordAttributes = std::to_array<std::string_view>({"PWD", "PASSWORD"});
// ODBC reads the driver's name from such a file, or writes it there.
constexpr auto sourceFileAttributes = std::to_array<std::string_view>({"FILEDSN", "SAVEFILE"});

// Removes a value and the ";" behind it from the front of the text, and returns the value.
std::string takeValue(std::string_view& text) {
    // A value in braces may contain semicolons: from "{a;b}}c};PORT=1" this returns "a;b}c" and
    // leaves "PORT=1". If the closing brace is missing, the value runs to the end of the text.
    std::string value;
    std::size_t start = text.find_first_not_of(' ');
    if (start != text.npos && text[start] == '{') {
        std::size_t at = start + 1;
        for (; at < text.size(); ++at) {
            if (text[at] == '}' && text.substr(at + 1, 1) != "}") break;
            if (text[at] == '}') ++at;  // }} stands for }
            value += text[at];
        }
        text.remove_prefix(std::min(at, text.size()));
    } else {
        value = platform::trimmed(text.substr(0, text.find(';')));
    }
    // After a value in braces, the text still begins with the closing brace. Whatever stands
    // between it and the next semicolon is dropped.
    std::size_t end = text.find(';');
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    return value;
}

std::string inBraces(const std::string& value) {
    std::string text = "{";
    for (char c : value) text.append(c == '}' ? 2 : 1, c);
    return text + '}';
}

bool hasControlCharacter(std::string_view text) {
    // Without the cast, the bytes of UTF-8 letters would be negative where char is signed, and
    // would count as control characters.
    return std::any_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

std::string driverObjection(const std::string& driver, const std::vector<std::string>& installedDrivers) {
    std::string names;
    for (const std::string& installed : installedDrivers) {
        if (platform::equalNoCase(driver, installed)) return {};
        names += (names.empty() ? "" : ", ") + installed;
    }
    return "There is no database driver \"" + driver + "\" on this machine. " +
           (names.empty() ? "None is installed." : "Installed are: " + names + ".");
}

}  // namespace

ConnectionText::ConnectionText(std::string_view text) {
    while (!text.empty()) {
        std::string_view part = text;
        // If the semicolon comes before an equals sign, the part has no value, and the next
        // attribute must not be taken for one.
        std::size_t end = text.find_first_of("=;");
        bool hasValue = end != text.npos && text[end] == '=';
        std::string name(platform::trimmed(text.substr(0, end)));
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
        std::string value = hasValue ? takeValue(text) : "";
        if (!value.empty() && Get(name).empty()) attributes.emplace_back(name, value);
        // The part was the whole rest of the text. Without what is still to be read, it is just
        // the piece that this round has used.
        part.remove_suffix(text.size());
        if (part.ends_with(';')) part.remove_suffix(1);
        // An empty value is accepted but not stored, and so is a repetition with the same value.
        // After "PORT=1;PORT=2", Get returns "1" and the unread part is "PORT=2". Without a value,
        // only an empty piece counts as read, as between two semicolons.
        const bool isRead = hasValue ? !name.empty() && (value.empty() || Get(name) == value) : name.empty();
        if (!isRead && unreadPart.empty()) unreadPart = platform::trimmed(part);
    }
}

std::string ConnectionText::Get(std::string_view name) const {
    for (auto& [attribute, value] : attributes) {
        if (platform::equalNoCase(attribute, name)) return value;
    }
    return {};
}

void ConnectionText::Set(std::string_view name, std::string value) {
    auto isMeant = [&](const auto& attribute) { return platform::equalNoCase(attribute.first, name); };
    auto found = std::find_if(attributes.begin(), attributes.end(), isMeant);
    if (value.empty()) {
        if (found != attributes.end()) attributes.erase(found);
    } else if (found != attributes.end()) {
        // The attribute keeps its place and the spelling of its name, so that Text changes no more
        // than the value.
        found->second = std::move(value);
    } else {
        attributes.emplace_back(name, std::move(value));
    }
}

std::string ConnectionText::TakePassword() {
    std::string password;
    for (std::string_view name : passwordAttributes) {
        // PWD is preferred if both are given, but the loop goes on to remove the other one too.
        if (password.empty()) password = Get(name);
        Set(name, "");
    }
    return password;
}

std::string ConnectionText::Text() const {
    std::string text;
    for (auto& [name, value] : attributes) {
        // A value that starts with a brace needs braces of its own, or takeValue would take its
        // first character for the opening one.
        bool needsBraces = value.find(';') != value.npos || value.starts_with('{');
        text += (text.empty() ? "" : ";") + name + '=' + (needsBraces ? inBraces(value) : value);
    }
    return text;
}

bool ConnectionText::HasSameDatabaseAs(const ConnectionText& other) const {
    auto hasSame = [&](const char* attribute) { return Get(attribute) == other.Get(attribute); };
    // SERVER=a and HOST=a count as the same server, as Server looks at all these names. DATABASE
    // is compared by itself because DatabaseFile is empty for a server or a data source. Values
    // have to match in letter case.
    return std::ranges::all_of(std::array{"DRIVER", "DSN", "PORT", "DATABASE"}, hasSame) &&
           Server() == other.Server() && DatabaseFile() == other.DatabaseFile();
}

bool ConnectionText::SaysTheSameAs(const ConnectionText& other) const {
    // Comparing in one direction is enough: the numbers are equal, and no name is stored twice.
    return attributes.size() == other.attributes.size() &&
           std::ranges::all_of(attributes, [&](const auto& attribute) {
               return other.Get(attribute.first) == attribute.second;
           });
}

std::string ConnectionText::Server() const {
    for (std::string_view name : serverAttributes) {
        if (std::string server = Get(name); !server.empty()) return server;
    }
    return {};
}

std::string ConnectionText::DatabaseFile() const {
    // With a server or a data source, DATABASE is the name of a database and must not be treated
    // as a path.
    if (!Get("DSN").empty() || !Server().empty()) return {};
    for (std::string_view name : databaseAttributes) {
        if (std::string file = Get(name); !file.empty()) return file;
    }
    return {};
}

void ConnectionText::CompletePath(const std::string& folder) {
    std::string file = DatabaseFile();
    if (file.empty()) return;
    // Without a folder, as for a universe that was never saved, the path starts at the current folder.
    const std::filesystem::path whole = platform::absolutePath(std::filesystem::path(folder) / file);
    // Both attributes are changed if they name the same file. The comparison needs the old value,
    // since DatabaseFile returns the new path after the first change. An absolute path ignores the
    // folder, and the normal form turns "/data/x/../shop.db" into "/data/shop.db".
    for (std::string_view name : databaseAttributes) {
        if (Get(name) == file) Set(name, whole.lexically_normal());
    }
}

void ConnectionText::ShortenPath(const std::string& folder) {
    const std::string file = DatabaseFile();
    for (std::string_view name : databaseAttributes) {
        if (!file.empty() && Get(name) == file) Set(name, platform::nameFromFolder(file, folder));
    }
}

std::string ConnectionText::Objection(const std::vector<std::string>& installedDrivers) const {
    if (attributes.empty())
        return "The universe has no connection to a database. Choose one in plinth, with Edit > Universe "
               "Parameters.";
    for (auto& [name, value] : attributes) {
        bool mayHaveSlash = isOneOfNoCase(name, serverAttributes) ||
                            isOneOfNoCase(name, databaseAttributes) ||
                            isOneOfNoCase(name, passwordAttributes) || platform::equalNoCase(name, "UID");
        // FILEDSN and SAVEFILE are refused even without a slash, as ODBC would look for the file
        // by itself. A slash in DRIVER ends here too, before the list of installed drivers is
        // consulted.
        if (isOneOfNoCase(name, sourceFileAttributes) || (!mayHaveSlash && value.find('/') != value.npos)) {
            return "The connection may not name a file as its " + name +
                   ": only the place of the data is a path.";
        }
        // Drivers that don't know braces would find further attributes within the value.
        if (value.find(';') != value.npos)
            return "Drivers take a semicolon for the end of a value, but the " + name +
                   " of the connection has one: \"" + value + "\". " +
                   (value.find('/') == value.npos ? "Use another one."
                                                  : "Rename the file or folder that has it in its name.");
        bool isClear = !hasControlCharacter(value) && name.find_first_of("{}[]()?*!@\\") == name.npos;
        if (!isClear) return "Drivers can't read the " + name + " of the connection: \"" + value + "\".";
    }
    // A driver decides the result alone, even if a data source is named as well.
    if (std::string driver = Get("DRIVER"); !driver.empty()) return driverObjection(driver, installedDrivers);
    return Get("DSN").empty() ? "The connection names neither a driver nor a data source." : "";
}

ConnectionText wholeConnection(const std::string& connectionText, const std::string& folder) {
    ConnectionText text(connectionText);
    text.CompletePath(folder);
    return text;
}

}  // namespace reporting
