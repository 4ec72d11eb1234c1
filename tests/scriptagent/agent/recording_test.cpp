/*
 * Records actions of the user, saves them as a script and checks its text and what it does when it
 * runs. A recording goes from off to on, may be paused and resumed, and ends when StopRecording
 * has saved it or no file was chosen. If saving fails, it stays on.
 */
#include "agent_test.h"

class Recording : public AgentTest {};

TEST_F(Recording, BecomesAMacro) {
    using State = ScriptServices::RecordingState;
    // Without a recording, an action is accepted and ignored.
    EXPECT_TRUE(agent->RecordAction({.kind = ActionKind::exit}));  // nobody records
    EXPECT_FALSE(agent->PauseRecording());
    ASSERT_TRUE(agent->StartRecording());
    EXPECT_FALSE(agent->StartRecording());
    EXPECT_TRUE(application.isRecording);
    agent->RecordAction({.kind = ActionKind::openDocument, .name = "a\"b"});
    agent->PauseRecording();
    EXPECT_EQ(agent->GetRecordingState(), State::paused);
    folder.Write("own.spt", "Sub Main\nPrint \"runs\"\nEnd Sub\n");
    // The script runs during the pause too, but is not recorded. The run after ResumeRecording is,
    // so the macro has a single Execute line.
    agent->RunScriptFile(folder.Path("own.spt"));
    agent->ResumeRecording();
    agent->RunScriptFile(folder.Path("own.spt"));
    EXPECT_EQ(output, "runs\r\nruns\r\n");

    // The folder does not exist, so saving fails and can be tried again with another name.
    chosen = folder.Path("missing/recorded");
    EXPECT_FALSE(agent->StopRecording());  // and nothing is lost
    EXPECT_EQ(agent->GetRecordingState(), State::on);
    chosen = folder.Path("recorded");
    EXPECT_TRUE(agent->StopRecording());
    EXPECT_EQ(proposed, "Untitled");
    EXPECT_EQ(agent->GetRecordingState(), State::off);
    EXPECT_FALSE(application.isRecording);
    // The quote in the name is doubled, as a string in a script requires.
    EXPECT_EQ(folder.Read("recorded.spt"),
              "rem from recording\r\nsub main\r\n\tApplication.Documents.Open(\"a\"\"b\")\r\n"
              "\tApplication.Scripts.Open(\"own\").Execute\r\nend sub\r\n");
}

TEST_F(Recording, LeavesNothingWhenNoFileIsChosen) {
    chosen.clear();
    agent->StartRecording();
    // Choosing no file drops the recording and counts as success. The second call fails because
    // nothing is being recorded any more.
    EXPECT_TRUE(agent->StopRecording());
    EXPECT_EQ(agent->GetRecordingState(), ScriptServices::RecordingState::off);
    EXPECT_FALSE(agent->StopRecording());
}

TEST_F(Recording, DoesTheSameAgain) {
    auto document = application.documents.Create();
    // The name has both kinds of quotes, which the macro must write so that the same document is
    // found.
    application.documents.Save(*document, folder.Path("it's \"1\".document"));
    // Closed again, so that finding it later proves that the macro opened it.
    application.documents.Close(document);
    agent->StartRecording();
    agent->RecordAction({.kind = ActionKind::openDocument, .name = "it's \"1\""});
    agent->RecordAction({.kind = ActionKind::changeWindowState, .value = 2});
    agent->RecordAction({.kind = ActionKind::showToolbar, .name = "Report"});
    // Recorded last, because it ends the script when the macro runs.
    agent->RecordAction({.kind = ActionKind::exit});
    chosen = folder.Path("again");
    ASSERT_TRUE(agent->StopRecording());
    EXPECT_EQ(agent->RunScriptFile(folder.Path("again.spt")), ScriptServices::hasQuit) << errors;
    EXPECT_TRUE(application.documents.Find("it's \"1\""));
    EXPECT_EQ(application.window.state, reporting::ShowState::maximized);
    EXPECT_FALSE(application.toolbars.shown["Report"]);
}
