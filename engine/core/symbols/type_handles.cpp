/*
 * Hands out handles and finds types by them through blocks of 256 atomic pointers, which are made
 * on first use. Handles come from the free ones before new ones are begun. One given for a compile
 * is also listed as temporary until Keep or ReleaseTemporary takes it off.
 */
#include "core/symbols/type_handles.h"

#include <algorithm>
#include <functional>

void TypeHandles::Set(uint16_t handle, TypeDescriptor* type) {
    std::atomic<Block*>& block = blocks[handle / blockSize];
    // Handle 300 lies in block 1 at place 44.
    if (!block) block = ownedBlocks.emplace_back(std::make_unique<Block>()).get();
    (*block)[handle % blockSize] = type;
}

uint16_t TypeHandles::NewHandle(TypeDescriptor& type, bool permanent) {
    if (free.empty() && next == handleLimit) return 0;
    uint16_t handle = next;
    if (free.empty()) {
        next++;
    } else {
        handle = free.back();
        free.pop_back();
    }
    Set(handle, &type);
    if (!permanent) temporary.push_back(handle);
    return handle;
}

void TypeHandles::Forget(uint16_t handle, bool mayBeGiven) {
    if (!handle || handle >= next) return;
    Set(handle, nullptr);
    bool isTemporary = std::find(temporary.begin(), temporary.end(), handle) != temporary.end();
    // A temporary handle is left to ReleaseTemporary, or it would stand in `free` twice and go to
    // two types.
    if (mayBeGiven && !isTemporary)
        free.insert(std::lower_bound(free.begin(), free.end(), handle, std::greater()), handle);
}

void TypeHandles::Keep(uint16_t handle) {
    std::erase(temporary, handle);
}

// The lowest handle is given first, so that a module compiled twice gets the same ones.
void TypeHandles::ReleaseTemporary() {
    for (uint16_t handle : temporary) Set(handle, nullptr);
    free.insert(free.end(), temporary.begin(), temporary.end());
    std::sort(free.begin(), free.end(), std::greater());
    temporary.clear();
}
