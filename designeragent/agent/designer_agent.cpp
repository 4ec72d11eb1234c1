#include "designeragent/agent/designer_agent.h"

#include <utility>

#include "designeragent/document/universe_document.h"

bool answerDesignerMessage(mavik::AgentMessage& message) {
    switch (message.kind) {
        case mavik::MessageKind::create: message.result = new UniverseDocument; return true;
        case mavik::MessageKind::destroy: delete std::exchange(message.result, nullptr); return true;
        case mavik::MessageKind::start: return true;
        default: return false;
    }
}
