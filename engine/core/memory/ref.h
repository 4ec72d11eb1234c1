#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>

// Script data lives in one region of memory, so that an address fits a 4-byte cell: the cell keeps the
// pointer's low 32 bits. Everything that turns pointers into cells and back stands in this file.

inline constexpr std::uintptr_t orxScriptMemoryStart = 0x10000000;
inline constexpr std::size_t orxScriptMemorySize = 0x40000000;

inline bool orxInScriptMemory(const void* address) {
    return reinterpret_cast<std::uintptr_t>(address) - orxScriptMemoryStart < orxScriptMemorySize;
}

// Throws InternalError with a text that says what is wrong: an address outside the region fits no cell.
extern "C" [[noreturn]] __attribute__((visibility("default"))) void OrxRefuseAddress(const void* address);

inline std::uint32_t orxCellOf(const void* address) {
    if (address && !orxInScriptMemory(address)) OrxRefuseAddress(address);
    return static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(address));
}

template <typename T = void>
T* orxAddressIn(std::uint32_t cell) {
    return reinterpret_cast<T*>(static_cast<std::uintptr_t>(cell));
}

#pragma pack(push, 1)

// A pointer into script memory, 4 bytes wide, at any address. A plain value: it owns nothing and starts
// undefined unless written with braces, so that records and unions can hold it.
template <typename T>
class orxRef {
public:
    orxRef() = default;
    orxRef(T* target) : cell(orxCellOf(target)) {}
    template <typename U>
    requires std::convertible_to<U*, T*> orxRef(orxRef<U> other)
        : orxRef(static_cast<T*>(static_cast<U*>(other))) {}

    operator T*() const { return orxAddressIn<T>(cell); }
    T* operator->() const { return orxAddressIn<T>(cell); }
    T* Get() const { return orxAddressIn<T>(cell); }

private:
    std::uint32_t cell;
};

#pragma pack(pop)

static_assert(sizeof(orxRef<void>) == 4 && alignof(orxRef<void>) == 1);
