#pragma once

#include <map>
#include <memory>
#include <string>
#include <system_error>

#include "platform/conversations/conversation.h"

namespace platform {

// The side that others connect to. A program derives from it, starts it, and then either watches Descriptor()
// for input and calls HandleWaiting(), or calls that in a loop:
//
//     class Phonebook : public platform::ConversationServer {
//         bool Accepts(const std::string& topic) override { return true; }
//         void Received(Conversation& client, const ConversationMessage& message) override {
//             client.Acknowledge(message, platform::done);
//         }
//     };
//
//     Phonebook server("Phonebook");
//     if (std::error_code error = server.Start()) ...
//     while (true) server.HandleWaiting(forever);
class ConversationServer {
public:
    static constexpr int forever = -1;
    static constexpr std::size_t mostClients = 250;  // at once, to leave descriptors for files

    explicit ConversationServer(std::string servedApplication) : application(std::move(servedApplication)) {}
    virtual ~ConversationServer();
    ConversationServer(const ConversationServer&) = delete;
    ConversationServer& operator=(const ConversationServer&) = delete;

    std::error_code Start();

    int Descriptor() const { return events; }
    // Takes one message of each client that has sent some; waits up to so many milliseconds for the first.
    void HandleWaiting(int milliseconds = 0);

protected:
    // Several clients may be connected at once. A server for one at a time refuses the others here.
    virtual bool Accepts(const std::string& topic) = 0;
    // Every message is answered, now or later, with Acknowledge() or Reply(). The client stays valid until
    // Ended().
    virtual void Received(Conversation& client, const ConversationMessage& message) = 0;
    virtual void Ended(Conversation& /*client*/) {}

private:
    struct Client {
        explicit Client(int socket) : conversation(socket) {}
        Conversation conversation;
        bool accepted = false;
    };

    void AdmitClient();
    void Serve(const std::shared_ptr<Client>& client);
    void AnswerConnect(Client& client, const ConversationMessage& message);

    std::string application;
    std::string path;
    int listener = -1;
    int events = -1;
    std::map<int, std::shared_ptr<Client>> clients;  // by descriptor
};

}  // namespace platform
