#pragma once

#include "editor/documents/dialog_contents.h"
#include "platform/conversations/conversation_server.h"

class DialogWindow;

// Takes a dialog from the macro editor, and sends it back when the user updates the macro.
class ContentsServer : public platform::ConversationServer {
public:
    explicit ContentsServer(DialogWindow& dialogWindow);

protected:
    bool Accepts(const std::string& topic) override;
    void Received(platform::Conversation& client, const platform::ConversationMessage& message) override;
    void Ended(platform::Conversation& client) override;

private:
    void Open(const DialogContents& dialog);
    bool Send(const std::string& text);
    void KeepUnsent(const std::string& text);

    DialogWindow& window;
    bool isTaken = false;                      // by one macro editor at a time
    platform::Conversation* editor = nullptr;  // once it has sent a dialog
    std::string kept;                          // the unsent dialog that the macro editor has a copy of
    uint32_t awaited = 0;                      // the number of the sent message; 0: answered
    bool wasAccepted = false;
};
