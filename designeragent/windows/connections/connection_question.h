#pragma once

#include <functional>
#include <string>

#include "reporting/connections/named_connection.h"

namespace reporting {

// Tests a connection while a small window lets the user stop it. Returns the result as a text for the user.
std::string testInWindow(const NamedConnection& connection, const std::function<void()>& onRefused = {});

// The same with the stored password, the one that was given before, or one that it asks for.
std::string testWithAccount(NamedConnection connection);

}  // namespace reporting
