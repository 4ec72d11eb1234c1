#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace reporting {

// What tells ODBC how to reach a database: "DRIVER=SQLite3;DATABASE=shop.db". Values that hold a ";" stand in
// braces. Of an attribute that is given twice, the first one counts.
class ConnectionText {
public:
    explicit ConnectionText(std::string_view text);

    // Names of attributes are found in any letter case. Empty: there is none.
    std::string Get(std::string_view name) const;
    void Set(std::string_view name, std::string value);  // an empty value takes the attribute away
    const std::vector<std::pair<std::string, std::string>>& Attributes() const { return attributes; }
    // The first part that is no attribute, such as "TIMEOUT", or is given again with another value. Empty:
    // all were read.
    const std::string& UnreadPart() const { return unreadPart; }
    std::string TakePassword();  // out of the text, which others get to see
    std::string Text() const;
    bool SaysTheSameAs(const ConnectionText& other) const;      // in any order
    bool HasSameDatabaseAs(const ConnectionText& other) const;  // perhaps for another user, or in another way

    std::string Server() const;  // empty: none is named
    // The file that holds the database. Empty: a server has it, or a data source of the machine knows it.
    std::string DatabaseFile() const;
    // Puts the whole path of the database's file in place of a relative one, which counts from the folder.
    void CompletePath(const std::string& folder);
    // The reverse, for a file in the folder or below it.
    void ShortenPath(const std::string& folder);

    // What makes the text unfit to be used, for the user to read; empty when it is sound. It names a driver
    // of the machine's list, and only the place of the data may be a path, since drivers run whatever library
    // they are pointed to.
    std::string Objection(const std::vector<std::string>& installedDrivers) const;

private:
    std::vector<std::pair<std::string, std::string>> attributes;
    std::string unreadPart;
};

// With the whole path of its database file, which each may name in its own way.
ConnectionText wholeConnection(const std::string& connectionText, const std::string& folder = "");

}  // namespace reporting
