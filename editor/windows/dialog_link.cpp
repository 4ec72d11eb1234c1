/*
 * Carries a dialog from a macro to a separate dialog editor and back. Edit finds the dialog,
 * disables the main window, connects, sends the text and then leaves the rest to a socket
 * notifier. Its signal runs Receive, which passes messages to Take until none is waiting, or calls
 * End when the other side is gone. Take puts a finished dialog into the macro through Put, or
 * keeps an unsent one in drawn, which End and Finish use later. A null conversation means that
 * there is nothing to end.
 */
#include "editor/windows/dialog_link.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTimer>

#include "editor/documents/dialog_blocks.h"
#include "editor/documents/dialog_contents.h"
#include "editor/windows/main_frame.h"
#include "platform/letter_case.h"
#include "platform/process.h"
#include "platform/suite_files.h"
#include "windows/application.h"
#include "windows/engine_text.h"

using platform::Conversation;

static const char* const application = "Orx Dialog Editor";
// Names what connectHere asks for and also the item of dialog texts, in both directions.
static const char* const contents = "Contents";
static const char* const unsentContents = "Unsent";
static const char* const display = "Display";

// Connects to a dialog editor on the same display.
static std::unique_ptr<Conversation> connectHere(const platform::WaitOptions& waitOptions) {
    for (std::unique_ptr<Conversation>& found :
         Conversation::ConnectAll(application, contents, waitOptions)) {
        const uint32_t number = found->Send(Conversation::Kind::request, display);
        const auto name = found->WaitForReply(number, waitOptions);
        // Only a reply that names another display rules an editor out. No reply, or an empty one,
        // counts as a match.
        if (!name || name->data.empty() || name->data == nameOfDisplay()) return std::move(found);
    }
    return nullptr;
}

// Tries the program beside this one first, and the bare name only if that does not start.
static bool startDialogEditor() {
    const auto isStarted = [](const std::string& program) {
        return platform::startProgram({program}).failure == platform::StartFailure::none;
    };
    return isStarted(platform::programFolder() + "/orxidlg") || isStarted("orxidlg");
}

static constexpr std::size_t roomForSettings = 1000;  // bytes, sent with a dialog

void DialogEditorLink::Edit(MacroWindow& window) {
    EditableText& text = window.Pane().Text();
    if (std::string begun = unfinishedDialogAt(text); !begun.empty())
        return frame.Ask().ShowMessage("End Dialog is missing behind the controls of this dialog:\n" +
                                       fromEngineText(begun));
    // An empty block is no error: SendDialogText then sends a name for a new dialog.
    std::string block = findDialogDefinition(text);
    window.Pane().ShowCaret();
    editor = &window;
    // Text left from an earlier dialog would otherwise be put into this macro by End.
    drawn.clear();
    if (block.size() + roomForSettings > Conversation::largestMessage)
        return frame.Ask().ShowMessage("The dialog is too long for the dialog editor");
    // The text must not change while its dialog is edited.
    frame.setEnabled(false);
    // The first dialog editor that answered may be closing.
    const bool isSent = Connect() && (SendDialogText(block) || (Connect() && SendDialogText(block)));
    // No notifier exists yet, so End would never run. The window must be enabled again here.
    if (!isSent) {
        conversation.reset();
        frame.setEnabled(true);
        ReturnToText();
        return frame.Ask().ShowMessage("Unable to load dialog editor");
    }
    // Made only after the text was sent, so Receive is not called while Connect is still
    // processing events.
    notifier = std::make_unique<QSocketNotifier>(conversation->Descriptor(), QSocketNotifier::Read);
    QObject::connect(notifier.get(), &QSocketNotifier::activated, &frame, [this] { Receive(); });
    // On Wayland no program can bring its own window back.
    if (!isOnWayland()) frame.showMinimized();
    frame.Host().StatusPrintf("Editing dialog -- close dialog editor to resume editing");
}

