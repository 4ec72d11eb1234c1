#pragma once

#include <pwd.h>
#include <unistd.h>

#include <string>

// What a test puts before a server's programs. The server ends with the test, and as servers refuse to be run
// by root, they get an account and the folder. Empty: there is no such account.
inline std::string callAsServer(const std::string& accountName, const std::string& folder) {
    std::string call = "setpriv --pdeathsig QUIT ";
    if (geteuid() != 0) return call;
    passwd* account = getpwnam(accountName.c_str());
    if (!account || chown(folder.c_str(), account->pw_uid, account->pw_gid) != 0) return "";
    return call + "--reuid " + accountName + " --regid " + accountName + " --clear-groups ";
}
