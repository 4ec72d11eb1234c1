/*
 * Tests how the editor talks to a dialog editor and to programs that ask it to open files. The
 * servers run on the test's own event loop, so a test has to keep events going while it waits for
 * an answer. The command editDialog hands the dialog block at the caret to a fake dialog editor,
 * which notes it and then sends texts back. Those sent as "Contents" go into the macro at once,
 * while "Unsent" ones are kept until the conversation ends or the window closes. The last two
 * tests turn to OpenServer, which must refuse files while the editor is busy.
 */
#include <QDialog>
#include <QSocketNotifier>
#include <QStatusBar>
#include <filesystem>
#include <future>

#include "editor/documents/dialog_contents.h"
#include "editor/windows/open_server.h"
#include "editor_windows/editor_fixture.h"
#include "windows/application.h"

namespace {

using namespace std::chrono_literals;
using platform::Conversation;

// Serves a conversation within the test's own events.
template <typename Server>
struct Served : Server {
    // The server has to be started before there is a descriptor to watch. The handler keeps this
    // pointer, so the object must stay where it was built. The notifier is destroyed before the
    // Server base, which ends the watching first.
    template <typename... Arguments>
    explicit Served(Arguments&&... arguments) : Server(arguments...) {
        EXPECT_FALSE(this->Start());
        notifier = std::make_unique<QSocketNotifier>(this->Descriptor(), QSocketNotifier::Read);
        QObject::connect(notifier.get(), &QSocketNotifier::activated, [this] { this->HandleWaiting(); });
    }
    std::unique_ptr<QSocketNotifier> notifier;
};

// Plays the dialog editor's side. A poke carries the block to edit and sets both client and
// dialog, so a test that has waited for dialog may call Send().
struct FakeDialogEditor : platform::ConversationServer {
    FakeDialogEditor() : ConversationServer("Orx Dialog Editor") {}

    bool Accepts(const std::string& topic) override { return topic == "Contents"; }
    void Received(Conversation& from, const platform::ConversationMessage& message) override {
        // The editor asks where this dialog editor is shown before it chooses one.
        if (message.kind == Conversation::Kind::request) from.Reply(message, shownOn);
        // Text that can't be decoded counts as empty.
        if (message.kind == Conversation::Kind::data) believed = decodeDialogText(message.data).value_or("");
        if (message.kind != Conversation::Kind::poke) return;
        client = &from;
        dialog = DialogContents::Decode(message.data);
        from.Acknowledge(message, platform::done);
    }
    // The conversation is gone after this, so the pointer to it must not be kept.
    void Ended(Conversation&) override { client = nullptr; }

    void Send(const std::string& text, const char* item = "Contents") const {
        client->Send(Conversation::Kind::data, item, encodeDialogText(text));
    }

    Conversation* client = nullptr;
    std::optional<DialogContents> dialog;
    std::string believed;      // to be in the macro
    std::string shownOn = {};  // empty: it doesn't say
};

class ConversationsTest : public EditorTest {
protected:
    // Sockets of the user's session belong in this directory. It is set to the test's folder
    // before a server starts, so the tests don't meet programs that are really running.
    ConversationsTest() { qputenv("XDG_RUNTIME_DIR", QByteArray::fromStdString(folder.Path(""))); }

