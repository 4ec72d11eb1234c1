#pragma once

#include <cassert>
#include <cstdint>

// Script memory: everything that a macro can point to lies in this region of the process.
constexpr uint64_t ORX_REGION_ADDRESS = 0x10000000;
constexpr uint64_t ORX_REGION_SIZE = 0x40000000;

inline bool OrxInRegion(const void* pointer) {
    return reinterpret_cast<uintptr_t>(pointer) - ORX_REGION_ADDRESS < ORX_REGION_SIZE;
}

#pragma pack(push, 1)

// A pointer into script memory in the 4 bytes that a macro sees; 0 is null. It may stand unaligned.
template <typename T>
class ORX_REF {
public:
    ORX_REF() = default;
    ORX_REF(T* pointer) { *this = pointer; }

    ORX_REF& operator=(T* pointer) {
        assert(!pointer || OrxInRegion(pointer));
        address = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(pointer));
        return *this;
    }

    operator T*() const { return reinterpret_cast<T*>(static_cast<uintptr_t>(address)); }
    T* operator->() const { return *this; }

    uint32_t Address() const { return address; }
    static ORX_REF FromAddress(uint32_t address) {
        ORX_REF reference;
        reference.address = address;
        return reference;
    }

private:
    uint32_t address;
};

#pragma pack(pop)

static_assert(sizeof(ORX_REF<void>) == 4 && alignof(ORX_REF<void>) == 1);
