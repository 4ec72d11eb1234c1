#pragma once

#include <string>

namespace platform {

std::string userName();         // by which the system knows who runs this process; empty: it doesn't say
std::string homeFolder();       // empty: the environment names none
std::string documentsFolder();  // where the desktop keeps the user's documents; may not exist yet

}  // namespace platform
