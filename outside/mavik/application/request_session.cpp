/*
 * Sends a create message to a module on construction, and the same message as destroy at the end
 * if it holds a result.
 */
#include "outside/mavik/application/request_session.h"

namespace mavik {

// The member message must be declared before isReached, whose initialisation sends it.
RequestSession::RequestSession(Application& sender, const std::string& module)
    : application(sender),
      message{.module = module, .kind = MessageKind::create, .sender = &sender},
      isReached(sender.modules.Send(message)) {}

RequestSession::~RequestSession() {
    if (!message.result) return;
    message.kind = MessageKind::destroy;
    application.modules.Send(message);
}

}  // namespace mavik
