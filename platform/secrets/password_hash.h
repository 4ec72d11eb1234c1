#pragma once

#include <string>

namespace platform {

// Salted hashes of passwords that are stored in files, such as those of universes.
std::string hashOfPassword(const std::string& password);  // empty for an empty password, which means none
bool isPassword(const std::string& typed, const std::string& hash);

}  // namespace platform
