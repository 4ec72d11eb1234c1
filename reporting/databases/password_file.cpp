/*
 * Reads the user's password file once, on construction, and then looks up entries for connections.
 * PasswordFor uses only an entry that names its server and fits the port strictly. ObjectionTo
 * searches again with looser rules, to explain why a password wasn't used.
 */
#include "reporting/databases/password_file.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "platform/files.h"
#include "platform/user.h"
#include "reporting/databases/foreign_text.h"

namespace fs = std::filesystem;

namespace reporting {

namespace {

// Places of the fields in an entry. Find keeps what it wants in the same order, so both are read
// with one index.
constexpr std::size_t server = 0, port = 1, database = 2, user = 3, password = 4, fieldCount = 5;

std::string pathOfFile() {
    if (const char* named = std::getenv("PGPASSFILE"); named && *named) return named;
    const std::string home = platform::homeFolder();
    return home.empty() ? "" : home + "/.pgpass";
}

// A backslash stands before a ":" or a backslash that belongs to the field.
std::vector<std::string> fieldsOf(const std::string& line) {
    std::vector<std::string> fields(1);
    for (std::size_t i = 0; i < line.size(); i++) {
        // A backslash that ends the line escapes nothing and is kept. "a\:b:5432" gives the fields
        // "a:b" and "5432". Once the fifth field has begun, each further ":" belongs to the
        // password.
        bool isEscaped = line[i] == '\\' && i + 1 < line.size();
        if (isEscaped) i++;
        if (line[i] == ':' && !isEscaped && fields.size() < fieldCount)
            fields.emplace_back();
        else
            fields.back() += line[i];
    }
    return fields;
}

std::string orElse(std::string value, const std::string& usual) {
    return value.empty() ? usual : value;
}

// As entries name it.
std::string serverOf(const ConnectionText& text) {
    const std::string named = text.Server();
    return named.empty() || named == "/var/run/postgresql" ? "localhost" : named;
}

}  // namespace

PasswordFile::PasswordFile() : path(pathOfFile()) {
    // Taking the error here keeps a missing file from throwing. Its status then has neither the
    // kind nor the permissions that isPrivate asks for.
    std::error_code unknown;
    const fs::file_status status = fs::status(path, unknown);
    exists = !path.empty() && fs::exists(status);
    // The driver too ignores a file that others may read.
    constexpr fs::perms others = fs::perms::group_all | fs::perms::others_all;
    isPrivate = fs::is_regular_file(status) && (status.permissions() & others) == fs::perms::none;
    if (!isPrivate) return;
    std::istringstream lines(platform::readWholeFile(path).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.starts_with('#')) continue;
        // fieldsOf never gives more than five fields, so this drops the lines with fewer, empty
        // ones among them.
        if (Entry entry = fieldsOf(line); entry.size() == fieldCount) entries.push_back(std::move(entry));
    }
}

const PasswordFile::Entry* PasswordFile::Find(const ConnectionText& text, bool isForAnyPlace) const {
    const std::string usersName = orElse(text.Get("UID"), platform::userName());
    // Without a database in the text, the user's name stands for it, and without a user, the name
    // of the account on this machine.
    const std::string wanted[] = {serverOf(text), serverAddressOf(text, "postgres").port,
                                  orElse(text.Get("DATABASE"), usersName), usersName};
    const std::string usualPort = serverAddressOf(ConnectionText(""), "postgres").port;
    auto fits = [&](const Entry& entry) {
        auto isWanted = [&](std::size_t field) {
            return entry[field] == "*" || entry[field] == wanted[field];
        };
        if (!std::ranges::all_of(std::array{server, port, database, user}, isWanted)) return false;
        // Any user of this machine may listen at the other ports.
        const std::string& namedPort = entry[port] == "*" ? usualPort : entry[port];
        // With 5432 as the usual port, an entry with "*" for its port is used for 5432 but not for
        // 6000, unless isForAnyPlace is set.
        return isForAnyPlace || (entry[server] != "*" && namedPort == wanted[port]);
    };
    // The first entry that fits wins, so the order of lines matters. The pointer leads into
    // entries and lives no longer than they do.
    auto found = std::ranges::find_if(entries, fits);
    return found == entries.end() ? nullptr : &*found;
}

std::string PasswordFile::PasswordFor(const ConnectionText& text) const {
    const Entry* entry = Find(text, false);
    return entry ? (*entry)[password] : "";
}

std::string PasswordFile::ObjectionTo(const ConnectionText& text) const {
    if (!isPrivate)
        return "The passwords of " + path + " aren't used, as it isn't a file that only you can read.";
    // Meant for when PasswordFor found no entry: one that fits only now has "*" as its server or,
    // failing that, as its port.
    const Entry* entry = Find(text, true);
    if (!entry) return "";
    const std::string start = "The password of " + path + " wasn't sent, as its entry is for any ",
                      named = serverOf(text);
    if ((*entry)[server] == "*") return start + "server (\"*\"). Write one that names " + named + '.';
    return start + "port (\"*\"), which means the usual one. Write one that names port " +
           serverAddressOf(text, "postgres").port + " of " + named + '.';
}

}  // namespace reporting
