#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace reporting {

// An ODBC connection string: "DRIVER=SQLite3;DATABASE=shop.db". Values with a ";" stand in braces. If an
// attribute is given twice, the first one counts.
class ConnectionText {
public:
    explicit ConnectionText(std::string_view text);

    // Attributes are found in any letter case. Empty: there is none.
    std::string Get(std::string_view name) const;
    void Set(std::string_view name, std::string value);  // an empty value removes the attribute
    const std::vector<std::pair<std::string, std::string>>& Attributes() const { return attributes; }
    // The first part that is no attribute, such as "TIMEOUT", or that repeats one with another value. Empty:
    // all parts were read.
    const std::string& UnreadPart() const { return unreadPart; }
    std::string TakePassword();  // removes it from the text, which may be shown
    std::string Text() const;
    bool SaysTheSameAs(const ConnectionText& other) const;      // in any order
    bool HasSameDatabaseAs(const ConnectionText& other) const;  // users and options may differ

    std::string Server() const;  // empty: none is named
    // The file of the database. Empty: the connection leads to a server or a data source.
    std::string DatabaseFile() const;
    // Replaces a relative path of the database's file, which starts at the folder, by the absolute one.
    void CompletePath(const std::string& folder);
    // The reverse, for a file in the folder or below it.
    void ShortenPath(const std::string& folder);

    // Why the connection can't be used, as a message to the user; empty: it can. The driver must be
    // installed, and only the place of the data may be a path, as ODBC loads any library that is named as a
    // driver.
    std::string Objection(const std::vector<std::string>& installedDrivers) const;

private:
    std::vector<std::pair<std::string, std::string>> attributes;
    std::string unreadPart;
};

// With the absolute path of the database's file, so that connections can be compared.
ConnectionText wholeConnection(const std::string& connectionText, const std::string& folder = "");

}  // namespace reporting
