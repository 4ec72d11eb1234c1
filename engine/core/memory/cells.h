#pragma once

#include <cstring>
#include <type_traits>

#include "core/memory/ref.h"

// P-code operands, packed records and stack cells stand at any address: read and write them here.

template <typename T>
T readAt(const void* at) {
    static_assert(std::is_trivially_copyable_v<T>);
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

template <typename T>
void writeAt(void* at, std::type_identity_t<T> value) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(at, &value, sizeof value);
}

// Integers and Longs that threads share have no lock: each is read and written in one piece.
template <typename T>
constexpr bool isWhole = std::is_integral_v<T> && sizeof(T) <= sizeof(void*);

template <typename T>
T readShared(const void* at) {
    if constexpr (isWhole<T>)
        return __atomic_load_n(static_cast<const T*>(at), __ATOMIC_RELAXED);
    else
        return readAt<T>(at);
}

template <typename T>
void writeShared(void* at, std::type_identity_t<T> value) {
    if constexpr (isWhole<T>)
        __atomic_store_n(static_cast<T*>(at), value, __ATOMIC_RELAXED);
    else
        writeAt<T>(at, value);
}

template <typename T = void>
T* readAddress(const void* at) {
    return orxAddressIn<T>(readAt<std::uint32_t>(at));
}

inline void writeAddress(void* at, const void* address) {
    writeAt<std::uint32_t>(at, orxCellOf(address));
}
