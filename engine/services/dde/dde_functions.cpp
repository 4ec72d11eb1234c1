#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/descriptor.h"
#include "platform/lost_characters.h"
#include "platform/text.h"
#include "services/dde/dde_state.h"

// The DDE functions of macros. Texts are sent in UTF-8, with a NUL at the end.

namespace {

std::string nameFor(const char* text) {
    return platform::toUtf8(text ? text : "");
}
std::string textFor(const char* text) {
    return nameFor(text) + '\0';
}

// Calls `work` with the instance's conversations. The result is 0 when it has none, and after an error.
template <typename Work>
auto withState(orxContext* context, Work&& work) -> decltype(work(std::declval<DdeState&>())) {
    try {
        if (DdeState* state = context->Instance()->ddeState) return work(*state);
        context->SetError(Message::InternalError);
    } catch (...) {
        orxError error = caughtError();
        context->SetErrorInfo({.code = error.code, .text = error.text});
    }
    return decltype(work(std::declval<DdeState&>()))();
}

void requirePlaceToMeet(const DdeState& state) {
    if (!state.CanConverse()) throw orxError(Message::InternalError);
}

}  // namespace

int16_t DDEInitiate(orxContext* context, const char* application, const char* topic) {
    return withState(context, [&](DdeState& state) {
        int16_t channel = state.Initiate(nameFor(application), nameFor(topic));
        if (!channel)
            throw orxError(Message::InternalError, "No running program answers to \"" +
                                                       std::string(application) + "\" with the topic \"" +
                                                       topic + '"');
        return channel;
    });
}

int32_t DDEExecute(orxContext* context, int16_t channel, const char* command) {
    return withState(context, [&](DdeState& state) -> int32_t {
        requirePlaceToMeet(state);
        return state.Execute(channel, textFor(command));
    });
}

ORX_DESCR DDERequest(orxContext* context, int16_t channel, const char* item) {
    return withState(context, [&](DdeState& state) -> ORX_DESCR {
        constexpr std::size_t longestReply = 32767;
        const std::string reply = state.Request(channel, nameFor(item));
        if (platform::fromUtf8(reply).size() > longestReply) return {};
        const std::string text = reply.substr(0, reply.find('\0'));
        return newStringDescr(*context, platform::textForMacros(text, "The reply"));
    });
}

void DDEPoke(orxContext* context, int16_t channel, const char* item, const char* data) {
    withState(context, [&](DdeState& state) { state.Poke(channel, nameFor(item), textFor(data)); });
}

void DDETerminate(orxContext* context, int16_t channel) {
    withState(context, [&](DdeState& state) {
        requirePlaceToMeet(state);
        state.Terminate(channel);
    });
}

int16_t DDEAppReturnCode(orxContext* context) {
    return withState(context, [&](DdeState& state) {
        requirePlaceToMeet(state);
        return state.TakeLastError();
    });
}
