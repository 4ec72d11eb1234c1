#pragma once

#include <functional>
#include <map>
#include <string>

#include "reporting/application/agent_message.h"

namespace reporting {

class Application;

// Opens a library of the suite from the folder of this one. Null: it can't be opened.
void* openSuiteLibrary(const std::string& fileName);

// What a component is told when it gets ready. It may refuse to work for this application.
struct ComponentContext {
    Application& application;
    const void* scriptHost;  // an ORXI_HOST: what the program offers to script environments; null: nothing
};

// The parts of the suite that answer messages by name. Some belong to the program, others are libraries
// beside this one, which are loaded when they are first needed. These export two functions:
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

}  // namespace reporting
