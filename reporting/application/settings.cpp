/*
 * Reads one section of the settings when constructed and answers from that copy. Set puts a value
 * into both maps, so that reading sees it at once and Save knows what to write.
 */
#include "reporting/application/settings.h"

#include <charconv>

#include "platform/secrets/secret_text.h"
#include "platform/settings.h"
#include "platform/unicode_case.h"

namespace reporting {

Settings::Settings(const std::string& settingsSection)
    : section(settingsSection), values(platform::readSettings(settingsSection)) {}

std::optional<std::int64_t> Settings::Number(const std::string& key) const {
    std::optional<std::string> text = Text(key);
    std::int64_t number = 0;
    if (!text) return std::nullopt;
    const char* end = text->data() + text->size();
    // The number has to fill the whole text: "12" gives 12, while "12 px", " 12" and "+12" give
    // nothing, as does a number too large for 64 bits.
    auto [stop, error] = std::from_chars(text->data(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::optional<std::string> Settings::Text(const std::string& key) const {
    auto found = values.find(platform::toLowerUnicode(key));
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

void Settings::Set(const std::string& key, std::int64_t value) {
    Set(key, std::to_string(value));
}

void Settings::Set(const std::string& key, const std::string& value) {
    values[platform::toLowerUnicode(key)] = value;
    changed[key] = value;
}

void Settings::Encrypt(const std::string& key) {
    std::optional<std::string> text = Text(key);
    // Encrypting twice would make the first encrypted text the value.
    if (!text || text->empty() || platform::isEncrypted(*text)) return;
    if (std::optional<std::string> encrypted = platform::encryptText(*text)) Set(key, *encrypted);
}

std::error_code Settings::Save() {
    if (changed.empty()) return {};
    std::error_code failure = platform::writeSettings(section, changed);
    // After a failure the changes stay listed, so a later Save writes them again.
    if (!failure) changed.clear();
    return failure;
}

}  // namespace reporting
