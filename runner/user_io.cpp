/*
 * Passes what a macro prints or asks to the host of its context; without such a host it does
 * nothing and still reports success.
 */
#include "runner/user_io.h"

#include <algorithm>
#include <string>

#include "runner/engine_host.h"

ORX_ERROR userIoCallback(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context) {
    EngineHost* host = EngineHost::HostFromContext(context);
    if (!host) return 0;
    if (reply) {
        *reply = host->AskForInput(text, context);
        return 0;
    }
    std::string line;
    if (text && text->data) line.assign(text->data, text->length);
    // One closing zero is dropped and those inside become spaces, so "a\0b\0" prints as "a b".
    if (line.ends_with('\0')) line.pop_back();
    std::ranges::replace(line, '\0', ' ');
    if (!line.empty()) host->PrintLine(ConsoleText::output, line);  // else it failed, or ends in ;
    return 0;
}
