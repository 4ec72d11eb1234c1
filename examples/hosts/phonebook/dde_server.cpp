// The phone book as a program that macros talk to over DDE, under the application "Phonebook" and the topic
// "Numbers". They request a number by its name, poke a new one, or execute [remove("name")].

#include <iostream>
#include <string_view>

#include "examples/hosts/phonebook/phone_book.h"
#include "platform/conversations/conversation_server.h"
#include "platform/program_answers.h"

namespace {

// What stands between the words; empty when the text isn't made of them.
std::string between(std::string_view text, std::string_view start, std::string_view end) {
    bool fits = text.size() >= start.size() + end.size() && text.starts_with(start) && text.ends_with(end);
    return fits ? std::string(text.substr(start.size(), text.size() - start.size() - end.size())) : "";
}

class PhoneBookServer : public platform::ConversationServer {
public:
    PhoneBookServer() : ConversationServer("Phonebook") {}

private:
    using Message = platform::ConversationMessage;

    bool Accepts(const std::string& topic) override {
        return platform::equalNoCase(platform::fromUtf8(topic), "Numbers");
    }

    void Received(platform::Conversation& client, const Message& message) override {
        std::string text = message.data.substr(0, message.data.find('\0'));
        if (message.kind == Message::Kind::request) {
            if (const std::string* number = book.Find(message.item)) {
                client.Reply(message, *number + '\0');
                return;
            }
        } else if (message.kind == Message::Kind::poke) {
            book.Set(message.item, text);
            client.Acknowledge(message, platform::done);
            return;
        } else if (message.kind == Message::Kind::execute &&
                   book.Remove(between(text, "[remove(\"", "\")]"))) {
            client.Acknowledge(message, platform::done);
            return;
        }
        client.Acknowledge(message, platform::refused);
    }

    PhoneBook book;
};

}  // namespace

static const char* const usage =
    "usage: phonebook\n"
    "Serves a phone book to macros over DDE, as an example. Ctrl+C ends it.\n";

int main(int count, char** arguments) {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    if (count > 1) {
        std::cerr << usage;
        return 1;
    }
    PhoneBookServer server;
    if (std::error_code error = server.Start()) {
        std::cerr << "phonebook: nobody can connect: " << error.message() << '\n';
        return 1;
    }
    std::cout << "The phone book is open. Ctrl+C closes it." << std::endl;
    while (true) server.HandleWaiting(platform::ConversationServer::forever);
}
