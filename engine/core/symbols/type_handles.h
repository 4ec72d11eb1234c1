#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

class TypeDescriptor;

// The types of an instance by the 16-bit handle that stands in type words. Handle 0 is no type. Running
// macros look for them while types are registered, so what is there never moves.
class TypeHandles {
public:
    uint16_t NewHandle(TypeDescriptor& type, bool permanent);  // 0 when all are taken
    TypeDescriptor* Descriptor(uint16_t handle) const {
        if (handle >= handleLimit) return nullptr;
        const Block* block = blocks[handle / blockSize].load(std::memory_order_acquire);
        return block ? (*block)[handle % blockSize].load(std::memory_order_acquire) : nullptr;
    }
    void Forget(uint16_t handle, bool mayBeGiven);  // the descriptor is destroyed
    void Keep(uint16_t handle);                     // a temporary one is permanent from now on
    void ReleaseTemporary();                        // a compile has ended

private:
    static constexpr uint16_t handleLimit = 0x8000;  // the bit above marks objects that are made on first use
    static constexpr uint16_t blockSize = 256;
    using Block = std::array<std::atomic<TypeDescriptor*>, blockSize>;

    void Set(uint16_t handle, TypeDescriptor* type);

    std::array<std::atomic<Block*>, handleLimit / blockSize> blocks{};
    std::vector<std::unique_ptr<Block>> ownedBlocks;
    uint16_t next = 1;           // the lowest handle that was never given
    std::vector<uint16_t> free;  // the lowest last
    std::vector<uint16_t> temporary;
};