    // Client and server share one thread here, so the wait has to run events or the answer would
    // never come.
    platform::WaitOptions waitOptions{std::chrono::seconds(10), [] { QTest::qWait(1); }};
};

TEST_F(ConversationsTest, TheDialogEditorSendsItsBlockAsOftenAsItLikes) {
    const std::string before = "Sub Main\nBegin Dialog A 9, 9\nOKButton 1, 1, 1, 1\nEnd Dialog\nEnd Sub";
    MacroWindow& editor = Open("dialog.orx", before);
    EditableText& text = editor.Pane().Text();
    // The caret is inside the block, on its second line; the editor has to find the beginning and
    // end itself.
    editor.Pane().Select({{2, 3}, {2, 3}});
    Served<FakeDialogEditor> dialogs;
    frame.Execute(Command::editDialog);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(dialogs.dialog); }));
    // Only the block is sent, without the lines of the macro around it, and with \r\n as line
    // breaks.
    EXPECT_EQ(dialogs.dialog->text, "Begin Dialog A 9, 9\r\nOKButton 1, 1, 1, 1\r\nEnd Dialog\r\n");
    EXPECT_FALSE(frame.isEnabled());

    // Five lines replace three, so the macro grows from 5 lines to 7. The next text has to replace
    // all five of them, which leaves 1 + 2 + 1 = 4.
    dialogs.Send("Begin Dialog A 9, 9\r\n' one\r\n' two\r\n' three\r\nEnd Dialog\r\n");
    ASSERT_TRUE(QTest::qWaitFor([&] { return text.Lines().Count() == 7u; }));
    dialogs.Send("Begin Dialog A 8, 8\r\nEnd Dialog\r\n");
    ASSERT_TRUE(QTest::qWaitFor([&] { return text.Lines().Count() == 4u; }));
    EXPECT_EQ(text.Lines()[1].text, "Begin Dialog A 8, 8");
    EXPECT_EQ(text.Lines()[3].text, "End Sub");
    EXPECT_TRUE(editor.isWindowModified());

    // Each text received is one step, so two undos lead back to the macro as it was opened, which
    // then counts as unmodified.
    text.Undo();
    EXPECT_EQ(text.Lines().Count(), 7u);
    text.Undo();

    dialogs.client->End();
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(frame.isEnabled()); }));
    EXPECT_FALSE(frame.isMinimized());
    EXPECT_FALSE(editor.isWindowModified());
    EXPECT_FALSE(frame.isWindowModified());
}

TEST_F(ConversationsTest, DialogsAreEditedOnTheSameDisplay) {
    Open("dialog.orx", "Begin Dialog A 9, 9\nEnd Dialog\n");
    // Both answer to the same name, so only their displays tell them apart.
    Served<FakeDialogEditor> elsewhere, here;
    elsewhere.shownOn = "another";
    here.shownOn = nameOfDisplay();
    frame.Execute(Command::editDialog);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(here.dialog); }));
    EXPECT_FALSE(elsewhere.dialog);
    here.client->End();
    EXPECT_TRUE(QTest::qWaitFor([&] { return bool(frame.isEnabled()); }));
}

TEST_F(ConversationsTest, ChangesOutliveTheDialogEditor) {
    MacroWindow& editor = Open("new.orx", "Sub Main\n\nEnd Sub\n");
    EditableText& text = editor.Pane().Text();
    Served<FakeDialogEditor> dialogs;
    // Edits a new dialog on the empty line and ends the conversation with the given text as the
    // last unsent one. An empty text means that there are no changes left to keep.
    auto editAndDie = [&](const std::string& unsent) {
        // The fake outlives the conversation. With the dialog of the last round still there, the
        // wait below would end before there is a client.
        dialogs.dialog.reset();
        text.MoveCaret({1, 0});
        frame.Execute(Command::editDialog);
        ASSERT_TRUE(QTest::qWaitFor([&] { return bool(dialogs.dialog); }));
        dialogs.Send("Begin Dialog A 9, 9\r\n\tText\r\nEnd Dialog\r\n", "Unsent");
        dialogs.Send(unsent, "Unsent");
        dialogs.client->End();
        ASSERT_TRUE(QTest::qWaitFor([&] { return bool(frame.isEnabled()); }));
        QTest::qWait(1);
    };
    editAndDie("");
    // The empty text took back the one before it, so the macro keeps its four lines.
    EXPECT_EQ(text.Lines().Count(), 4u);
    editAndDie("Begin Dialog A 8, 8\r\nEnd Dialog\r\n");
    EXPECT_EQ(text.Lines()[1].text, "Begin Dialog A 8, 8");
    // The two lines go in before the empty one, which stays: 4 + 2 = 6.
    EXPECT_EQ(text.Lines().Count(), 6u);
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Lines().Count(), 4u);
}

