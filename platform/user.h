#pragma once

#include <string>

namespace platform {

std::string userName();         // the login name of this process; empty: unknown
std::string homeFolder();       // empty: the environment names none
std::string documentsFolder();  // where the desktop keeps the user's documents; may not exist yet

}  // namespace platform
