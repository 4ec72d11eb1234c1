// The entry points of the component "SCRIPTER", through which the application uses the script agent.

#include <memory>
#include <utility>

#include "reporting/application/application.h"
#include "scriptagent/agent/script_agent.h"
#include "scriptagent/values/formatted_value.h"
#include "scriptagent/values/script_values.h"

namespace {

// The agent for all messages of kind `start`.
std::unique_ptr<ScriptAgent> agent;
// Start messages that no destroy message has answered yet. After two starts, the first destroy
// leaves 1 and keeps the agent, and the second leaves 0 and deletes it.
int useCount = 0;

}  // namespace

extern "C" {

__attribute__((visibility("default"))) bool PrepareComponent(const reporting::ComponentContext* context);
__attribute__((visibility("default"))) bool AnswerMessage(reporting::AgentMessage* message);

bool PrepareComponent(const reporting::ComponentContext* context) {
    context->application.readers = scriptReaders();
    context->application.formatter = scriptFormatter();
    return OrxiInitHost(static_cast<const ORXI_HOST*>(context->scriptHost)) == 0;
}

bool AnswerMessage(reporting::AgentMessage* message) {
    if (message->kind == reporting::MessageKind::start) {
        // Later starts get the same agent, so its recording and script environment are shared by
        // all users.
        if (!agent) agent = std::make_unique<ScriptAgent>();
        useCount++;
        message->result = agent.get();
        return true;
    }
    // Taking the result out of the message makes a second destroy with that message return false,
    // so that it isn't counted twice.
    if (message->kind != reporting::MessageKind::destroy || !std::exchange(message->result, nullptr))
        return false;
    if (useCount > 0) useCount--;
    if (useCount == 0) agent.reset();
    return true;
}
}
