#pragma once

#include <QPointer>
#include <QSocketNotifier>
#include <memory>
#include <string>

#include "platform/conversations/conversation.h"

class MacroWindow;
class MainFrame;

// Hands a dialog of a macro to the dialog editor, a program of its own, and puts it back whenever that sends
// it. Meanwhile the main window waits, so that the place in the text stays valid. The end of the
// conversation, also by a crash, sets it free.
class DialogEditorLink {
public:
    explicit DialogEditorLink(MainFrame& mainFrame) : frame(mainFrame) {}

    void Edit(MacroWindow& window);
    void Finish();  // as this program closes: the macro gets the dialog as it is drawn

private:
    bool Connect();
    bool SendDialogText(const std::string& text);
    void Receive();
    void Take(const platform::ConversationMessage& message);
    bool Put(const std::string& block);
    void End();
    void ReturnToText();

    MainFrame& frame;
    QPointer<MacroWindow> editor;
    std::string drawn;  // since the last update, should the dialog editor die; empty: nothing
    std::unique_ptr<platform::Conversation> conversation;
    std::unique_ptr<QSocketNotifier> notifier;
};
