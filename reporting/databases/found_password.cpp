#include "reporting/databases/found_password.h"

#include <cstdlib>

#include "reporting/databases/foreign_text.h"
#include "reporting/databases/password_file.h"

namespace reporting {

namespace {

struct Variables {
    const char *product, *password, *server, *port;
};
constexpr Variables knownVariables[] = {{"postgres", "PGPASSWORD", "PGHOST", "PGPORT"},
                                        {"postgres", "PGSERVICE", "PGHOST", "PGPORT"},
                                        {"maria", "MYSQL_PWD", "MYSQL_HOST", "MYSQL_TCP_PORT"},
                                        {"mysql", "MYSQL_PWD", "MYSQL_HOST", "MYSQL_TCP_PORT"}};
constexpr char nobodysPassword[] = "none";  // the driver takes it in place of one that it would find

std::string valueOf(const char* variable, const std::string& usual) {
    const char* value = std::getenv(variable);
    return value && *value ? value : usual;
}

// Whether the environment names the server that the text names.
bool isMeant(const Variables& known, const ConnectionText& text, const std::string& driver) {
    const ServerAddress named = serverAddressOf(text, driver),
                        usual = serverAddressOf(ConnectionText(""), driver);
    return (named.name.empty() ? "localhost" : named.name) == valueOf(known.server, "localhost") &&
           named.port == valueOf(known.port, usual.port);
}

}  // namespace

FoundPassword passwordForServerOf(const ConnectionText& text, const std::string& driver) {
    if (!text.Get("DSN").empty()) return {};  // the user has named the server there
    FoundPassword found;
    for (const Variables& known : knownVariables) {
        if (!isDriverOf(known.product, driver) || valueOf(known.password, "").empty()) continue;
        if (isMeant(known, text, driver)) return {};
        found = {nobodysPassword, "The password of " + std::string(known.password) + " wasn't sent, as " +
                                      known.server + " and " + known.port + " don't name this server."};
    }
    const PasswordFile file;
    if (!isDriverOf("postgres", driver) || !file.Exists()) return found;
    if (std::string own = file.PasswordFor(text); !own.empty()) return {own, ""};
    if (found.objection.empty()) found.objection = file.ObjectionTo(text);
    found.password = nobodysPassword;
    return found;
}

}  // namespace reporting
