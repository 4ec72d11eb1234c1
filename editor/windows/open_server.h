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
    void ended(platform::Conversation&) override { isTaken = false; }

private:
    bool Open(const std::string& command);

    CMainFrame& frame;
    bool isTaken = false;  // one client at a time
};

// False: no editor runs that could open the file.
bool openInRunningEditor(const QString& file);
