#pragma once

#include <QString>

#include "platform/conversations/conversation_server.h"

class CMainFrame;

// Lets macros and the file manager open files in a running editor: the command is [open("FILE")].
class COpenServer : public platform::ConversationServer {
public:
    explicit COpenServer(CMainFrame& mainFrame);

protected:
    bool accepts(const std::string& topic) override;
    void received(platform::Conversation& client, const platform::ConversationMessage& message) override;
    void ended(platform::Conversation&) override { clients--; }

private:
    bool IsReady() const;  // no macro runs, and nothing else is asked or edited
    bool Open(const std::string& command);

    CMainFrame& frame;
    int clients = 0;
};

// False: no editor runs that could open the file now.
bool openInRunningEditor(const QString& file);
