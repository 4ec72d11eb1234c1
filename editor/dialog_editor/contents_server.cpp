/*
 * Connects the dialog editor's window with one macro editor through a conversation. Accepts lets a
 * client in, Received takes its dialog and answers it, and Open shows the dialog and gives the
 * window the two functions by which it sends text back. Send waits for an acknowledgement, which
 * arrives through Received and is passed on in awaited and wasAccepted. Ended frees the server for
 * the next client.
 */
#include "editor/dialog_editor/contents_server.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTimer>

#include "editor/dialog_editor/dialog_window.h"
#include "platform/letter_case.h"
#include "windows/application.h"
#include "windows/screen_room.h"

using platform::Conversation;
using platform::ConversationMessage;

static constexpr std::string_view contents = "Contents";
static constexpr std::string_view unsentContents = "Unsent";
static constexpr std::string_view display = "Display";

ContentsServer::ContentsServer(DialogWindow& dialogWindow)
    : ConversationServer("Orx Dialog Editor"), window(dialogWindow) {}

bool ContentsServer::Accepts(const std::string& topic) {
    // While the user answers a question or tries a dialog, the macro editor starts another dialog editor.
    if (isTaken || QApplication::activeModalWidget() || !platform::equalNoCase(topic, contents)) return false;
    // Assigns and returns true. The server is taken from here on, although editor stays null until
    // a dialog has arrived.
    return isTaken = true;
}

void ContentsServer::Received(Conversation& client, const ConversationMessage& message) {
    if (message.kind == Conversation::Kind::acknowledge) {
        // Acknowledgements with another number, such as those for unsent copies, are ignored. The
        // status must be read before awaited is cleared, as both lines test the number.
        if (message.number == awaited) wasAccepted = message.status & platform::done;
        if (message.number == awaited) awaited = 0;
        return;
    }
    if (message.kind == Conversation::Kind::request && message.item == display) {
        client.Reply(message, nameOfDisplay());
        return;
    }
    if (message.kind == Conversation::Kind::data && platform::equalNoCase(message.item, contents)) {
        if (const auto text = decodeDialogText(message.data)) window.MarkSent(*text);
        return;
    }
    std::optional<DialogContents> dialog;
    if (message.kind == Conversation::Kind::poke && platform::equalNoCase(message.item, contents))
        dialog = DialogContents::Decode(message.data);
    // Blank text passes as a block, since DialogBlock makes a new dialog of it. Anything else must
    // begin with the line of a dialog, or the message is refused.
    if (dialog && !DialogBlock::IsBlock(dialog->text)) dialog.reset();
    client.Acknowledge(message, dialog ? platform::done : platform::refused);
    if (!dialog) return;
    editor = &client;
    // Opened after the reply, as the user may be asked something first, and messages time out.
    QTimer::singleShot(0, &window, [this, opened = *dialog] { Open(opened); });
}

void ContentsServer::Open(const DialogContents& dialog) {
    restoreMinimized(window);
    window.show();
    window.raise();
    window.activateWindow();
    bool isOpened = window.OpenUnlessChanged(dialog);
    // The conversation may have ended before the timer fired or while the user was being asked,
    // and Ended then has set editor to null.
    if (!editor) return;
    if (!isOpened) return editor->End();
    window.send = [this](const std::string& text) { return Send(text); };
    window.keepUnsent = [this](const std::string& text) { KeepUnsent(text); };
    // Forgets the copy of an earlier dialog, so that the next line compares with an empty text and
    // sends whatever is unsent in this one.
    kept.clear();
    KeepUnsent(window.Unsent());
}

// Waits until the macro editor has confirmed the text.
bool ContentsServer::Send(const std::string& text) {
    constexpr int longestWait = 5000;  // milliseconds
    if (!editor) return false;
    awaited = editor->Send(Conversation::Kind::data, contents, encodeDialogText(text));
    if (!awaited) return false;
    // Reset before the wait, so that the answer to an earlier message doesn't count for this one.
    // The loop tests editor each time, as the conversation can end during it.
    wasAccepted = false;
    QElapsedTimer clock;
    clock.start();
    while (awaited && editor && clock.elapsed() < longestWait) HandleWaiting(100);
    if (wasAccepted) kept.clear();  // the macro editor drops its copy as well
    return wasAccepted;
}

// Doesn't wait for an answer. The same text is not sent twice in a row.
void ContentsServer::KeepUnsent(const std::string& text) {
    if (!editor || text == kept) return;
    editor->Send(Conversation::Kind::data, unsentContents, encodeDialogText(text));
    kept = text;
}

void ContentsServer::Ended(Conversation&) {
    isTaken = false;
    // The functions given to the window stay in place; with a null editor, Send returns false and
    // KeepUnsent does nothing.
    editor = nullptr;
    window.CloseUnlessChanged();
}
