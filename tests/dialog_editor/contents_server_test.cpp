/*
 * Checks when the dialog window closes or stays after the macro editor that opened it has gone.
 * The tests play the macro editor: they connect, send a dialog text and end the conversation by
 * destroying it. Server, window and macro editor all live in one thread, so each wait must let Qt
 * handle its events, or the server would never get to answer.
 */
#include "editor/dialog_editor/contents_server.h"

#include <QApplication>
#include <QSocketNotifier>
#include <QTest>
#include <QTimer>

#include "editor/dialog_editor/dialog_window.h"
#include "temporary_folder.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

namespace {

using platform::Conversation;

constexpr const char* written = "Begin Dialog A 100, 60\r\nOKButton 10, 20, 42, 14\r\nEnd Dialog\r\n";

class ContentsServerTest : public WindowTest {
protected:
    ContentsServerTest() {
        // Set before the server starts, so that whatever is looked up in the runtime folder lies
        // in the test's own.
        qputenv("XDG_RUNTIME_DIR", QByteArray::fromStdString(folder.Path("")));
        // A false result means that the server has started, and only then is there a descriptor to
        // watch.
        EXPECT_FALSE(server.Start());
        notifier = std::make_unique<QSocketNotifier>(server.Descriptor(), QSocketNotifier::Read);
        QObject::connect(notifier.get(), &QSocketNotifier::activated, [this] { server.HandleWaiting(); });
        window.show();
    }

    // Edit > Dialog of a macro editor
    std::unique_ptr<Conversation> Edit(const std::string& text) {
        auto editor = Conversation::Connect("Orx Dialog Editor", "Contents", waitOptions);
        if (!editor) return nullptr;
        DialogContents dialog;
        dialog.text = text;
        // The number belongs to this message and picks out its reply.
        uint32_t number = editor->Send(Conversation::Kind::poke, "Contents", dialog.Encode());
        EXPECT_TRUE(editor->WaitForReply(number, waitOptions));
        return editor;
    }

    std::unique_ptr<Conversation> EditAndMoveButton() {
        std::unique_ptr<Conversation> editor = Edit(written);
        // The title begins with A, the name in the dialog text, once the contents have arrived.
        // Keys are pressed only after the window is active, and then move the button, which leaves
        // a change that has not been sent.
        EXPECT_TRUE(QTest::qWaitFor([&] { return window.windowTitle().startsWith("A"); }));
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        pressKeys("Tab Right");
        return editor;
    }

    TemporaryFolder folder;
    DialogWindow window;
    ContentsServer server{window};
    std::unique_ptr<QSocketNotifier> notifier;
    // Between looks for a reply, Qt handles events for a millisecond, and this is when the
    // notifier can call the server.
    platform::WaitOptions waitOptions{std::chrono::seconds(10), [] { QTest::qWait(1); }};
};

TEST_F(ContentsServerTest, ATrialOutlivesTheMacroEditor) {
    std::unique_ptr<Conversation> editor = Edit(written);
    ASSERT_TRUE(editor);
    ASSERT_TRUE(QTest::qWaitFor([&] { return window.windowTitle().startsWith("A"); }));
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    // Both start with the wrong value, so the test fails if the code in the timer does not get as
    // far as setting them.
    bool wasFree = true, wasVisible = false;
    // Must be set up before F5 is pressed, as the trial is modal and the keys return only when it
    // ends. The timer runs inside it.
    QTimer::singleShot(0, [&] {
        ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::activeModalWidget(); }));
        editor.reset();
        QTest::qWait(20);
        // The macro editor has gone, but until the trial ends the server takes no other.
        wasFree = Conversation::Connect("Orx Dialog Editor", "Contents", waitOptions) != nullptr;
        wasVisible = window.isVisible();
        pressKeys("Return");
    });
    pressKeys("F5");
    EXPECT_FALSE(wasFree);
    EXPECT_TRUE(wasVisible);
    EXPECT_FALSE(window.isVisible());
}

TEST_F(ContentsServerTest, ClosesWithAMacroEditorThatHasTheChanges) {
    std::unique_ptr<Conversation> editor = EditAndMoveButton();
    // Tells the window that the macro editor has this text. Nothing is left unsent, so the window
    // may close with it.
    editor->Send(Conversation::Kind::data, "Contents", encodeDialogText(window.Unsent()));
    editor.reset();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !window.isVisible(); }));
}

TEST_F(ContentsServerTest, ChangesOutliveTheMacroEditor) {
    std::unique_ptr<Conversation> editor = EditAndMoveButton();
    editor.reset();
    QTest::qWait(20);
    // Here the moved button was not sent, so closing would lose the change.
    EXPECT_TRUE(window.isVisible());

    QTimer answer;  // the question runs within the events that the test waits for
    bool isAnswered = false;
    QObject::connect(&answer, &QTimer::timeout, [&] {
        QWidget* question = QApplication::activeModalWidget();
        if (!question || !question->isAncestorOf(QApplication::focusWidget())) return;
        answer.stop();
        pressKeys("Escape");
        isAnswered = true;
    });
    // Started before Edit, as the question may appear while Edit still waits for its reply.
    answer.start(5);
    editor = Edit(written);
    ASSERT_TRUE(editor);
    ASSERT_TRUE(QTest::qWaitFor([&] { return isAnswered; }));
    // Escape keeps the changes, so the new macro editor is turned away: its conversation is closed
    // by the other side.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !editor->Receive() && !editor->IsOpen(); }));
    EXPECT_FALSE(window.IsSent()) << "the user stays with them";
}

}  // namespace
