/*
 * Converts texts between UTF-8 and the platform's encoding, returning the full converted length
 * even when the buffer holds less.
 */
#include <algorithm>

#include "core/errors/error_text.h"
#include "core/orx.h"
#include "platform/text.h"
#include "platform/utf8.h"

uint32_t OrxTextFromUtf8(const char* text, char* buffer, uint32_t size) {
    const std::string converted = platform::fromUtf8(text);
    copyText(converted, buffer, size);
    return static_cast<uint32_t>(converted.size());
}

uint32_t OrxTextToUtf8(const char* text, char* buffer, uint32_t size) {
    const std::string converted = platform::toUtf8(text);
    // One byte is kept for the NUL. For "aé" (3 bytes) and size 3, room is 2, inside the é; it
    // steps back to 1 and only "a" is copied.
    std::size_t room = std::min<std::size_t>(converted.size(), size ? size - 1 : 0);
    const auto isInsideLetter = [&] {
        return room < converted.size() && platform::isContinuation(converted[room]);
    };
    while (isInsideLetter()) --room;
    copyText(converted.substr(0, room), buffer, size);
    return static_cast<uint32_t>(converted.size());
}
