#pragma once

#include <functional>
#include <string>

#include "reporting/connections/named_connection.h"

namespace reporting {

// Tries a connection, and tells what answers there or why nothing does. The user can stop it.
std::string testInWindow(const NamedConnection& connection, const std::function<void()>& onRefused = {});

// The same with the password that the user keeps for it, gave before or is asked for.
std::string testWithAccount(NamedConnection connection);

}  // namespace reporting
