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

// The connections that the user can choose from. The own ones stand in a file of the configuration folder
// that only this user can read, with their passwords encrypted.
class ConnectionList {
public:
    ConnectionList();  // reads the file, and asks ODBC for the machine's data sources

    const std::vector<NamedConnection>& All() const { return connections; }
    const NamedConnection* Find(const std::string& name) const;  // null: none has it

    // Adds what an open universe brings along, unless the user has just that already. Gives the connection
    // that stands for it here; null: the universe has none. A relative file counts from the universe's
    // folder.
    const NamedConnection* AddOfUniverse(NamedConnection theirs, const std::string& folder);
    void LeaveOut(const NamedConnection& ofUniverse);  // since the user has it now

    void Refresh();  // with what other programs have stored; all that are here keep their places

    // Puts a connection of the user in place of the one that had the former name; without one, it is new.
    // That of another program is only replaced when this is wished, else a ConnectionWasChanged is thrown.
    // These throw a std::runtime_error that tells why the file can't be written.
    void Store(const std::string& formerName, NamedConnection connection, bool replacesChanged = false);
    void Remove(const std::string& name);

private:
    // Begins with what the file has now, which no other program changes meanwhile.
    void Change(const std::function<void(std::vector<NamedConnection>&)>& change);

    std::vector<NamedConnection> connections;
};

}  // namespace reporting
