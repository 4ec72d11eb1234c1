#pragma once

#include <string>

#include "outside/dac/named_connection.h"

namespace dac {

// Tries a connection, and tells what answers there or why nothing does. The user can stop it.
std::string testInWindow(const NamedConnection& connection);

}  // namespace dac
