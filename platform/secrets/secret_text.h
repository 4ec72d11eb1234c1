#pragma once

#include <optional>
#include <string>

namespace platform {

// Encrypts texts for the settings file. The key lies beside that, in a file that only this user can read.
std::optional<std::string> encryptText(const std::string& text);  // one line; nothing: no key can be made
std::optional<std::string> decryptText(const std::string& line);  // nothing: this key didn't encrypt it
bool isEncrypted(const std::string& line);

}  // namespace platform
