#include "core/symbols/type_handles.h"

#include <algorithm>
#include <functional>

static constexpr std::size_t handleLimit = 0x8000;  // the bit above marks objects that are made on first use

uint16_t orxTypeHandles::NewHandle(orxTypeDescriptor& type, bool permanent) {
    if (free.empty() && types.size() == handleLimit) return 0;
    uint16_t handle = uint16_t(types.size());
    if (free.empty()) {
        types.push_back(&type);
    } else {
        handle = free.back();
        free.pop_back();
        types[handle] = &type;
    }
    if (!permanent) temporary.push_back(handle);
    return handle;
}

void orxTypeHandles::Forget(uint16_t handle) {
    if (handle < types.size()) types[handle] = nullptr;
}

void orxTypeHandles::Keep(uint16_t handle) {
    std::erase(temporary, handle);
}

// The lowest handle is given first, so that a module compiled twice gets the same ones.
void orxTypeHandles::ReleaseTemporary() {
    for (uint16_t handle : temporary) types[handle] = nullptr;
    free.insert(free.end(), temporary.begin(), temporary.end());
    std::sort(free.begin(), free.end(), std::greater());
    temporary.clear();
}
