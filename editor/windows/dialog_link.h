#pragma once

#include <QPointer>
#include <QSocketNotifier>
#include <memory>
#include <string>

#include "platform/conversations/conversation.h"

class MacroWindow;
class MainFrame;

// Sends a dialog of a macro to the dialog editor, a separate program, and puts it back when the user updates
// the macro. The main window is disabled meanwhile, so that the dialog's place in the text stays valid. It is
// enabled when the conversation ends, also after a crash.
class DialogEditorLink {
public:
    explicit DialogEditorLink(MainFrame& mainFrame) : frame(mainFrame) {}

    void Edit(MacroWindow& window);
    void Finish();  // puts the dialog into the macro before this program closes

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
    std::string drawn;  // the unsent dialog, in case that the dialog editor crashes; empty: none
    std::unique_ptr<platform::Conversation> conversation;
    std::unique_ptr<QSocketNotifier> notifier;
};