TEST_F(ConversationsTest, ChangesOutliveBothEditors) {
    EditableText& text =
        Open("dialog.orx", "Sub Main\nBegin Dialog A 9, 9\nEnd Dialog\nEnd Sub").Pane().Text();
    text.MoveCaret({1, 0});
    Served<FakeDialogEditor> dialogs;
    frame.Execute(Command::editDialog);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(dialogs.dialog); }));
    // Reads the recovery copy, or gives an empty string if there is none. The error code keeps a
    // folder that doesn't exist yet from throwing; the loop then has nothing to go through.
    auto copy = [&] {
        std::error_code noFolder;
        for (const auto& file :
             std::filesystem::directory_iterator(folder.Path("data/quillon/recovery"), noFolder))
            if (file.path().extension() == ".copy") return folder.Read(file.path().native());
        return std::string();
    };
    dialogs.Send("Begin Dialog A 7, 7\r\nEnd Dialog\r\n", "Unsent");
    // The copy already contains the unsent dialog, while the macro in the window still has the old
    // one. The copy is searched for the text, not compared as a whole.
    EXPECT_TRUE(QTest::qWaitFor([&] {
        return copy().find("Sub Main\nBegin Dialog A 7, 7\nEnd Dialog\nEnd Sub") != std::string::npos;
    })) << copy();
    EXPECT_EQ(text.Lines()[1].text, "Begin Dialog A 9, 9");
    dialogs.Send("", "Unsent");  // it was undone
    // With nothing unsent the macro is as it was opened, and the copy has to go.
    EXPECT_TRUE(QTest::qWaitFor([&] { return copy().empty(); })) << copy();
}

TEST_F(ConversationsTest, ClosingPutsTheDialogIntoTheMacro) {
    Open("dialog.orx", "Begin Dialog A 9, 9\nEnd Dialog\n");
    Served<FakeDialogEditor> dialogs;
    frame.Execute(Command::editDialog);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(dialogs.dialog); }));
    const std::string drawn = "Begin Dialog A 7, 7\r\nEnd Dialog\r\n";
    // The test doesn't wait for the editor to take this in, so closing has to see to it before
    // saving.
    dialogs.Send(drawn, "Unsent");
    user.saveAnswer = SaveAnswer::save;
    EXPECT_TRUE(frame.close());
    EXPECT_EQ(folder.Read("dialog.orx"), "Begin Dialog A 7, 7\nEnd Dialog\n");
    EXPECT_TRUE(QTest::qWaitFor([&] { return !dialogs.client; }));
    // Before the conversation ended, the dialog editor was told what the macro now contains, so it
    // can know that its changes were kept.
    EXPECT_EQ(dialogs.believed, drawn);
}

TEST_F(ConversationsTest, SavingAsksBeforeADialogReplacesThatOfOthers) {
    MacroWindow& editor = Open("dialog.orx", "Begin Dialog A 9, 9\nEnd Dialog\n");
    Served<FakeDialogEditor> dialogs;
    frame.Execute(Command::editDialog);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(dialogs.dialog); }));
    const std::string ofOthers = "' new\nBegin Dialog A 9, 9\n' of others\nEnd Dialog\n";
    // The file changes on disk after it was opened, both outside the dialog and within it.
    folder.Write("dialog.orx", ofOthers);
    dialogs.Send("Begin Dialog A 8, 8\r\nEnd Dialog\r\n");
    ASSERT_TRUE(
        QTest::qWaitFor([&] { return editor.Pane().Text().Lines()[0].text == "Begin Dialog A 8, 8"; }));
    dialogs.client->End();
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(frame.isEnabled()); }));

    // Refusing leaves the file of the others untouched. Agreeing writes the window's text over it,
    // so their lines are gone.
    user.agrees = false;
    frame.Execute(Command::save);
    EXPECT_EQ(folder.Read("dialog.orx"), ofOthers);
    user.agrees = true;
    frame.Execute(Command::save);
    EXPECT_EQ(folder.Read("dialog.orx"), "Begin Dialog A 8, 8\nEnd Dialog\n");
}

