#pragma once

#include <string>

// The passwords of a universe stand in its file as salted hashes.
std::string hashOfPassword(const std::string& password);  // of an empty one: empty, which stands for none
bool isPassword(const std::string& typed, const std::string& hash);
