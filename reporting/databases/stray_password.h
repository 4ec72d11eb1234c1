#pragma once

#include <string>

#include "reporting/databases/connection_text.h"

namespace reporting {

// Drivers send a password from the environment, such as PGPASSWORD, to whatever server a connection text
// names. Tells the user why it is kept from one that the environment doesn't name; empty: none would be sent
// there. The driver is the one that the machine's list names for the text.
std::string objectionToStrayPassword(const ConnectionText& text, const std::string& driver);

}  // namespace reporting