TEST_F(ConversationsTest, AFileThatIsOpenComesToTheFront) {
    Served<OpenServer> server(frame);
    MacroWindow& wanted = Open("wanted.orx", "text\n");
    Open("other.orx", "text\n");
    QString file = QString::fromStdString(folder.Path("wanted.orx"));
    // The call blocks until the server answers, and the server runs on this thread, so the
    // question comes from another one. It reads file by reference, which is why file changes only
    // after isOpened() has the answer.
    auto asked = [&] { return std::async(std::launch::async, [&] { return openInRunningEditor(file); }); };
    auto isOpened = [&](std::future<bool> answer) {
        // Only looks whether the answer is there, without blocking, so that events go on in
        // between.
        EXPECT_TRUE(QTest::qWaitFor([&] { return answer.wait_for(0s) == std::future_status::ready; }));
        return answer.get();
    };
    EXPECT_TRUE(isOpened(asked()));
    ASSERT_TRUE(QTest::qWaitFor([&] { return frame.ActiveWindow() == &wanted; }));
    // The file was open already and must not get a second window.
    EXPECT_EQ(frame.Editors().size(), 2u);
    file = QString::fromStdString(folder.Path("missing.orx"));
    EXPECT_FALSE(isOpened(asked()));

    file = QString::fromStdString(folder.Path("wanted.orx"));
    frame.setEnabled(false);  // as while a dialog is edited
    EXPECT_FALSE(isOpened(asked()));
    frame.setEnabled(true);
    // A modal dialog blocks the editor too. It is opened with show(), which returns at once and
    // lets the test go on.
    QDialog message(&frame);
    message.setModal(true);
    message.show();
    EXPECT_FALSE(isOpened(asked()));
}

TEST_F(ConversationsTest, OtherProgramsOpenFilesButNotWhileAMacroRuns) {
    Served<OpenServer> server(frame);
    folder.Write("asked.orx", "text\n");
    folder.Write("later.orx", "text\n");
    auto client = Conversation::Connect("quillon", "System", waitOptions);
    ASSERT_TRUE(client);
    // Sends one command and compares the status of the reply that belongs to its number.
    auto execute = [&](const std::string& command, platform::ConversationStatus status = platform::done) {
        uint32_t number = client->Send(Conversation::Kind::execute, "", command);
        auto reply = client->WaitForReply(number, waitOptions);
        EXPECT_TRUE(reply && reply->status == status) << command;
        QTest::qWait(10);
    };
    // The command's name is accepted in capitals as well. A file that doesn't exist and a command
    // other than open are refused.
    execute("[OPEN(\"" + folder.Path("asked.orx") + "\")]");
    ASSERT_EQ(frame.Editors().size(), 1u);
    execute("[open(\"" + folder.Path("missing.orx") + "\")]", platform::refused);
    execute("[close]", platform::refused);
    EXPECT_EQ(frame.Editors().size(), 1u);

    Open("endless.orx", "Sub Main\nDo\nLoop\nEnd Sub\n");
    // The macro's loop has no way out, so the callback has to stop it once the request was
    // refused. The two editors are asked.orx and endless.orx; later.orx exists but isn't opened.
    WhileRunning([&] {
        execute("[open(\"" + folder.Path("later.orx") + "\")]", platform::refused);
        EXPECT_EQ(frame.Editors().size(), 2u);
        frame.Execute(Command::stop);
    });
    Run();
}

}  // namespace
