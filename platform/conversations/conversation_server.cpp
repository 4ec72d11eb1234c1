#include "platform/conversations/conversation_server.h"

#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

#include "platform/conversations/socket_folder.h"
#include "platform/letter_case.h"
#include "platform/text.h"

namespace platform {

static std::error_code lastError() {
    return {errno, std::generic_category()};
}

static bool watch(int events, int file) {
    epoll_event event{.events = EPOLLIN, .data = {.fd = file}};
    return epoll_ctl(events, EPOLL_CTL_ADD, file, &event) == 0;
}

// An error that names the folders in question.
class FolderMissing : public std::error_category {
    const char* name() const noexcept override { return "conversations"; }
    std::string message(int) const override { return whyNoSocketFolder(); }
};

std::error_code ConversationServer::Start() {
    static const FolderMissing folderMissing;
    if (!canConverse()) return {1, folderMissing};
    events = epoll_create1(EPOLL_CLOEXEC);
    if (events < 0) return lastError();
    path = newServerSocket(application);
    listener = listenAtSocket(path);
    return listener >= 0 && watch(events, listener) ? std::error_code() : lastError();
}

ConversationServer::~ConversationServer() {
    if (listener >= 0) {
        unlink(path.c_str());
        close(listener);
    }
    if (events >= 0) close(events);
}

void ConversationServer::HandleWaiting(int milliseconds) {
    epoll_event waiting[16];
    int count = epoll_wait(events, waiting, std::size(waiting), milliseconds);
    for (int i = 0; i < count; ++i) {
        if (waiting[i].data.fd == listener) {
            AdmitClient();
        } else if (auto client = clients.find(waiting[i].data.fd); client != clients.end()) {
            Serve(std::shared_ptr<Client>(client->second));  // which may handle others meanwhile
        }
    }
}

void ConversationServer::AdmitClient() {
    int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (socket < 0) return;
    auto client = std::make_shared<Client>(socket);
    if (clients.size() < mostClients && isPartnerSameUser(socket) && watch(events, socket))
        clients[socket] = client;
}

void ConversationServer::Serve(const std::shared_ptr<Client>& client) {
    std::optional<ConversationMessage> message = client->conversation.Receive();
    if (message && client->accepted) {
        Received(client->conversation, *message);
    } else if (message) {
        AnswerConnect(*client, *message);
    }
    if (message || client->conversation.IsOpen()) return;
    clients.erase(client->conversation.Descriptor());
    if (client->accepted) Ended(client->conversation);
}

void ConversationServer::AnswerConnect(Client& client, const ConversationMessage& message) {
    client.accepted = message.kind == ConversationMessage::Kind::connect &&
                      equalNoCase(fromUtf8(message.item), fromUtf8(application)) && Accepts(message.data);
    if (client.accepted)
        client.conversation.Acknowledge(message, done);
    else
        client.conversation.End();
}

}  // namespace platform
