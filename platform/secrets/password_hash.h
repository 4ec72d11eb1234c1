#pragma once

#include <string>

namespace platform {

// Passwords that stand in a file, such as those of universes, are salted hashes there.
std::string hashOfPassword(const std::string& password);  // of an empty one: empty, which stands for none
bool isPassword(const std::string& typed, const std::string& hash);

}  // namespace platform
