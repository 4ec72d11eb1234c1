#include "reporting/databases/foreign_text.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "platform/letter_case.h"

namespace mavik {

namespace {

using Names = std::vector<std::string_view>;

const Names servers = {"SERVER", "SERVERNAME", "HOST", "SOCKET"};

bool IsOneOf(const Names& names, std::string_view name) {
    return std::ranges::any_of(names,
                               [&](std::string_view other) { return platform::equalNoCase(name, other); });
}

// A data source may keep a password, which another server would get to know.
const Names& attributesBesideSource(const std::string& driver) {
    static const Names ofFiles = {"DSN", "UID", "PWD"};  // SQLite makes a file that isn't there
    static const Names ofServers = {"DSN", "UID", "PWD", "DATABASE"};
    return isDriverOf("sqlite", driver) ? ofFiles : ofServers;
}

// What the driver needs to find the data. Others run statements and libraries, or write files.
const Names& attributesOf(const std::string& driver) {
    static const Names sqlite = {"DRIVER", "DATABASE", "UID", "PWD"};
    static const Names postgres = {"DRIVER",   "SERVER", "SERVERNAME", "PORT",
                                   "DATABASE", "UID",    "PWD",        "SSLMODE"};
    static const Names mariaDb = {"DRIVER", "SERVER", "PORT", "SOCKET", "DATABASE", "UID", "PWD", "FORCETLS"};
    static const Names others = {"DRIVER",   "SERVER", "SERVERNAME", "HOST", "PORT",
                                 "DATABASE", "DBQ",    "UID",        "PWD"};
    if (isDriverOf("sqlite", driver)) return sqlite;
    if (isDriverOf("postgres", driver)) return postgres;
    return isDriverOf("maria", driver) || isDriverOf("mysql", driver) ? mariaDb : others;
}

}  // namespace

bool isDriverOf(std::string_view product, const std::string& driver) {
    std::string name = driver;
    std::ranges::transform(name, name.begin(), platform::toLower);
    return name.find(product) != name.npos;
}

std::string objectionToForeignText(const ConnectionText& text, const std::string& driver) {
    ConnectionText shown = text;
    shown.Set("PWD", "");
    bool hasSource = !text.Get("DSN").empty();
    const Names& allowed = hasSource ? attributesBesideSource(driver) : attributesOf(driver);
    for (const auto& [name, value] : text.Attributes()) {
        // Whoever is asked for a password sees one server, and another one must not get it.
        bool isSecondServer = IsOneOf(servers, name) && value != text.Server();
        if (IsOneOf(allowed, name) && !isSecondServer) continue;
        return "The universe's connection sets " + name + (hasSource ? " beside a data source" : "") +
               ", which only your own connections may do. If you trust it, make a "
               "connection of your own that says the same, in plinth with Edit > Connections: " +
               shown.Text();
    }
    return "";
}

}  // namespace mavik
