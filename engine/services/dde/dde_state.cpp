#include "services/dde/dde_state.h"

#include <algorithm>

#include "core/instance/instance.h"

orxDdeState::~orxDdeState() {
    instance.ddeState = nullptr;
}

// Whatever handles events meanwhile may run macros that use and end the same conversations.
platform::Patience orxDdeState::Patience() const {
    return {.meanwhile = [&host = instance] { host.callbacks.desktop.dispatch(&host); }};
}

std::shared_ptr<platform::Conversation>* orxDdeState::Find(int16_t channel) {
    bool isKnown = channel > 0 && static_cast<std::size_t>(channel) <= channels.size();
    return isKnown && channels[channel - 1] ? &channels[channel - 1] : nullptr;
}

int16_t orxDdeState::Initiate(const std::string& application, const std::string& topic) {
    canConverse = platform::canConverse();
    if (!canConverse) return 0;
    std::shared_ptr<platform::Conversation> conversation =
        platform::Conversation::connect(application, topic, Patience());
    if (!conversation) {
        lastError = nobodyAccepted;
        return 0;
    }
    auto place = std::ranges::find(channels, nullptr);
    if (place == channels.end()) place = channels.emplace(place);
    *place = std::move(conversation);
    return static_cast<int16_t>(place - channels.begin() + 1);
}

void orxDdeState::Terminate(int16_t channel) {
    if (auto* conversation = Find(channel)) conversation->reset();
}

// The partner's answer. One that says nothing stands for none.
platform::ConversationMessage orxDdeState::Transact(int16_t channel, platform::ConversationMessage::Kind kind,
                                                    std::string_view item, std::string_view data,
                                                    Failure whenTimedOut) {
    auto* found = Find(channel);
    if (!found) return {};
    // Held here, as events are handled meanwhile, and a macro that they run may end the conversation.
    std::shared_ptr<platform::Conversation> conversation = *found;
    std::optional<platform::ConversationMessage> reply =
        conversation->waitForReply(conversation->send(kind, item, data), Patience());
    if (!reply)
        lastError = conversation->isOpen() ? whenTimedOut : partnerGone;
    else if (reply->status & platform::busy)
        lastError = partnerBusy;
    else if (!(reply->status & platform::done))
        lastError = partnerRefused;
    return reply.value_or(platform::ConversationMessage{});
}

uint16_t orxDdeState::Execute(int16_t channel, std::string_view command) {
    return Transact(channel, platform::ConversationMessage::Kind::execute, {}, command, executeTimedOut)
        .status;
}

std::string orxDdeState::Request(int16_t channel, std::string_view item) {
    return Transact(channel, platform::ConversationMessage::Kind::request, item, {}, requestTimedOut).data;
}

void orxDdeState::Poke(int16_t channel, std::string_view item, std::string_view data) {
    Transact(channel, platform::ConversationMessage::Kind::poke, item, data, pokeTimedOut);
}

int16_t orxDdeState::TakeLastError() {
    return std::exchange(lastError, int16_t{0});
}
