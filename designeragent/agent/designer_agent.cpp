/*
 * Creates a universe document as the result of a message and deletes it on another; a start
 * message needs no work.
 */
#include "designeragent/agent/designer_agent.h"

#include <utility>

#include "designeragent/document/universe_document.h"

bool answerDesignerMessage(reporting::AgentMessage& message) {
    switch (message.kind) {
        case reporting::MessageKind::create: message.result = new UniverseDocument; return true;
        // The result is null before the document goes, so a repeated destroy deletes nothing.
        case reporting::MessageKind::destroy: delete std::exchange(message.result, nullptr); return true;
        case reporting::MessageKind::start: return true;
        default: return false;
    }
}
