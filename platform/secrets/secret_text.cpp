/*
 * Encrypts texts with AES-256-GCM under a key from the user's settings folder, and decrypts them.
 * A line holds the mark, then nonce, text and tag in hexadecimal. Encrypting makes the key file if
 * it is missing. Decrypting doesn't, as a new key couldn't read an old line. A missing key or an
 * altered line gives no text.
 */
#include "platform/secrets/secret_text.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string_view>

#include "platform/files.h"
#include "platform/settings.h"

namespace {

constexpr std::string_view mark = "aes-256-gcm:";  // before nonce, text and tag in hexadecimal
// 32 bytes make the 256 bits of the key. 12 is the nonce length that OpenSSL takes for GCM by
// default, so convert sets none.
constexpr std::size_t keySize = 32, nonceSize = 12, tagSize = 16;

// Without replacing a key that another program has made meanwhile.
void makeKeyFile(const std::string& path) {
    std::error_code error = platform::createSettingsFolder();
    unsigned char key[keySize];
    // Written under another name first, so that no program reads half a key.
    std::string aside = path + ".XXXXXX";
    // mkstemp lets only the owner read the file. Without random bytes, none is made.
    int file = RAND_bytes(key, keySize) == 1 ? mkstemp(aside.data()) : -1;
    if (file == -1) return;
    bool isWritten = write(file, key, keySize) == keySize;
    close(file);
    if (isWritten) platform::renameFile(aside, path);
    // Clears up if the write or the rename failed. With error given, remove reports by it and
    // doesn't throw.
    std::filesystem::remove(aside, error);
}

std::optional<std::string> userKey(bool mayBeNew) {
    std::string path = platform::settingsFolder() + "/key";
    std::error_code unknown;  // a file that can't be accessed isn't missing
    if (mayBeNew && !std::filesystem::exists(path, unknown) && !unknown) makeKeyFile(path);
    // Read back even when just made, as another program's key may have come first.
    std::optional<std::string> key = platform::readWholeFile(path);
    return key && key->size() == keySize ? key : std::nullopt;
}

unsigned char* bytesOf(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

// Encrypts or decrypts the text in place. The tag tells whether the text is the one that was encrypted.
bool convert(std::string& text, std::string& tag, std::string& nonce, std::string& key, bool encrypts) {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                           &EVP_CIPHER_CTX_free);
    EVP_CIPHER_CTX* context = cipher.get();
    int size = 0;
    unsigned char rest[EVP_MAX_BLOCK_LENGTH];
    // The order matters. To decrypt, the tag must be set before the final step, which compares it.
    // To encrypt, it exists only after that step. GCM adds no padding, so the text keeps its
    // length.
    return EVP_CipherInit_ex(context, EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce), encrypts) &&
           EVP_CipherUpdate(context, bytesOf(text), &size, bytesOf(text), int(text.size())) &&
           (encrypts || EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_AEAD_SET_TAG, tagSize, tag.data())) &&
           EVP_CipherFinal_ex(context, rest, &size) > 0 &&
           (!encrypts || EVP_CIPHER_CTX_ctrl(context, EVP_CTRL_AEAD_GET_TAG, tagSize, tag.data()));
}

std::string toDigits(std::string bytes) {
    // Two digits for each byte, and a place for the null that pop_back removes: 3 bytes need 7.
    std::string digits(bytes.size() * 2 + 1, '\0');
    OPENSSL_buf2hexstr_ex(digits.data(), digits.size(), nullptr, bytesOf(bytes), bytes.size(), '\0');
    digits.pop_back();
    return digits;
}

std::optional<std::string> fromDigits(const std::string& digits) {
    std::string bytes(digits.size() / 2, '\0');
    bool isRead = OPENSSL_hexstr2buf_ex(bytesOf(bytes), bytes.size(), nullptr, digits.c_str(), '\0');
    // Nonce and tag take 28 bytes, which is what an empty text gives. With fewer, decryptText
    // couldn't cut them apart.
    return isRead && bytes.size() >= nonceSize + tagSize ? std::optional(bytes) : std::nullopt;
}

}  // namespace

bool platform::isEncrypted(const std::string& line) {
    return line.starts_with(mark);
}

std::optional<std::string> platform::encryptText(const std::string& text) {
    std::optional<std::string> key = userKey(true);
    // The nonce is filled with random bytes for each text, since GCM must not use one twice with
    // the same key. So equal texts give different lines.
    std::string content = text, nonce(nonceSize, '\0'), tag(tagSize, '\0');
    if (!key || RAND_bytes(bytesOf(nonce), nonceSize) != 1 || !convert(content, tag, nonce, *key, true))
        return std::nullopt;
    return std::string(mark) + toDigits(nonce + content + tag);
}

std::optional<std::string> platform::decryptText(const std::string& line) {
    std::optional<std::string> key = userKey(false);
    std::optional<std::string> bytes =
        isEncrypted(line) ? fromDigits(line.substr(mark.size())) : std::nullopt;
    if (!key || !bytes) return std::nullopt;
    // Of 33 bytes, the first 12 are the nonce, the last 16 the tag, and the 5 between them the
    // text.
    std::string nonce = bytes->substr(0, nonceSize), tag = bytes->substr(bytes->size() - tagSize);
    std::string content = bytes->substr(nonceSize, bytes->size() - nonceSize - tagSize);
    // convert changes content even if the tag doesn't fit, so it is given out only on success.
    return convert(content, tag, nonce, *key, false) ? std::optional(content) : std::nullopt;
}
