/*
 * Registers the modules that need no library, each with an answer function that makes a new object
 * on create and deletes it on destroy. They are added without a prepare function, so they are
 * ready from the first message.
 */
#include "reporting/application/own_modules.h"

#include <functional>

#include "reporting/application/application.h"
#include "reporting/application/request_recorder.h"
#include "reporting/application/template_manager.h"

namespace reporting {

namespace {

// Makes an object for each message that asks for one, and destroys those that come back.
Modules::Answer serve(std::function<ModuleObject*()> make) {
    // Each answer function owns its copy of `make`, so "DX" and "BATCHCLIENT" share the way of
    // making a recorder, but no recorder.
    return [make = std::move(make)](AgentMessage& message) {
        if (message.kind == MessageKind::create) {
            message.result = make();
        } else if (message.kind == MessageKind::destroy) {
            // The sender must not use the object after this message. A null result does no harm,
            // since deleting null does nothing.
            delete message.result;
            message.result = nullptr;
        }
        return true;
    };
}

}  // namespace

void addOwnModules(Application& application) {
    auto makeRecorder = [&application] { return new RequestRecorder(application.directories); };
    application.modules.Add("DX", serve(makeRecorder));
    application.modules.Add("BATCHCLIENT", serve(makeRecorder));
    application.modules.Add("TEMPLATEMGR", serve([] { return new TemplateManager; }));
}

}  // namespace reporting
