#include "editor/windows/open_server.h"

#include <QApplication>
#include <algorithm>

#include "editor/windows/main_frame.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "windows/application.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/engine_name.h"

using platform::Conversation;

static const char* const service = "quillon";
static const char* const systemTopic = "system";
static constexpr std::string_view claimItem = "claim";
static constexpr std::string_view openCommand = "[open(\"";

// Whoever is refused goes to another editor, or starts one.
static std::string readyTopic() {
    return "ready on " + nameOfDisplay();
}

// Empty: the command asks for something else.
static std::string fileIn(const std::string& command) {
    if (!platform::equalNoCase(std::string_view(command).substr(0, openCommand.size()), openCommand))
        return "";
    const std::string name = command.substr(openCommand.size());
    return name.substr(0, name.find('"'));
}

OpenServer::OpenServer(MainFrame& mainFrame) : ConversationServer(service), frame(mainFrame) {
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &watchesFocus,
                     [this](const QWindow* focused) {
                         if (focused) lastUsed = std::chrono::steady_clock::now();
                     });
}

bool OpenServer::Accepts(const std::string& topic) {
    bool isAccepted = platform::equalNoCase(topic, readyTopic())
                          ? IsReady()
                          : clients == 0 && platform::equalNoCase(topic, systemTopic);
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
    return !name.empty() &&
           files.FileExists(files.NameToOpen(toEngineName(QString::fromStdString(name)))) == 0;
}

// All programs of the machine have the same steady clock.
std::string OpenServer::Claim(const std::string& name) const {
    const SourceFiles& files = frame.Host().files;
    const std::string path = toEngineName(QString::fromStdString(name));
    const bool hasOpened = std::ranges::any_of(frame.Editors(), [&](MacroWindow* editor) {
        const MacroDocument& document = editor->Document();
        return !document.IsUntitled() && files.IsSameFile(document.GetPath(), path);
    });
    const std::string time = std::to_string(lastUsed.time_since_epoch().count());
    return (hasOpened ? "1 " : "0 ") + std::string(20 - time.size(), '0') + time;
}

void OpenServer::Received(Conversation& client, const platform::ConversationMessage& message) {
    if (message.kind == Conversation::Kind::request && message.item == claimItem) {
        client.Reply(message, Claim(message.data));
        return;
    }
    const bool isTaken =
        message.kind == Conversation::Kind::execute && IsReady() && HasFile(fileIn(message.data));
    // The client isn't kept waiting while the user reads a message.
    client.Acknowledge(message, isTaken ? platform::done : platform::refused);
    if (!isTaken || !Open(fileIn(message.data))) frame.Host().Beep();
}

bool OpenServer::Open(const std::string& name) {
    auto file = frame.ChangeableFile(QString::fromStdString(name));
    if (!file) return true;  // the user has decided
    EditedMacro* macro = frame.Host().files.FindSource(toEngineName(*file), true);
    if (!macro) return false;
    macro->BringToTop();
    frame.Host().ShowMainWindow();
    lastUsed = std::chrono::steady_clock::now();  // also where the desktop leaves the keys to another program
    return true;
}

bool openInRunningEditor(const QString& file) {
    std::string path = platform::absolutePath(file.toStdString());
    if (path.find('"') != std::string::npos) return false;  // the command can't hold it
    std::unique_ptr<Conversation> editor;
    std::string greatest;
    for (auto& asked : Conversation::ConnectAll(service, readyTopic())) {
        const uint32_t number = asked->Send(Conversation::Kind::request, claimItem, path);
        const auto claim = number ? asked->WaitForReply(number) : std::nullopt;
        if (!claim || claim->data <= greatest) continue;
        greatest = claim->data;
        editor = std::move(asked);
    }
    if (!editor) return false;
    uint32_t number = editor->Send(Conversation::Kind::execute, "", std::string(openCommand) + path + "\")]");
    if (!number) return false;
    const auto reply = editor->WaitForReply(number);
    return reply && reply->status == platform::done;
}
