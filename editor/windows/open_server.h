#pragma once

#include <QObject>
#include <QString>
#include <chrono>

#include "platform/conversations/conversation_server.h"

class MainFrame;

// Lets macros and the file manager open files in a running editor: the command is [open("FILE")].
class OpenServer : public platform::ConversationServer {
public:
    explicit OpenServer(MainFrame& mainFrame);

protected:
    bool Accepts(const std::string& topic) override;
    void Received(platform::Conversation& client, const platform::ConversationMessage& message) override;
    void Ended(platform::Conversation&) override { clients--; }

private:
    bool IsReady() const;  // no macro runs, and nothing else is asked or edited
    bool HasFile(const std::string& name) const;
    bool Open(const std::string& name);
    std::string Claim(const std::string& name) const;  // to the file: the greatest gets it

    MainFrame& frame;
    int clients = 0;
    std::chrono::steady_clock::time_point lastUsed = std::chrono::steady_clock::now();
    QObject watchesFocus;
};

// Of those on this display, the one that has the file open gets it, else the one that was used last. False:
// no editor runs there that could open the file now.
bool openInRunningEditor(const QString& file);
