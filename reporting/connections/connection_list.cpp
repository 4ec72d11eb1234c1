/*
 * Manages the user's own connections, which are stored in a file, together with the machine's data
 * sources and the connections of opened universes, which exist in memory alone. Store and Remove
 * go through Change, which locks the settings, reads the file anew, applies the change and writes
 * the file before the list in memory is replaced. Changes that other programs made to the file are
 * thereby kept. Passwords are encrypted on writing, and one that can't be decrypted is carried
 * along as it is.
 */
#include "reporting/connections/connection_list.h"

#include <algorithm>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/secrets/secret_text.h"
#include "platform/settings.h"
#include "reporting/databases/installed_drivers.h"

namespace reporting {

namespace {

std::string listFile() {
    return platform::settingsFolder() + "/connections";
}

// The file has a line for each value, and one with a name where the next connection begins.
constexpr std::string_view nameLine = "name=", textLine = "text=", passwordLine = "password=",
                           parameterLine = "parameter=";

// True for data sources of the machine and connections of universes, which are never written to
// the file.
bool isOfOthers(const NamedConnection& connection) {
    return connection.kind != ConnectionKind::own;
}

std::vector<NamedConnection> machineSources() {
    std::vector<NamedConnection> sources;
    for (const std::string& name : dataSources())
        sources.push_back({.kind = ConnectionKind::machine, .name = name, .text = "DSN=" + name});
    return sources;
}

std::string linesOf(const std::vector<NamedConnection>& connections) {
    std::string lines;
    auto add = [&](std::string_view key, const std::string& value) {
        // A name such as "a", a line end and "name=b" would be read back as two connections.
        if (value.find_first_of("\r\n") != value.npos)  // each line of the file is a value
            throw std::runtime_error("A connection can't have line ends in its name, text or parameters.");
        lines.append(key).append(value) += '\n';
    };
    for (const NamedConnection& connection : connections) {
        if (isOfOthers(connection)) continue;
        add(nameLine, connection.name);
        add(textLine, connection.text);
        for (const auto& [name, value] : connection.parameters) add(parameterLine, name + '=' + value);
        // A password that couldn't be decrypted is written back unchanged, unless a new one takes
        // its place.
        std::optional<std::string> secret = connection.lockedPassword;
        if (!connection.password.empty()) secret = platform::encryptText(connection.password);
        // The exception comes before the file is touched, so a password is neither lost nor
        // written unencrypted.
        if (!secret) throw std::runtime_error("The password of " + connection.name + " can't be encrypted.");
        if (!secret->empty()) add(passwordLine, *secret);
    }
    return lines;
}

// Nothing: the file can't be read.
std::optional<std::vector<NamedConnection>> readList() {
    // A file that can't be read has to stay distinct from an empty list, as Change would otherwise
    // overwrite the connections in it.
    std::optional<std::string> content = platform::readFileIfAny(listFile());
    if (!content) return std::nullopt;
    std::vector<NamedConnection> connections;
    std::istringstream file(*content);
    for (std::string line; std::getline(file, line);) {
        auto valueBehind = [&](std::string_view key) { return line.substr(key.size()); };
        if (line.starts_with(nameLine)) {
            connections.push_back({.name = valueBehind(nameLine)});
        } else if (connections.empty()) {
            // Lines before the first name belong to no connection.
            continue;
        } else if (line.starts_with(textLine)) {
            // Former versions kept the password in the connection string.
            ConnectionText text(valueBehind(textLine));
            connections.back().password = text.TakePassword();
            // The text is kept exactly as written unless a password had to be taken out of it.
            connections.back().text =
                connections.back().password.empty() ? valueBehind(textLine) : text.Text();
        } else if (line.starts_with(passwordLine)) {
            // Decrypting can fail, so the encrypted text is then kept in lockedPassword for the
            // next writing of the file.
            if (std::optional<std::string> password = platform::decryptText(valueBehind(passwordLine)))
                connections.back().password = std::move(*password);
            else
                connections.back().lockedPassword = valueBehind(passwordLine);
        } else if (line.starts_with(parameterLine)) {
            std::string parameter = valueBehind(parameterLine);
            // A line without an equals sign is a name with an empty value: for "A", equals becomes
            // 1, and both limits keep substr within the text. "A=1" gives "A" and "1".
            std::size_t equals = std::min(parameter.find('='), parameter.size());
            connections.back().parameters[parameter.substr(0, equals)] =
                parameter.substr(std::min(equals + 1, parameter.size()));
        }
    }
    return connections;
}

[[noreturn]] void failToKeep(const std::error_code& failure) {
    throw std::runtime_error("The connections can't be kept in " + listFile() + ": " + failure.message());
}

void writeList(const std::string& lines) {
    platform::FileReplacement file(listFile(), platform::Replacing::forOwner);
    std::error_code failure = file.Write(lines);
    // The new file takes the place of the old one only after it was written completely.
    if (!failure) failure = file.Commit();
    if (failure) failToKeep(failure);
}

}  // namespace

// An unreadable file gives an empty list here, as nothing is written yet. The user's own
// connections come first, and a data source with a name already in the list is left out.
ConnectionList::ConnectionList() : connections(readList().value_or(std::vector<NamedConnection>())) {
    for (NamedConnection& source : machineSources()) {
        if (!Find(source.name)) connections.push_back(std::move(source));
    }
}

// Returns the first connection of this name, as those of universes may repeat a name. The pointer
// is valid only until the list changes.
const NamedConnection* ConnectionList::Find(const std::string& name) const {
    auto found = std::ranges::find(connections, name, &NamedConnection::name);
    return found == connections.end() ? nullptr : &*found;
}

const NamedConnection* ConnectionList::AddOfUniverse(NamedConnection theirs, const std::string& folder) {
    if (theirs.text.empty()) return nullptr;
    // The folder is that of the universe, so that its connection can be compared with others
    // whatever folder they come from.
    const ConnectionText text = wholeConnection(theirs.text, folder);
    theirs.text = text.Text();
    theirs.kind = ConnectionKind::universe;
    const NamedConnection* known = Find(theirs.name);
    // If the first connection of this name says the same, it serves the universe too. Otherwise
    // the universe's connection is added beside it under the same name.
    if (known && wholeConnection(known->text).SaysTheSameAs(text)) return known;
    return &connections.emplace_back(std::move(theirs));
}

void ConnectionList::LeaveOut(const NamedConnection& ofUniverse) {
    std::erase(connections, ofUniverse);
}

// Takes in connections that were added or changed in the file. Those that are no longer in the
// file stay in the list, and an unreadable file changes nothing.
void ConnectionList::Refresh() {
    for (NamedConnection& stored : readList().value_or(std::vector<NamedConnection>())) {
        auto known = std::ranges::find_if(connections, [&](const NamedConnection& connection) {
            return !isOfOthers(connection) && connection.name == stored.name;
        });
        // At the end of the list, emplace adds an empty connection, which the next line fills.
        if (known == connections.end()) known = connections.emplace(known);
        *known = std::move(stored);
    }
}

void ConnectionList::Store(const std::string& formerName, NamedConnection connection, bool replacesChanged) {
    connection.kind = ConnectionKind::own;
    Change([&](std::vector<NamedConnection>& changed) {
        auto isTaken = [&](const NamedConnection& other) {
            // Names of universes' connections don't count as taken, since those may repeat a name
            // anyway.
            return other.name == connection.name && other.kind != ConnectionKind::universe;
        };
        // Keeping the name is no conflict, as the connection would otherwise collide with itself.
        if (connection.name != formerName && std::ranges::any_of(changed, isTaken))
            throw std::runtime_error("There is a connection " + connection.name + " already.");
        auto former = std::ranges::find(changed, formerName, &NamedConnection::name);
        const NamedConnection* known = Find(formerName);
        // The file's version is compared with the one in this list, which the user has seen. If
        // they differ, the caller has to ask again with replacesChanged. A connection that has
        // vanished from the file is added anew instead.
        if (!replacesChanged && known && former != changed.end() && *former != *known)
            throw ConnectionWasChanged("Another program has changed the connection " + formerName +
                                       " since it was opened here.");
        // An empty password field keeps the stored password while the connection text stays the same.
        if (former != changed.end() && connection.password.empty() && connection.text == former->text)
            connection.lockedPassword = former->lockedPassword;
        if (formerName.empty() || former == changed.end())  // behind the user's other connections
            changed.insert(std::ranges::find_if(changed, isOfOthers), connection);
        else
            *former = connection;
    });
}

void ConnectionList::Remove(const std::string& name) {
    Change([&](std::vector<NamedConnection>& changed) {
        std::erase_if(changed, [&](const NamedConnection& connection) {
            // The kind is compared too, so that a data source or a universe's connection of the
            // same name stays.
            return connection.kind == ConnectionKind::own && connection.name == name;
        });
    });
}

void ConnectionList::Change(const std::function<void(std::vector<NamedConnection>&)>& change) {
    if (std::error_code failure = platform::createSettingsFolder()) failToKeep(failure);
    // The lock is held from reading to writing. Without it, two programs could read the same list,
    // and the later one would undo the other's change.
    platform::SettingsLock lock;
    std::optional<std::vector<NamedConnection>> changed = readList();
    if (!changed)
        throw std::runtime_error("The connections in " + listFile() +
                                 " can't be read at present, so none is changed. Try again later.");
    // The file has just the user's own connections, so the others are taken over from memory.
    std::ranges::copy_if(connections, std::back_inserter(*changed), isOfOthers);
    change(*changed);
    writeList(linesOf(*changed));
    // This comes last, so that the list in memory stays as it was if the change is refused or
    // can't be written. Pointers from Find are invalid afterwards.
    connections = std::move(*changed);
}

}  // namespace reporting
