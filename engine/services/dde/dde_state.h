#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/host/engine_object.h"
#include "core/threads/lock.h"
#include "platform/conversations/conversation.h"

// The DDE conversations of an instance's macros, by the numbers of their channels. It is the shared object
// `_DDE`. Calls for closed channels are ignored.
class DdeState : public EngineObject {
public:
    static constexpr const char* className = "_DDE";

    explicit DdeState(orxInstance& owner) : instance(owner) {}
    ~DdeState() override;

    int16_t Initiate(const std::string& application, const std::string& topic);  // 0: no conversation
    uint16_t Execute(int16_t channel,
                     std::string_view command);  // the partner's status; 0: no answer
    std::string Request(int16_t channel, std::string_view item);
    void Poke(int16_t channel, std::string_view item, std::string_view data);
    void Terminate(int16_t number);

    int16_t TakeLastError();  // and reset it to 0

    // False: the folder for the sockets of conversations is missing. Set by the first Initiate.
    bool CanConverse() const { return canConverse; }

private:
    // The errors of DDEAppReturnCode.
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
        ReentrantLock lock;  // held while a macro waits for an answer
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
