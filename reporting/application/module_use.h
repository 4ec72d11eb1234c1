/*
 * Ties an object of a module to a scope: the constructor sends a create message through the
 * application's modules, and the destructor sends the same message again as destroy. The
 * application must therefore outlive this object.
 */
#pragma once

#include <string>

#include "reporting/application/application.h"

namespace reporting {

// Creates an object of a module, and returns it to the module on destruction.
template <typename Object>
class ModuleUse {
public:
    ModuleUse(Application& owner, const std::string& module)
        : application(owner), message{module, MessageKind::create, &owner} {
        isReached = application.modules.Send(message);
        // A result of another type leaves `object` null but stays in `message.result`, so the
        // destructor still hands it back to its module.
        object = isReached ? dynamic_cast<Object*>(message.result) : nullptr;
    }
    ~ModuleUse() {
        message.kind = MessageKind::destroy;
        if (message.result) application.modules.Send(message);
    }
    ModuleUse(const ModuleUse&) = delete;
    ModuleUse& operator=(const ModuleUse&) = delete;

    bool IsReached() const { return isReached; }
    explicit operator bool() const { return object; }
    Object* operator->() const { return object; }

private:
    Application& application;
    AgentMessage message;
    Object* object = nullptr;
    bool isReached = false;
};

}  // namespace reporting
