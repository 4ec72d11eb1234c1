#include "reporting/databases/foreign_text.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <vector>

#include "platform/letter_case.h"

namespace reporting {

namespace {

using Names = std::vector<std::string>;

Names words(const char* text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

bool isOneOf(const Names& names, std::string_view name) {
    return std::ranges::any_of(names,
                               [&](const std::string& other) { return platform::equalNoCase(name, other); });
}

const Names servers = words("SERVER SERVERNAME HOST SOCKET");

// A data source may keep a password, which another server would get to know.
const Names& attributesBesideSource(const std::string& driver) {
    static const Names ofFiles = words("DSN UID PWD");  // SQLite makes a file that isn't there
    static const Names ofServers = words("DSN UID PWD DATABASE");
    return isDriverOf("sqlite", driver) ? ofFiles : ofServers;
}

// What the driver needs to find the data. Others run statements and libraries, or write files.
const Names& attributesOf(const std::string& driver) {
    static const Names sqlite = words("DRIVER DATABASE UID PWD TIMEOUT");
    static const Names postgres = words("DRIVER SERVER SERVERNAME PORT DATABASE UID PWD SSLMODE");
    static const Names mariaDb = words("DRIVER SERVER PORT SOCKET DATABASE UID PWD FORCETLS");
    static const Names others = words(
        "DRIVER SERVER SERVERNAME HOST PORT DATABASE DBQ UID PWD "
        "ENCRYPT TRUSTSERVERCERTIFICATE TRUSTED_CONNECTION TDS_VERSION");
    if (isDriverOf("sqlite", driver)) return sqlite;
    if (isDriverOf("postgres", driver)) return postgres;
    return isDriverOf("maria", driver) || isDriverOf("mysql", driver) ? mariaDb : others;
}

// Some drivers take a list of servers, or a whole connection text, for a name: the password must reach the
// one that whoever is asked for it reads.
bool isOneServer(const std::string& server) {
    constexpr std::size_t longestName = 255;
    std::string ofNames = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.-_";
    ofNames += server.starts_with('/') ? "/" : ":%[]\\";  // a socket on this machine, or an address
    return server.size() <= longestName && server.find_first_not_of(ofNames) == server.npos;
}

bool isPort(const std::string& port) {
    return port.size() <= 5 && port.find_first_not_of("0123456789") == port.npos;
}

}  // namespace

bool isDriverOf(std::string_view product, const std::string& driver) {
    std::string name = driver;
    std::ranges::transform(name, name.begin(), platform::toLower);
    return name.find(product) != name.npos;
}

ServerAddress serverAddressOf(const ConnectionText& text, const std::string& driver) {
    ServerAddress address{text.Server(), text.Get("PORT")};
    const bool isOfPostgres = isDriverOf("postgres", driver),
               isOfMariaDb = isDriverOf("maria", driver) || isDriverOf("mysql", driver);
    if (isOfPostgres || isOfMariaDb) {
        if (address.port.empty()) address.port = isOfPostgres ? "5432" : "3306";
        return address;
    }
    const std::size_t comma = std::min(address.name.find(','), address.name.size());
    const std::string port = address.name.substr(std::min(comma + 1, address.name.size()));
    if (port.empty() || !isPort(port) || (!address.port.empty() && address.port != port)) return address;
    return {address.name.substr(0, comma), port};
}

std::string objectionToForeignText(const ConnectionText& text, const std::string& driver) {
    ConnectionText shown = text;
    shown.TakePassword();
    const std::string remedy =
        "If you trust it, make a connection of your own that says the same, in plinth with Edit > "
        "Connections: " +
        shown.Text();
    const ServerAddress address = serverAddressOf(text, driver);
    if (!isOneServer(address.name) || !isPort(address.port))
        return "The universe's connection doesn't name one server and its port, which only your own "
               "connections may do. " +
               remedy;
    bool hasSource = !text.Get("DSN").empty();
    const Names& allowed = hasSource ? attributesBesideSource(driver) : attributesOf(driver);
    for (const auto& [name, value] : text.Attributes()) {
        // Whoever is asked for a password sees one server, and another one must not get it.
        bool isSecondServer = isOneOf(servers, name) && value != text.Server();
        if (isOneOf(allowed, name) && !isSecondServer) continue;
        return "The universe's connection sets " + name + (hasSource ? " beside a data source" : "") +
               ", which only your own connections may do. " + remedy;
    }
    return "";
}

}  // namespace reporting
