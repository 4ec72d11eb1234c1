/*
 * Opens files in this editor on command from outside, and sends the same command to editors that
 * already run. A conversation has to pass Accepts; its messages then reach Received, which checks
 * the editor's state and the file, replies, and opens the file last. Accepts and Ended share the
 * count of clients, which keeps it to one conversation at a time. The sender, openInRunningEditor,
 * builds the text that fileIn takes apart, so the two must change together.
 */
#include "editor/windows/open_server.h"

#include <QApplication>

#include "editor/windows/main_frame.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/engine_text.h"

using platform::Conversation;

static const char* const service = "quillon";
static const char* const systemTopic = "system";
static constexpr std::string_view openCommand = "[open(\"";

// The file that the command names. Empty: it is another command.
static std::string fileIn(const std::string& command) {
    // substr cuts at the end of the text, so a command shorter than the prefix compares as unequal
    // and causes no range error.
    if (!platform::equalNoCase(std::string_view(command).substr(0, openCommand.size()), openCommand))
        return "";
    const std::string name = command.substr(openCommand.size());
    // From [open("a.orx")] this leaves a.orx. Without a closing quote, find gives npos and the
    // whole rest is the name.
    return name.substr(0, name.find('"'));
}

bool OpenServer::Accepts(const std::string& topic) {
    const bool isAccepted = clients == 0 && platform::equalNoCase(topic, systemTopic);
    // Adds 1 or 0. Ended takes it back, and must do so before the next conversation can be
    // accepted.
    clients += isAccepted;
    return isAccepted;
}

bool OpenServer::IsReady() const {
    RunState state = frame.Host().GetRunState();
    return (isIdleState(state) || state == RunState::paused) && frame.isEnabled() &&
           !QApplication::activeModalWidget() && MacroDialog::Opened().empty();
}

bool OpenServer::HasFile(const std::string& name) const {
    const SourceFiles& files = frame.Host().files;
    // FileExists reports a file that is there with 0.
    return !name.empty() &&
           files.FileExists(files.NameToOpen(toEngineName(QString::fromStdString(name)))) == 0;
}

void OpenServer::Received(Conversation& client, const platform::ConversationMessage& message) {
    const bool isTaken =
        message.kind == Conversation::Kind::execute && IsReady() && HasFile(fileIn(message.data));
    // Replies first, as the user may have to answer a question.
    client.Acknowledge(message, isTaken ? platform::done : platform::refused);
    // The command is parsed again here, as the reply had to go out before Open. The beep covers
    // both a refused command and a failed opening.
    if (!isTaken || !Open(fileIn(message.data))) frame.Host().Beep();
}

bool OpenServer::Open(const std::string& name) {
    auto file = frame.ChangeableFile(QString::fromStdString(name));
    if (!file) return true;  // the user has cancelled
    EditedMacro* macro = frame.Host().files.FindSource(toEngineName(*file), true);
    if (!macro) return false;
    macro->BringToTop();
    frame.Host().ShowMainWindow();
    return true;
}

bool openInRunningEditor(const QString& file) {
    // The other editor may have a different current directory, so a relative path could lead it
    // elsewhere.
    std::string path = platform::absolutePath(file.toStdString());
    if (path.find('"') != std::string::npos) return false;  // the command can't hold it
    for (const auto& editor : Conversation::ConnectAll(service, systemTopic)) {
        const uint32_t number =
            editor->Send(Conversation::Kind::execute, "", std::string(openCommand) + path + "\")]");
        // Number 0 means that nothing was sent, so there is no reply to wait for. An editor that
        // refuses or stays silent leaves the turn to the next.
        const auto reply = number ? editor->WaitForReply(number) : std::nullopt;
        if (reply && reply->status == platform::done) return true;
    }
    return false;
}
