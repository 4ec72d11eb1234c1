/*
 * Translates a stored connection into the fields of a form and back. The constructor takes the
 * known attributes out of the connection string and leaves the rest as text. Result starts from
 * that text, adds the fields to it and has the whole checked. A setting may thus be written in a
 * field or among the attributes, but two different values for it are refused rather than one
 * silently winning.
 */
#include "reporting/connections/connection_edit.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <stdexcept>

#include "platform/user.h"
#include "reporting/universe/names.h"

namespace reporting {

namespace {

struct Attribute {
    const char* name;
    std::string ConnectionEdit::*field;
};
// Both directions go through this table, so an attribute added here is read from the string and
// written to it alike.
constexpr std::array knownAttributes = {
    Attribute{"DRIVER", &ConnectionEdit::driver},     Attribute{"DSN", &ConnectionEdit::dataSource},
    Attribute{"SERVER", &ConnectionEdit::server},     Attribute{"PORT", &ConnectionEdit::port},
    Attribute{"DATABASE", &ConnectionEdit::database}, Attribute{"UID", &ConnectionEdit::user},
};

[[noreturn]] void refuseSecond(const std::string& name, const std::string& one, const std::string& other) {
    throw std::runtime_error(name + " is given twice, as \"" + one + "\" and as \"" + other +
                             "\". Leave one of them out.");
}

// Splits at the first equals sign and trims both sides: "A = b=c" gives the name "A" and the value
// "b=c". Empty lines are skipped, and a repeated line does no harm unless its value differs.
std::map<std::string, std::string> readParameters(const std::string& lines) {
    std::map<std::string, std::string> parameters;
    std::istringstream text(lines);
    for (std::string line; std::getline(text, line);) {
        if (withoutOuterBlanks(line).empty()) continue;
        std::size_t equals = line.find('=');
        std::string name = withoutOuterBlanks(line.substr(0, equals));
        if (equals == line.npos || name.empty())
            throw std::runtime_error("A parameter is a line such as NO_DISTINCT=Yes, not \"" + line + "\".");
        const std::string value = withoutOuterBlanks(line.substr(equals + 1));
        const auto [known, isNew] = parameters.emplace(name, value);
        if (!isNew && known->second != value) refuseSecond(name, known->second, value);
    }
    return parameters;
}

ConnectionText readAttributes(const std::string& attributes) {
    ConnectionText text(attributes);
    if (!text.UnreadPart().empty())
        throw std::runtime_error(
            "Attributes are written such as ENCODING=UTF8;TIMEOUT=5, each one once, not \"" +
            text.UnreadPart() + "\".");
    return text;
}

// Expands "~/" as a shell does.
std::string withHomeFolder(const std::string& path) {
    // The slash stays, so "~/a.db" becomes the home folder followed by "/a.db". A "~" elsewhere is
    // left alone.
    return path.starts_with("~/") ? platform::homeFolder() + path.substr(1) : path;
}

// An empty field leaves the attribute as the text has it, and an equal value is accepted.
void setOnce(ConnectionText& text, const std::string& attribute, const std::string& value) {
    if (value.empty()) return;
    const std::string written = text.Get(attribute);
    if (!written.empty() && written != value) refuseSecond(attribute, written, value);
    text.Set(attribute, value);
}

}  // namespace

ConnectionEdit::ConnectionEdit(const NamedConnection& connection)
    : name(connection.name), password(connection.password), keepsPassword(!connection.password.empty()) {
    ConnectionText text(connection.text);
    // The file has to be read before the loop, which empties DATABASE.
    file = text.DatabaseFile();
    for (auto [attribute, field] : knownAttributes) {
        this->*field = text.Get(attribute);
        // What the form shows in a field must not stay among the attributes too, or changing the
        // field would lead to two different values.
        text.Set(attribute, "");
    }
    // DATABASE holds either a file or the name of a database on a server, so a file is shown in
    // its own field alone.
    if (!file.empty()) database.clear();
    attributes = text.Text();
    for (const auto& [parameter, value] : connection.parameters) parameters += parameter + '=' + value + '\n';
}

NamedConnection ConnectionEdit::Result(const std::vector<std::string>& installedDrivers) const {
    NamedConnection connection{.name = withoutOuterBlanks(name)};
    if (connection.name.empty()) throw std::runtime_error("Give the connection a name.");
    if (!file.empty() && !server.empty())
        throw std::runtime_error(
            "A database lies either in a file or on a server. Leave one of the two empty.");
    ConnectionText text = readAttributes(attributes);
    // Taking the password out also removes it from the text that is stored below.
    std::string writtenPassword = text.TakePassword();  // attributes are stored as plain text
    if (!writtenPassword.empty() && !password.empty() && password != writtenPassword)
        throw std::runtime_error("There are two passwords, one of them among the attributes.");
    for (auto [attribute, field] : knownAttributes)
        setOnce(text, attribute, withoutOuterBlanks(this->*field));
    // The file shares the attribute DATABASE with the field for the database, so filling in both
    // with different values is refused here.
    setOnce(text, "DATABASE", withHomeFolder(withoutOuterBlanks(file)));
    std::string objection = text.Objection(installedDrivers);
    if (!objection.empty()) throw std::runtime_error(objection);
    text.CompletePath("");  // relative paths depend on the current folder
    connection.text = text.Text();
    // A password among the attributes is kept even if keepsPassword is false. The one from the
    // password field is kept only if keepsPassword is true.
    if (!writtenPassword.empty())
        connection.password = writtenPassword;
    else if (keepsPassword)
        connection.password = password;
    connection.parameters = readParameters(parameters);
    return connection;
}

}  // namespace reporting
