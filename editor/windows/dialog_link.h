#pragma once

#include <QPointer>
#include <QSocketNotifier>
#include <memory>
#include <string>

#include "editor/documents/drawn_dialog.h"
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
    void AskAboutUnsent();
    void End();
    void ReturnToText();

    MainFrame& frame;
    QPointer<MacroWindow> editor;
    DrawnDialog dialog;  // with what the user has drawn since the last update, should the dialog editor die
    bool hasLostPlace = false;  // to others, who changed the macro meanwhile
    std::unique_ptr<platform::Conversation> conversation;
    std::unique_ptr<QSocketNotifier> notifier;
};
