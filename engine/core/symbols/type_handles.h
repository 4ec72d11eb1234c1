#pragma once

#include <cstdint>
#include <vector>

class orxTypeDescriptor;

// The types of an instance by the 16-bit handle that stands in type words. Handle 0 is no type.
class orxTypeHandles {
public:
    uint16_t NewHandle(orxTypeDescriptor& type, bool permanent);  // 0 when all are taken
    orxTypeDescriptor* Descriptor(uint16_t handle) const {
        return handle < types.size() ? types[handle] : nullptr;
    }
    void Forget(uint16_t handle);  // the descriptor is destroyed
    void Keep(uint16_t handle);    // a temporary one is permanent from now on
    void ReleaseTemporary();       // a compile has ended

private:
    std::vector<orxTypeDescriptor*> types{nullptr};
    std::vector<uint16_t> free, temporary;
};
