#pragma once

#include <cstring>
#include <type_traits>

#include "core/memory/ref.h"

// P-code operands, packed records and stack cells stand at any address: read and write them here.

template <typename T>
T orxRead(const void* at) {
    static_assert(std::is_trivially_copyable_v<T>);
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

template <typename T>
void orxWrite(void* at, std::type_identity_t<T> value) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(at, &value, sizeof value);
}

template <typename T = void>
T* orxReadAddress(const void* at) {
    return orxAddressIn<T>(orxRead<std::uint32_t>(at));
}

inline void orxWriteAddress(void* at, const void* address) {
    orxWrite<std::uint32_t>(at, orxCellOf(address));
}
