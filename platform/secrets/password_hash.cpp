/*
 * Hashes passwords with the crypt library. To check one, it is hashed again with the stored hash
 * as the setting, which holds the method and salt. An empty hash means no password, so a failure
 * to make one throws.
 */
#include "platform/secrets/password_hash.h"

#include <crypt.h>

#include <memory>
#include <stdexcept>

namespace platform {

static std::string hashWith(const std::string& password, const char* setting) {
    auto data = std::make_unique<crypt_data>();
    const char* hash = crypt_r(password.c_str(), setting, data.get());
    // crypt_r reports failure with null or a text that begins with a star.
    return hash && *hash != '*' ? hash : "";
}

std::string hashOfPassword(const std::string& password) {
    if (password.empty()) return "";
    char setting[CRYPT_GENSALT_OUTPUT_SIZE];
    std::string hash;
    // The system's preferred method, with random salt.
    if (crypt_gensalt_rn(nullptr, 0, nullptr, 0, setting, sizeof setting)) hash = hashWith(password, setting);
    if (hash.empty()) throw std::runtime_error("This system can't protect passwords. The old one stays.");
    return hash;
}

bool isPassword(const std::string& typed, const std::string& hash) {
    // A failed hash is empty and can't equal the stored one, which isn't empty here.
    return hash.empty() || hashWith(typed, hash.c_str()) == hash;
}

}  // namespace platform
