#pragma once

#include <string>

#include "reporting/databases/connection_text.h"

namespace reporting {

// Drivers look for a password in the environment and in files of the user, and send what they find to
// whatever server a text names. A text that may come from somebody else gets only what the user keeps for its
// server.
struct FoundPassword {
    std::string password;   // to be sent, whatever the driver would find; empty: the driver may look itself
    std::string objection;  // tells the user which one was kept back; empty: none
};

// The driver is the one that the machine's list names for the text.
FoundPassword passwordForServerOf(const ConnectionText& text, const std::string& driver);

}  // namespace reporting
