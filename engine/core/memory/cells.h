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

// Integers and Longs that threads share have no lock: each is read and written in one piece.
template <typename T>
constexpr bool orxIsWhole = std::is_integral_v<T> && sizeof(T) <= sizeof(void*);

template <typename T>
T orxReadShared(const void* at) {
    if constexpr (orxIsWhole<T>)
        return __atomic_load_n(static_cast<const T*>(at), __ATOMIC_RELAXED);
    else
        return orxRead<T>(at);
}

template <typename T>
void orxWriteShared(void* at, std::type_identity_t<T> value) {
    if constexpr (orxIsWhole<T>)
        __atomic_store_n(static_cast<T*>(at), value, __ATOMIC_RELAXED);
    else
        orxWrite<T>(at, value);
}

template <typename T = void>
T* orxReadAddress(const void* at) {
    return orxAddressIn<T>(orxRead<std::uint32_t>(at));
}

inline void orxWriteAddress(void* at, const void* address) {
    orxWrite<std::uint32_t>(at, orxCellOf(address));
}