// Uses a running dialog editor, or starts one.
bool DialogEditorLink::Connect() {
    constexpr int longestStart = 30000;  // milliseconds, for a busy machine
    platform::WaitOptions waitOptions;
    waitOptions.limit = std::chrono::milliseconds(300);
    // Keeps the windows painted during a wait, but holds back user input so that no command starts
    // meanwhile.
    waitOptions.meanwhile = [] { QApplication::processEvents(QEventLoop::ExcludeUserInputEvents); };
    conversation = connectHere(waitOptions);
    if (conversation) return true;

    // The dialog editor looks for pictures in its current folder, as the macro does.
    frame.Host().files.ChangeToFileDirectory(frame.Host().files.PathOf(editor->Document()));
    if (!startDialogEditor()) return false;
    QElapsedTimer clock;
    clock.start();
    // A program that was just started needs time before it can be found. Events are processed in
    // each round, even if connectHere returns at once.
    while (!conversation && clock.elapsed() < longestStart) {
        waitOptions.meanwhile();
        conversation = connectHere(waitOptions);
    }
    return conversation != nullptr;
}

bool DialogEditorLink::SendDialogText(const std::string& text) {
    DialogContents sent;
    orxInstance* instance = frame.Host().Instance();
    int16_t points = 0;
    char font[100] = "";
    OrxGetDialogFont(instance, &points, font, sizeof font);
    sent.fontSize = points;
    sent.fontName = font;
    sent.wordUnits = OrxGetInstanceFlags(instance) & ORX_INSTANCE_WORD_UNITS;
    sent.text = text;
    if (text.empty()) sent.dialogName = nameForNewDialog(editor->Pane().Text().Lines());
    return conversation->Send(Conversation::Kind::poke, contents, sent.Encode()) != 0;
}

void DialogEditorLink::Receive() {
    // One signal may stand for several messages, so all that have arrived are taken. Finish may
    // also call this without a conversation.
    while (conversation) {
        std::optional<platform::ConversationMessage> message = conversation->Receive();
        if (message) {
            Take(*message);
        } else if (conversation->IsOpen()) {
            return;
        } else {
            return End();  // the dialog editor was closed, or died
        }
    }
}

void DialogEditorLink::Take(const platform::ConversationMessage& message) {
    // Replies and other kinds of message are dropped without an acknowledgement.
    if (message.kind != Conversation::Kind::data || message.isReply) return;
    // Text that cannot be decoded leaves isTaken false and is answered with refused.
    const std::optional<std::string> block = decodeDialogText(message.data);
    bool isTaken = false;
    if (block && platform::equalNoCase(message.item, contents)) {
        isTaken = Put(*block);
    } else if (block && platform::equalNoCase(message.item, unsentContents)) {
        drawn = *block;
        isTaken = true;
        if (editor) editor->Recovery().KeepDrawn(drawn);
    }
    conversation->Acknowledge(message, isTaken ? platform::done : platform::refused);
}

// Returns false if the macro's window is gone. Clearing drawn on success keeps End from putting
// the same dialog in again.
bool DialogEditorLink::Put(const std::string& block) {
    if (!editor) return false;
    putDialog(editor->Pane().Text(), block);
    editor->Pane().ShowCaret();
    drawn.clear();
    editor->Recovery().KeepDrawn("");
    return true;
}

// Puts the dialog into the macro as it is drawn now.
void DialogEditorLink::Finish() {
    Receive();
    // Works on a copy, because Put clears drawn and the text is still sent afterwards.
    if (const std::string block = drawn; !block.empty() && Put(block) && conversation)
        conversation->Send(Conversation::Kind::data, contents, encodeDialogText(block));  // it may close
    End();
}

void DialogEditorLink::End() {
    // Makes a second call harmless, as when Receive has already ended the conversation for Finish.
    if (!conversation) return;
    // The notifier may be the caller, so it is deleted later.
    notifier->setEnabled(false);
    notifier.release()->deleteLater();
    conversation.reset();
    frame.setEnabled(true);
    frame.Host().ShowMainWindow();
    frame.Host().StatusPrintf("Dialog editing complete");
    if (!editor) return;
    // Put empties drawn after each update, so text found here never reached the macro.
    if (const std::string block = drawn; !block.empty() && Put(block))
        editor->ShowNotice("The dialog editor ended suddenly. The dialog is as it was drawn last.");
    ReturnToText();
}

// Needs a living editor: Edit has just set it, and End checks it first.
void DialogEditorLink::ReturnToText() {
    EditableText& text = editor->Pane().Text();
    text.MoveCaret({text.Selection().start.line, 0});
    frame.Activate(*editor);
    editor->Pane().ShowCaret();
}
