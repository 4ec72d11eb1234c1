#pragma once

#include <cstdint>

// The numbers of the engine's messages, by the names that messages.inc gives them.
namespace Message {
#define ORX_MESSAGE(number, name, text) inline constexpr std::int16_t name = number;
#define ORX_MESSAGE_OF_HOST(number, name) inline constexpr std::int16_t name = number;
#include "core/errors/messages.inc"
}  // namespace Message
