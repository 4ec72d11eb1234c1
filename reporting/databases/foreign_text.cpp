/*
 * Judges a connection text by the server, the port and the attributes that it names.
 * objectionToForeignText has serverAddressOf separate name and port, checks the form of both, and
 * then holds each attribute against the list of the driver's product. The first one that fails
 * ends the check and becomes the message.
 */
#include "reporting/databases/foreign_text.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <vector>

#include "platform/letter_case.h"
#include "reporting/databases/database_product.h"

namespace reporting {

namespace {

std::vector<std::string> wordsIn(std::string_view text) {
    std::istringstream words{std::string(text)};
    return {std::istream_iterator<std::string>(words), {}};
}

// Some drivers take a list of servers, or a whole connection text, for a name: the password must reach the
// one that whoever is asked for it reads.
bool isOneServer(const std::string& server) {
    constexpr std::size_t longestName = 255;
    // Comma, semicolon, blank and equals sign are missing from both sets, which is what refuses
    // "a,b" and "a;PORT=1". An empty name passes.
    std::string ofNames = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.-_";
    ofNames += server.starts_with('/') ? "/" : ":%[]\\";  // a socket on this machine, or an address
    return server.size() <= longestName && server.find_first_not_of(ofNames) == server.npos;
}

bool isPort(const std::string& port) {
    return port.size() <= 5 && port.find_first_not_of("0123456789") == port.npos;
}

}  // namespace

ServerAddress serverAddressOf(const ConnectionText& text, const std::string& driver) {
    ServerAddress address{text.Server(), text.Get("PORT")};
    // A product with a usual port keeps its name whole, so a comma in it is left for isOneServer
    // to refuse.
    if (const std::string_view usual = productNamed(driver).port; !usual.empty()) {
        if (address.port.empty()) address.port = usual;
        return address;
    }
    // In "bank,1433" the comma is at 4 and the port begins at 5. Without a comma both limits lead
    // to the end of the name, as substr throws beyond it, and the port is empty.
    const std::size_t comma = std::min(address.name.find(','), address.name.size());
    const std::string port = address.name.substr(std::min(comma + 1, address.name.size()));
    // If the part behind the comma is no port, or contradicts PORT, the name keeps its comma and
    // so doesn't pass as one server.
    if (port.empty() || !isPort(port) || (!address.port.empty() && address.port != port)) return address;
    return {address.name.substr(0, comma), port};
}

std::string objectionToForeignText(const ConnectionText& text, const std::string& driver) {
    // A copy, as the caller's text must keep its password while the message shows the rest.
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
    const DatabaseProduct& product = productNamed(driver);
    const std::vector<std::string> allowed =
        wordsIn(hasSource ? product.attributesBesideSource : product.attributes);
    for (const auto& [name, value] : text.Attributes()) {
        // Whoever is asked for a password sees one server, and another one must not get it.
        bool isSecondServer = ConnectionText::NamesServer(name) && value != text.Server();
        if (platform::isOneOfNoCase(name, allowed) && !isSecondServer) continue;
        return "The universe's connection sets " + name + (hasSource ? " beside a data source" : "") +
               ", which only your own connections may do. " + remedy;
    }
    return "";
}

}  // namespace reporting
