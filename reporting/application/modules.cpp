/*
 * Finds modules by name and passes messages to them. A message goes through Send to IsAvailable,
 * which loads an unknown module from a library if the table of libraries names one, then prepares
 * it, and only then does the answer function of the module see the message. Modules of the program
 * and of libraries end up in the same map, so senders can't tell them apart.
 */
#include "reporting/application/modules.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/libraries.h"
#include "reporting/application/application.h"
#include "reporting/application/request_recorder.h"
#include "reporting/application/template_manager.h"

namespace reporting {

namespace {

struct ComponentLibrary {
    std::string_view component;
    const char* library;
};
constexpr ComponentLibrary libraries[] = {{"SCRIPTER", "libRunnel.so"}};

void inThisLibrary() {}

// The address of `inThisLibrary` tells the platform which library this code is in, and so which
// folder to search.
std::string pathOfLibrary(const std::string& fileName) {
    return platform::libraryFolderOf(inThisLibrary) + '/' + fileName;
}

// Answers `create` messages with a new object, and deletes the object of `destroy` messages.
Modules::Answer serve(std::function<ModuleObject*()> make) {
    return [make = std::move(make)](AgentMessage& message) {
        if (message.kind == MessageKind::create) {
            message.result = make();
        } else if (message.kind == MessageKind::destroy) {
            // Deletes through the virtual destructor of ModuleObject. Clearing the field keeps the
            // sender from holding a dangling pointer.
            delete message.result;
            message.result = nullptr;
        }
        // Other kinds, such as `start` and `finish`, count as handled although nothing happens.
        return true;
    };
}

}  // namespace

void* openSuiteLibrary(const std::string& fileName) {
    return platform::openLibrary(pathOfLibrary(fileName));
}

void Modules::Add(const std::string& name, Answer answer, Prepare prepare) {
    // A second module of the same name replaces the first, and has to be prepared again before its
    // next message.
    modules[name] = {std::move(answer), std::move(prepare), false};
}

bool Modules::IsAvailable(const std::string& name) {
    if (!modules.contains(name) && !Load(name)) return false;
    Module& module = modules[name];
    // A module without `prepare` is ready at once. One that refuses stays in the map and is asked
    // again on the next call, while one that has accepted isn't prepared twice.
    if (!module.isReady) module.isReady = !module.prepare || module.prepare({application, scriptHost});
    return module.isReady;
}

bool Modules::Send(AgentMessage& message) {
    return IsAvailable(message.module) && modules[message.module].answer(message);
}

bool Modules::Load(const std::string& name) {
    const auto* known = std::ranges::find(libraries, name, &ComponentLibrary::component);
    if (known == std::end(libraries)) return false;
    std::string path = pathOfLibrary(known->library);
    void* library = openSuiteLibrary(known->library);
    if (!library) {
        application.log.Write("The component " + name + " can't be loaded from " + path + ".");
        return false;
    }
    // Both functions are looked up by their plain names, which is why the library has to export
    // them as extern "C" with just these signatures.
    auto prepare = reinterpret_cast<bool (*)(const ComponentContext*)>(
        platform::findFunction(library, "PrepareComponent"));
    auto answer = reinterpret_cast<bool (*)(AgentMessage*)>(platform::findFunction(library, "AnswerMessage"));
    if (!prepare || !answer) {
        application.log.Write(path + " is no component.");
        return false;
    }
    // The stored functions point into the library, so it must stay open from here on. The lambdas
    // turn the references of Answer and Prepare into the pointers that the exported functions
    // take.
    Add(
        name, [answer](AgentMessage& message) { return answer(&message); },
        [prepare](const ComponentContext& context) { return prepare(&context); });
    return true;
}

void addOwnModules(Application& application) {
    // The recorder's maker keeps a reference to the application and reads its directories at each
    // create message, so the application must outlive its modules.
    auto makeRecorder = [&application] { return new RequestRecorder(application.directories); };
    application.modules.Add("DX", serve(makeRecorder));
    application.modules.Add("BATCHCLIENT", serve(makeRecorder));
    application.modules.Add("TEMPLATEMGR", serve([] { return new TemplateManager; }));
}

}  // namespace reporting
