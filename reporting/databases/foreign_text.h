#pragma once

#include <string>
#include <string_view>

#include "reporting/databases/connection_text.h"

namespace reporting {

// Why a connection text that may come from somebody else isn't used, for the user to read; empty: all that it
// says is where the data is and who asks. The driver is the one that the machine's list names for the text.
std::string objectionToForeignText(const ConnectionText& text, const std::string& driver);

// Where the text leads. Drivers of some products take the port behind the name too: "SERVER=bank,1433".
struct ServerAddress {
    std::string name;  // empty: this machine
    std::string port;  // the usual one of the driver's product when the text names none; empty: nobody knows
};
ServerAddress serverAddressOf(const ConnectionText& text, const std::string& driver);

}  // namespace reporting
