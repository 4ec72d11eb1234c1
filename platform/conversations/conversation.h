#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Conversations between programs of the same user: one connects to another by the names of an application and
// a topic, in any case of letters. Then both may send messages and end the conversation. Texts are in UTF-8.
//
// With an event loop, watch Descriptor() for input and call Receive() until it gives nothing. Without one,
// wait for the reply:
//
//     auto conversation = platform::Conversation::Connect("Phonebook", "Numbers");
//     if (!conversation) ...  // nobody accepted
//     uint32_t number = conversation->Send(Kind::request, "Ann");
//     if (auto reply = conversation->WaitForReply(number)) use(reply->data);
//
// conversation_server.h has the other side.
namespace platform {

struct ConversationMessage {
    enum class Kind : uint8_t { connect, execute, poke, request, data, acknowledge };

    Kind kind = Kind::acknowledge;
    bool isReply = false;
    uint16_t status = 0;    // of an acknowledgement: see ConversationStatus
    uint32_t number = 0;    // a reply has that of the message it answers
    std::string item = {};  // what is asked for or sent
    std::string data = {};  // any bytes; of `execute` the command
};

enum ConversationStatus : uint16_t { refused = 0, busy = 0x4000, done = 0x8000 };

// How long to wait for the partner, and what to do meanwhile.
struct WaitOptions {
    std::chrono::milliseconds limit{1000};
    std::function<void()> meanwhile = {};  // called every few milliseconds, to handle the program's events
    std::function<bool()> isOver = {};     // called as often: whether to stop waiting
};

class Conversation {
public:
    using Kind = ConversationMessage::Kind;

    static constexpr std::size_t largestMessage = 200'000;  // bytes

    // Asks all programs that serve the application; the first that accepts gets the conversation. Null: none
    // did.
    static std::unique_ptr<Conversation> Connect(const std::string& application, const std::string& topic,
                                                 const WaitOptions& options = {});
    // Conversations with all programs that accept in time.
    static std::vector<std::unique_ptr<Conversation>> ConnectAll(const std::string& application,
                                                                 const std::string& topic,
                                                                 const WaitOptions& options = {});

    explicit Conversation(int connectedSocket) : socket(connectedSocket) {}
    ~Conversation();
    Conversation(const Conversation&) = delete;
    Conversation& operator=(const Conversation&) = delete;

    int Descriptor() const { return socket; }  // has input when a message or the end has come
    bool IsOpen() const { return open; }       // false: either side has ended it

    // The number that the reply will have. 0: the message is too large, or the partner has gone or takes none
    // in.
    uint32_t Send(Kind kind, std::string_view item, std::string_view data = {});
    // Both end the conversation when the partner doesn't read its replies.
    bool Acknowledge(const ConversationMessage& message, uint16_t status);
    bool Reply(const ConversationMessage& request, std::string_view data);

    std::optional<ConversationMessage> Receive();  // never waits
    // Drops whatever else arrives, such as a late reply. Nothing: none came in time, or the partner has gone.
    std::optional<ConversationMessage> WaitForReply(uint32_t number, const WaitOptions& options = {});

    void End();  // the partner still gets what was sent before

private:
    bool SendMessage(const ConversationMessage& message);

    int socket;
    bool open = true;
    uint32_t lastNumber = 0;
};

// Whether there is a folder for the sockets, which only this user may enter.
bool canConverse();

}  // namespace platform
