#include "platform/conversations/conversation.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <vector>

#include "platform/conversations/socket_folder.h"

namespace platform {

namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

// The first bytes of a message on the socket.
struct Header {
    uint8_t kind;
    uint8_t isReply;
    uint16_t status;
    uint32_t number;
    uint32_t itemLength;
};

bool waitFor(std::vector<pollfd> sockets, milliseconds longest) {
    return poll(sockets.data(), sockets.size(), static_cast<int>(longest.count())) > 0;
}

class Wait {
public:
    explicit Wait(const WaitOptions& waiting) : options(waiting), end(steady_clock::now() + options.limit) {}

    // Returns when there may be input. False: the time is over.
    bool ForInput(const std::vector<pollfd>& sockets) {
        constexpr milliseconds pause{5};
        auto rest = std::chrono::ceil<milliseconds>(end - steady_clock::now());
        if (rest <= milliseconds::zero()) return false;
        bool isAsked = options.meanwhile || options.isOver;
        if (waitFor(sockets, isAsked ? std::min(rest, pause) : rest)) return true;
        if (options.meanwhile) options.meanwhile();
        return !options.isOver || !options.isOver();
    }

private:
    const WaitOptions& options;
    steady_clock::time_point end;
};

std::optional<ConversationMessage> decode(std::string_view bytes) {
    Header header;
    if (bytes.size() < sizeof header) return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    bytes.remove_prefix(sizeof header);
    if (header.kind > static_cast<uint8_t>(ConversationMessage::Kind::acknowledge) ||
        header.itemLength > bytes.size())
        return {};
    ConversationMessage message{.kind = static_cast<ConversationMessage::Kind>(header.kind),
                                .isReply = header.isReply != 0,
                                .status = header.status,
                                .number = header.number};
    message.item = bytes.substr(0, header.itemLength);
    message.data = bytes.substr(header.itemLength);
    return message;
}

// Connections to all that may serve the application, each asked for the topic.
std::vector<std::unique_ptr<Conversation>> askServers(const std::string& application,
                                                      const std::string& topic) {
    std::vector<std::unique_ptr<Conversation>> asked;
    for (const std::string& path : serverSockets(application)) {
        int socket = connectToSocket(path);
        if (socket < 0) continue;
        auto conversation = std::make_unique<Conversation>(socket);
        if (conversation->Send(Conversation::Kind::connect, application, topic))
            asked.push_back(std::move(conversation));
    }
    return asked;
}

// The first that accepts, or all that do in time.
std::vector<std::unique_ptr<Conversation>> connect(const std::string& application, const std::string& topic,
                                                   const WaitOptions& options, std::size_t most) {
    std::vector<std::unique_ptr<Conversation>> asked = askServers(application, topic), accepted;
    Wait wait(options);
    while (!asked.empty()) {
        std::vector<pollfd> sockets;
        for (std::unique_ptr<Conversation>& conversation : asked) {
            std::optional<ConversationMessage> answer = conversation->Receive();
            if (answer && answer->status == done) {
                accepted.push_back(std::move(conversation));
                if (accepted.size() == most) return accepted;
            } else if (conversation->IsOpen()) {
                sockets.push_back({conversation->Descriptor(), POLLIN, 0});
            }
        }
        std::erase_if(asked, [](auto& conversation) { return !conversation || !conversation->IsOpen(); });
        if (!asked.empty() && !wait.ForInput(sockets)) break;
    }
    return accepted;
}

}  // namespace

std::unique_ptr<Conversation> Conversation::Connect(const std::string& application, const std::string& topic,
                                                    const WaitOptions& options) {
    std::vector<std::unique_ptr<Conversation>> accepted = connect(application, topic, options, 1);
    return accepted.empty() ? nullptr : std::move(accepted.front());
}

std::vector<std::unique_ptr<Conversation>> Conversation::ConnectAll(const std::string& application,
                                                                    const std::string& topic,
                                                                    const WaitOptions& options) {
    return connect(application, topic, options, std::size_t(-1));
}

Conversation::~Conversation() {
    close(socket);
}

uint32_t Conversation::Send(Kind kind, std::string_view item, std::string_view data) {
    ConversationMessage message{
        .kind = kind, .number = ++lastNumber, .item = std::string(item), .data = std::string(data)};
    return SendMessage(message) ? message.number : 0;
}

bool Conversation::Acknowledge(const ConversationMessage& message, uint16_t status) {
    return SendMessage(
        {.kind = Kind::acknowledge, .isReply = true, .status = status, .number = message.number});
}

bool Conversation::Reply(const ConversationMessage& request, std::string_view data) {
    return SendMessage({.kind = Kind::data,
                        .isReply = true,
                        .status = done,
                        .number = request.number,
                        .item = request.item,
                        .data = std::string(data)});
}

bool Conversation::SendMessage(const ConversationMessage& message) {
    // A client that doesn't read its replies delays all others, so the server waits for it only briefly.
    const milliseconds longestJam{message.isReply ? 200 : 1000};
    Header header{static_cast<uint8_t>(message.kind), message.isReply, message.status, message.number,
                  static_cast<uint32_t>(message.item.size())};
    if (!open || sizeof header + message.item.size() + message.data.size() > largestMessage) return false;
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes += message.item;
    bytes += message.data;
    auto isSent = [&] { return ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) >= 0; };
    if (isSent()) return true;
    if (errno != EAGAIN) return false;  // a partner that has gone may have left messages
    if (waitFor({{socket, POLLOUT, 0}}, longestJam) && isSent()) return true;
    if (message.isReply) End();
    return false;
}

std::optional<ConversationMessage> Conversation::Receive() {
    if (!open) return {};
    char any;
    ssize_t size = 0;
    do {
        size = recv(socket, &any, sizeof any, MSG_PEEK | MSG_TRUNC);
    } while (size < 0 &&
             (errno == EINTR || errno == ECONNRESET));  // ECONNRESET comes before the last messages
    if (size < 0 && errno == EAGAIN) return {};
    std::string bytes(size > 0 ? size : 0, 0);
    std::optional<ConversationMessage> message;
    if (size > 0 && recv(socket, bytes.data(), bytes.size(), 0) == size) message = decode(bytes);
    if (!message) End();
    return message;
}

std::optional<ConversationMessage> Conversation::WaitForReply(uint32_t number, const WaitOptions& options) {
    Wait wait(options);
    do {
        std::optional<ConversationMessage> message = Receive();
        if (message && message->isReply && message->number == number) return message;
        if (!message && number == 0) break;  // nothing was sent: only the partner's end is looked for
    } while (open && wait.ForInput({{socket, POLLIN, 0}}));
    return {};
}

void Conversation::End() {
    open = false;
    shutdown(socket, SHUT_RDWR);
}

bool canConverse() {
    return !socketFolder().empty();
}

}  // namespace platform
