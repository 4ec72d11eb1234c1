#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/host/engine_object.h"
#include "core/threads/lock.h"
#include "platform/conversations/conversation.h"

// The DDE conversations that the macros of an instance hold, each under the number of its channel. It lives
// as the shared object `_DDE`. Channels that aren't open take everything and do nothing.
class DdeState : public EngineObject {
public:
    static constexpr const char* className = "_DDE";

    explicit DdeState(orxInstance& owner) : instance(owner) {}
    ~DdeState() override;

    int16_t Initiate(const std::string& application, const std::string& topic);  // 0: no conversation
    uint16_t Execute(int16_t channel,
                     std::string_view command);  // what the partner answers, 0 when it doesn't
    std::string Request(int16_t channel, std::string_view item);
    void Poke(int16_t channel, std::string_view item, std::string_view data);
    void Terminate(int16_t number);

    int16_t TakeLastError();  // of the latest call that failed; 0: none since it was last asked for

    // False: programs have no place here where they could meet. Known once a conversation was to begin.
    bool CanConverse() const { return canConverse; }

private:
    // A number for each way to fail, as DDEAppReturnCode tells it.
    enum Failure : int16_t {
        partnerBusy = 16385,
        requestTimedOut = 16386,
        executeTimedOut = 16389,
        partnerRefused = 16393,
        nobodyAccepted = 16394,
        pokeTimedOut = 16395,
        partnerGone = 16398,
    };

    struct Channel {
        std::unique_ptr<platform::Conversation> conversation;
        ReentrantLock lock;  // of whoever waits for an answer
    };

    std::shared_ptr<Channel> Find(int16_t number);  // null: it isn't open
    platform::WaitOptions WaitOptions() const;
    platform::ConversationMessage Transact(int16_t number, platform::ConversationMessage::Kind kind,
                                           std::string_view item, std::string_view data,
                                           Failure whenTimedOut);

    orxInstance& instance;
    ReentrantLock channelsLock;                      // never held while a partner is waited for
    std::vector<std::shared_ptr<Channel>> channels;  // from number 1 on; null: free
    std::atomic<int16_t> lastError = 0;
    std::atomic<bool> canConverse = true;
};
