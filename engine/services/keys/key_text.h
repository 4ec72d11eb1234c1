#pragma once

#include <string_view>
#include <vector>

#include "core/orx_windows.h"

// Parses a text for SendKeys: "abc" is typed, "{ENTER}" names a key, "{TAB 3}" repeats one, and "+", "^" and
// "%" hold Shift, Ctrl and Alt during the next key or "(group)".

struct QueuedKey {
    uint16_t code;          // Shift, Ctrl and Alt press the key the first time and release it the next
    uint8_t character = 0;  // that the key types; 0: none

    bool operator==(const QueuedKey&) const = default;
};

enum class KeyTextError : int16_t { None, OpenBrace, UnknownKey, OpenGroup, BadCount };

// Appends to the queue, also the keys before an error. Raises OutOfMemory for too many keys.
KeyTextError preprocessKeys(std::string_view text, std::vector<QueuedKey>& queue);

// Each key is pressed and released, while modifiers are held.
std::vector<ORX_KEY> keyEvents(const std::vector<QueuedKey>& queue);
