#include "services/dde/dde_state.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/threads/long_wait.h"
#include "core/threads/thread.h"

DdeState::~DdeState() {
    instance.ddeState = nullptr;
}

// Handling events may run other macros, which use and end the same conversations.
platform::WaitOptions DdeState::WaitOptions() const {
    const orxThread* thread = orxInstance::CurrentThread();
    return {.limit = std::chrono::seconds(1),
            .meanwhile = [&host = instance] { host.callbacks.desktop.dispatch(&host); },
            .isOver = [thread] { return thread && thread->haltRequested; }};
}

std::shared_ptr<DdeState::Channel> DdeState::Find(int16_t number) {
    LockGuard guard(channelsLock);
    bool isKnown = number > 0 && static_cast<std::size_t>(number) <= channels.size();
    return isKnown ? channels[number - 1] : nullptr;
}

int16_t DdeState::Initiate(const std::string& application, const std::string& topic) {
    canConverse = platform::canConverse();
    if (!canConverse) return 0;
    auto channel = std::make_shared<Channel>();
    channel->conversation = platform::Conversation::Connect(application, topic, WaitOptions());
    if (!channel->conversation) {
        lastError = nobodyAccepted;
        return 0;
    }
    LockGuard guard(channelsLock);
    auto place = std::ranges::find(channels, nullptr);
    if (place == channels.end()) place = channels.emplace(place);
    *place = std::move(channel);
    return static_cast<int16_t>(place - channels.begin() + 1);
}

void DdeState::Terminate(int16_t number) {
    std::shared_ptr<Channel> ended = Find(number);  // destroyed after the lock
    LockGuard guard(channelsLock);
    if (ended && channels[number - 1] == ended) channels[number - 1] = nullptr;
}

// The status of the partner's answer, or that of a missing one.
platform::ConversationMessage DdeState::Transact(int16_t number, platform::ConversationMessage::Kind kind,
                                                 std::string_view item, std::string_view data,
                                                 Failure whenTimedOut) {
    std::shared_ptr<Channel> channel = Find(number);
    if (!channel) return {};
    LongLock others(channel->lock);
    platform::Conversation& conversation = *channel->conversation;
    std::optional<platform::ConversationMessage> reply =
        conversation.WaitForReply(conversation.Send(kind, item, data), WaitOptions());
    if (!reply)
        lastError = conversation.IsOpen() ? whenTimedOut : partnerGone;
    else if (reply->status & platform::busy)
        lastError = partnerBusy;
    else if (!(reply->status & platform::done))
        lastError = partnerRefused;
    return reply.value_or(platform::ConversationMessage{});
}

uint16_t DdeState::Execute(int16_t channel, std::string_view command) {
    return Transact(channel, platform::ConversationMessage::Kind::execute, {}, command, executeTimedOut)
        .status;
}

std::string DdeState::Request(int16_t channel, std::string_view item) {
    return Transact(channel, platform::ConversationMessage::Kind::request, item, {}, requestTimedOut).data;
}

void DdeState::Poke(int16_t channel, std::string_view item, std::string_view data) {
    Transact(channel, platform::ConversationMessage::Kind::poke, item, data, pokeTimedOut);
}

int16_t DdeState::TakeLastError() {
    return lastError.exchange(0);
}
