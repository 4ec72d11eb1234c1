#pragma once

namespace reporting {

// Whatever modules send to each other.
class ModuleObject {
public:
    ModuleObject() = default;
    virtual ~ModuleObject() = default;
    ModuleObject(const ModuleObject&) = delete;
    ModuleObject& operator=(const ModuleObject&) = delete;
};

}  // namespace reporting
