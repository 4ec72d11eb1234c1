#include "editor/dialog_editor/contents_server.h"

#include <QApplication>

#include "editor/dialog_editor/dialog_window.h"
#include "editor/documents/dialog_contents.h"
#include "platform/letter_case.h"
#include "windows/engine_text.h"

using platform::Conversation;
using platform::ConversationMessage;

static constexpr std::string_view contents = "Contents";

ContentsServer::ContentsServer(DialogWindow& dialogWindow)
    : ConversationServer("Orx Dialog Editor"), window(dialogWindow) {}

bool ContentsServer::accepts(const std::string& topic) {
    if (isTaken || !platform::equalNoCase(topic, contents)) return false;
    return isTaken = true;
}

void ContentsServer::received(Conversation& client, const ConversationMessage& message) {
    if (message.kind == Conversation::Kind::acknowledge) return;
    std::optional<DialogContents> dialog;
    if (message.kind == Conversation::Kind::poke && platform::equalNoCase(message.item, contents))
        dialog = DialogContents::Decode(message.data);
    client.acknowledge(message, dialog ? platform::done : platform::refused);
    if (!dialog) return;
    editor = &client;
    window.send = [this](const std::string& text) {
        return editor && editor->send(Conversation::Kind::data, contents, EncodeDialogText(text)) != 0;
    };
    if (!dialog->fontName.empty())
        window.ShowFont(QFont(fromEngineText(dialog->fontName), std::max(dialog->fontSize, 1)));
    window.Open(dialog->text);
    window.showNormal();
    window.raise();
    window.activateWindow();
}

void ContentsServer::ended(Conversation&) {
    isTaken = false;
    editor = nullptr;
    window.CloseUnlessChanged();
}
