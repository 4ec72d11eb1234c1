#pragma once

#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>

#include "reporting/databases/connection.h"
#include "reporting/databases/installed_drivers.h"

// What a test puts before a server's programs. The server ends with the test, and as servers refuse to be run
// by root, they get an account and the folder. Empty: there is no such account.
inline std::string callAsServer(const std::string& accountName, const std::string& folder) {
    std::string call = "setpriv --pdeathsig QUIT ";
    if (geteuid() != 0) return call;
    passwd* account = getpwnam(accountName.c_str());
    if (!account || chown(folder.c_str(), account->pw_uid, account->pw_gid) != 0) return "";
    return call + "--reuid " + accountName + " --regid " + accountName + " --clear-groups ";
}

// Whether a server that was just started can be asked. On a busy machine that takes long, and without its
// ODBC driver it never comes.
inline bool answersSoon(const std::string& driver, const std::string& connectionText,
                        const std::string& password = "") {
    if (std::ranges::count(reporting::installedDrivers(), driver) == 0) return false;
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (std::chrono::steady_clock::now() < end) {
        try {
            reporting::Connection connection(connectionText, "");
            connection.UseAccount("", password);
            connection.Open();
            return true;
        } catch (const reporting::DatabaseError&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }
    return false;
}
