#pragma once

#include <string>
#include <string_view>

#include "core/errors/message_format.h"
#include "core/orx.h"

inline constexpr std::size_t storedTextLimit = 1023;  // of the last error and of a context's error
inline constexpr std::size_t raisedTextLimit = 127;

// The message of an error, in the instance's texts and with its name length. Without an instance the engine's
// own. An error without a text reads as 51 "Internal error".
std::string formatErrorText(orxInstance* instance, int16_t code, MessageInserts inserts);

// "File '%.???s' not found" about no file in particular is "File not found".
std::string withoutNames(std::string text);

// Without names; when there is none, what the host's callback knows of the number.
std::string plainErrorText(orxContext& context, int16_t code);

// Copies as much as fits with its NUL, and returns the length of that.
uint16_t copyText(std::string_view text, char* buffer, std::size_t size);
