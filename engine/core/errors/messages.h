#pragma once

#include <cstdint>

// The engine's own text of a message, null when it has none. An error -n and the text 65536 - n are one.
const char* messageText(int32_t number);

// The index under which a host's resource routine supplies the text of a message, 0 for one it doesn't know.
// Positive numbers have the index number + 12 and errors -n the index n, but for the first twelve.
uint16_t resourceIndex(int32_t number);

// Replaces a message, or removes it with a null text, for as long as this object lives: so a test starts an
// instance with libraries switched on or off. The latest one wins.
class ReplacedMessage {
public:
    ReplacedMessage(int32_t number, const char* text);
    ~ReplacedMessage();
    ReplacedMessage(const ReplacedMessage&) = delete;
    ReplacedMessage& operator=(const ReplacedMessage&) = delete;

private:
    friend const char* messageText(int32_t number);

    static inline ReplacedMessage* latest = nullptr;

    uint16_t id;
    const char* text;
    ReplacedMessage* earlier;
};
