#include "editor/windows/open_server.h"

#include "editor/windows/main_frame.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "windows/engine_text.h"

using platform::Conversation;

static const char* const service = "quillon";
static const char* const systemTopic = "system";
static constexpr std::string_view openCommand = "[open(\"";

COpenServer::COpenServer(CMainFrame& mainFrame) : ConversationServer(service), frame(mainFrame) {}

bool COpenServer::accepts(const std::string& topic) {
    if (isTaken || !platform::equalNoCase(topic, systemTopic)) return false;
    return isTaken = true;
}

void COpenServer::received(Conversation& client, const platform::ConversationMessage& message) {
    if (message.kind != Conversation::Kind::execute) {
        client.acknowledge(message, platform::refused);
        return;
    }
    // The client isn't kept waiting while the user reads a message.
    client.acknowledge(message, platform::done);
    if (!Open(message.data)) frame.Host().Beep();
}

bool COpenServer::Open(const std::string& command) {
    RunState state = frame.Host().GetRunState();
    bool isReady = IsIdle(state) || state == RunState::paused;
    if (!isReady || !frame.isEnabled()) return false;
    if (!platform::equalNoCase(std::string_view(command).substr(0, openCommand.size()), openCommand))
        return false;
    std::string name = command.substr(openCommand.size());
    name = name.substr(0, name.find('"'));
    if (name.empty() || !frame.Host().files.FindSource(toEngineText(QString::fromStdString(name)), true))
        return false;
    frame.Host().ShowMainWindow();
    return true;
}

bool openInRunningEditor(const QString& file) {
    std::string path = platform::absolutePath(file.toStdString());
    if (path.find('"') != std::string::npos) return false;  // the command can't hold it
    auto editor = Conversation::connect(service, systemTopic);
    if (!editor) return false;
    uint32_t number = editor->send(Conversation::Kind::execute, "", std::string(openCommand) + path + "\")]");
    return number && editor->waitForReply(number);
}
