#pragma once

#include <optional>
#include <string>

namespace platform {

// Texts that may stand in a file which others get to see. The key that they are encrypted with lies beside
// the settings, in a file that only this user can read.
std::optional<std::string> encryptText(const std::string& text);  // one line; nothing: no key can be made
std::optional<std::string> decryptText(const std::string& line);  // nothing: this key didn't encrypt it
bool isEncrypted(const std::string& line);

}  // namespace platform
