#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

class orxTypeDescriptor;

// The types of an instance by the 16-bit handle that stands in type words. Handle 0 is no type. Running
// macros look for them while types are registered, so what is there never moves.
class orxTypeHandles {
public:
    uint16_t NewHandle(orxTypeDescriptor& type, bool permanent);  // 0 when all are taken
    orxTypeDescriptor* Descriptor(uint16_t handle) const {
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
    using Block = std::array<std::atomic<orxTypeDescriptor*>, blockSize>;

    void Set(uint16_t handle, orxTypeDescriptor* type);

    std::array<std::atomic<Block*>, handleLimit / blockSize> blocks{};
    std::vector<std::unique_ptr<Block>> ownedBlocks;
    uint16_t next = 1;           // the lowest handle that was never given
    std::vector<uint16_t> free;  // the lowest last
    std::vector<uint16_t> temporary;
};
