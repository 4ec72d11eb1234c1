/*
 * Decides which password goes with a connection text, so that the driver sends none that is meant
 * for another server. passwordForServerOf looks at the environment first and then at the password
 * file. An empty result lets the driver search by itself, and nobodysPassword keeps it from doing
 * so.
 */
#include "reporting/databases/found_password.h"

#include <cstdlib>

#include "reporting/databases/database_product.h"
#include "reporting/databases/foreign_text.h"
#include "reporting/databases/password_file.h"

namespace reporting {

namespace {

constexpr char nobodysPassword[] = "none";  // the driver takes it in place of one that it would find

// A variable that is set but empty counts as missing.
std::string valueOf(std::string_view variable, std::string_view usual) {
    const char* value = std::getenv(std::string(variable).c_str());
    return std::string(value && *value ? value : usual);
}

// Whether the environment names the server that the text names.
bool isMeant(const DatabaseProduct& product, const ServerAddress& named) {
    return (named.name.empty() ? "localhost" : named.name) == valueOf(product.serverVariable, "localhost") &&
           named.port == valueOf(product.portVariable, product.port);
}

}  // namespace

FoundPassword passwordForServerOf(const ConnectionText& text, const std::string& driver) {
    if (!text.Get("DSN").empty()) return {};  // the user has named the server there
    FoundPassword found;
    const DatabaseProduct& product = productNamed(driver);
    for (std::string_view variable : product.passwordVariables) {
        if (valueOf(variable, "").empty()) continue;
        // The variables are meant for this server, so the driver may use them itself.
        if (isMeant(product, serverAddressOf(text, driver))) return {};
        found = {nobodysPassword, "The password of " + std::string(variable) + " wasn't sent, as " +
                                      std::string(product.serverVariable) + " and " +
                                      std::string(product.portVariable) + " don't name this server."};
    }
    const PasswordFile file;
    if (!product.hasPasswordFile || !file.Exists()) return found;
    // A password that the file has for this server also drops the objection to the environment's.
    if (std::string own = file.PasswordFor(text); !own.empty()) return {own, ""};
    // The objection to the environment's password has precedence over the file's.
    if (found.objection.empty()) found.objection = file.ObjectionTo(text);
    found.password = nobodysPassword;
    return found;
}

}  // namespace reporting
