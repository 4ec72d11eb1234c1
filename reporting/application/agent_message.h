#pragma once

#include <cstdint>
#include <string>

#include "reporting/application/module_object.h"

namespace reporting {

enum class MessageKind : int {
    none = 0,
    create = 1,   // the module stores the object that it makes as the result
    destroy = 2,  // it destroys the result and clears the field
    finish = 3,   // the sender has no more requests for now
    start = 5     // it gets ready, and may answer with an object that serves the whole process
};

// What one module asks another, by name: Modules::Send.
struct AgentMessage {
    std::string module;  // "SCRIPTER"
    MessageKind kind = MessageKind::none;
    ModuleObject* sender = nullptr;  // on `create`, the parent of the new object
    std::uint32_t argument = 0;
    ModuleObject* result = nullptr;
};

}  // namespace reporting
