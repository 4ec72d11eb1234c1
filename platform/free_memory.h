#pragma once

#include <cstddef>

namespace platform {

// What this program has in memory, and what it could still take without harm to others.
std::size_t usedMemory();
std::size_t freeMemory();

}  // namespace platform
