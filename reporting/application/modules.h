#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

namespace reporting {

class Application;

// Base class of the objects that modules exchange.
class ModuleObject {
public:
    ModuleObject() = default;
    virtual ~ModuleObject() = default;
    ModuleObject(const ModuleObject&) = delete;
    ModuleObject& operator=(const ModuleObject&) = delete;
};

enum class MessageKind : int {
    none = 0,
    create = 1,   // the module creates an object and returns it in `result`
    destroy = 2,  // the module destroys `result` and clears the field
    finish = 3,   // the sender has no more requests for now
    start = 5     // the module gets ready, and may return an object that serves the whole process
};

// A request to the module of this name: Modules::Send.
struct AgentMessage {
    std::string module;  // "SCRIPTER"
    MessageKind kind = MessageKind::none;
    ModuleObject* sender = nullptr;  // on `create`, the parent of the new object
    std::uint32_t argument = 0;
    ModuleObject* result = nullptr;
};

// Opens a library of the suite from the folder of this one. Null: it can't be opened.
void* openSuiteLibrary(const std::string& fileName);

// What a library gets when it is initialised. It may refuse the application.
struct ComponentContext {
    Application& application;
    const void* scriptHost;  // an ORXI_HOST: what the program offers to script environments; null: nothing
};

// The modules of the suite, which answer messages by name. A module is part of the program, or a library in
// the folder of this one that is loaded on first use and exports two functions:
//
//     extern "C" bool PrepareComponent(const reporting::ComponentContext*);
//     extern "C" bool AnswerMessage(reporting::AgentMessage*);
class Modules {
public:
    using Prepare = std::function<bool(const ComponentContext&)>;
    using Answer = std::function<bool(AgentMessage&)>;  // whether it has handled the message

    explicit Modules(Application& owner) : application(owner) {}

    void Add(const std::string& name, Answer answer, Prepare prepare = {});

    // Whether the component exists and is ready to work.
    bool IsAvailable(const std::string& name);
    // False: the module isn't there or refuses the message.
    bool Send(AgentMessage& message);

    const void* scriptHost = nullptr;

private:
    struct Module {
        Answer answer;
        Prepare prepare;
        bool isReady = false;
    };

    bool Load(const std::string& name);

    Application& application;
    std::map<std::string, Module> modules;
};

// Adds the modules of the suite that are no libraries: "DX" and "BATCHCLIENT", whose objects are
// RequestRecorders, and "TEMPLATEMGR" with its TemplateManager.
void addOwnModules(Application& application);

}  // namespace reporting
