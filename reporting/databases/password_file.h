#pragma once

#include <string>
#include <vector>

#include "reporting/databases/connection_text.h"

namespace reporting {

// The passwords that a user keeps for PostgreSQL, in ~/.pgpass or the file that PGPASSFILE names. Each line
// is "server:port:database:user:password", and "*" stands for any; for the port, for the usual one.
class PasswordFile {
public:
    PasswordFile();

    bool Exists() const { return exists; }
    std::string PasswordFor(const ConnectionText& text) const;  // of an entry that names the server
    // To an entry for any server, or for another port than any means; empty: there is none.
    std::string ObjectionTo(const ConnectionText& text) const;

private:
    using Entry = std::vector<std::string>;
    const Entry* Find(const ConnectionText& text, bool isForAnyPlace) const;

    std::string path;
    bool exists = false, isPrivate = false;
    std::vector<Entry> entries;
};

}  // namespace reporting
