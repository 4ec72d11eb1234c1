/*
 * Compares the server and port of a connection text with those that the environment names beside
 * its password. The entries for the text's driver whose password variable is set are checked in
 * turn, and the first whose server or port differs gives the message.
 */
#include "reporting/databases/stray_password.h"

#include <cstdlib>

#include "reporting/databases/foreign_text.h"

namespace reporting {

namespace {

struct Variables {
    const char *product, *password, *server, *port, *usualPort;
};
// PostgreSQL has two entries, since a service named by PGSERVICE can bring a password too.
constexpr Variables knownVariables[] = {{"postgres", "PGPASSWORD", "PGHOST", "PGPORT", "5432"},
                                        {"postgres", "PGSERVICE", "PGHOST", "PGPORT", "5432"},
                                        {"maria", "MYSQL_PWD", "MYSQL_HOST", "MYSQL_TCP_PORT", "3306"},
                                        {"mysql", "MYSQL_PWD", "MYSQL_HOST", "MYSQL_TCP_PORT", "3306"}};

std::string valueOf(const char* variable, const char* usual) {
    // A variable that is set but empty counts as one that isn't set.
    const char* value = std::getenv(variable);
    return value && *value ? value : usual;
}

std::string orUsual(std::string value, const char* usual) {
    return value.empty() ? usual : value;
}

}  // namespace

std::string objectionToStrayPassword(const ConnectionText& text, const std::string& driver) {
    if (!text.Get("DSN").empty()) return "";  // the user has named the server there
    for (const Variables& known : knownVariables) {
        if (!isDriverOf(known.product, driver) || valueOf(known.password, "").empty()) continue;
        // Both sides fall back to the same usual values, so a text without a port matches a PGPORT
        // of 5432 as well as a missing one.
        bool isMeant = orUsual(text.Server(), "localhost") == valueOf(known.server, "localhost") &&
                       orUsual(text.Get("PORT"), known.usualPort) == valueOf(known.port, known.usualPort);
        if (!isMeant)
            return "The password of " + std::string(known.password) + " wasn't sent, as " + known.server +
                   " and " + known.port + " don't name this server.";
    }
    return "";
}

}  // namespace reporting
