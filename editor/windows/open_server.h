#pragma once

#include <QString>

#include "platform/conversations/conversation_server.h"

class MainFrame;

// Lets macros and the file manager open files in a running editor: the command is [open("FILE")].
class OpenServer : public platform::ConversationServer {
public:
    explicit OpenServer(MainFrame& mainFrame) : ConversationServer("quillon"), frame(mainFrame) {}

protected:
    bool Accepts(const std::string& topic) override;
    void Received(platform::Conversation& client, const platform::ConversationMessage& message) override;
    void Ended(platform::Conversation&) override { clients--; }

private:
    bool IsReady() const;  // no macro runs, and no dialog is open
    bool HasFile(const std::string& name) const;
    bool Open(const std::string& name);

    MainFrame& frame;
    int clients = 0;
};

// False: no running editor can open the file now.
bool openInRunningEditor(const QString& file);
