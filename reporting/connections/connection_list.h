#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "reporting/connections/named_connection.h"

namespace reporting {

// Another program has stored a connection since it was read here.
class ConnectionWasChanged : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// The connections that the user can choose from. The user's own are stored in the settings folder, in a file
// that only the user can read, with encrypted passwords.
class ConnectionList {
public:
    ConnectionList();  // reads the file, and asks ODBC for the machine's data sources

    const std::vector<NamedConnection>& All() const { return connections; }
    const NamedConnection* Find(const std::string& name) const;  // null: none has it

    // Adds the connection of an open universe, unless the user has the same one. Returns the connection to
    // show for the universe; null: it has none. Relative paths of database files start at `folder`, the
    // folder of the universe.
    const NamedConnection* AddOfUniverse(NamedConnection theirs, const std::string& folder);
    void LeaveOut(const NamedConnection& ofUniverse);  // once the user has stored it

    void Refresh();  // Reads what other programs have stored. The order stays as it is.

    // Stores a connection in place of the one with the former name; empty: as a new one. If another program
    // has changed that meanwhile, it throws a ConnectionWasChanged, unless `replacesChanged`. Store and
    // Remove throw a std::runtime_error when the file can't be written.
    void Store(const std::string& formerName, NamedConnection connection, bool replacesChanged = false);
    void Remove(const std::string& name);

private:
    // Applies the change to the present content of the file, locked against other programs.
    void Change(const std::function<void(std::vector<NamedConnection>&)>& change);

    std::vector<NamedConnection> connections;
};

}  // namespace reporting
