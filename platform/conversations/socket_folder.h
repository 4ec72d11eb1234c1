#pragma once

#include <string>
#include <vector>

// The folder that only this user may enter, where the sockets of conversation servers lie.
namespace platform {

std::string socketFolder();  // makes it; empty: it can't be made
std::string whyNoSocketFolder();

// The sockets of servers for this application, with those of ended ones and of similar names.
std::vector<std::string> serverSockets(const std::string& application);

// A name that no other server has or had.
std::string newServerSocket(const std::string& application);

int connectToSocket(const std::string& path);  // -1: nobody can be reached; removes what a dead program left
int listenAtSocket(const std::string& path);   // -1 with `errno`

bool isPartnerSameUser(int socket);

}  // namespace platform
