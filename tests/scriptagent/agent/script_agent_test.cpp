/*
 * Runs scripts through the agent and checks their results, their output and what stays behind in
 * the application. Further tests cover the agent's life between start and destroy messages, and
 * scripts kept in documents and in files. Scripts use a narrower character set than the
 * application, so several tests make sure that text and paths survive the way there and back.
 */
#include <cstdlib>

#include "agent_test.h"

class ScriptAgentTest : public AgentTest {};

TEST_F(ScriptAgentTest, TellsHowRunsEnd) {
    // The result depends on the error number: 999 and a division by zero give 2056, 1000 and 1999
    // give 2012, and 2032 comes through unchanged. Output printed before the error is kept.
    const struct {
        const char* statements;
        int result;
        const char* output;
    } cases[] = {
        {"Print 1", 0, " 1 \r\n"},
        {"Print 1\nx = 0\nx = 1 / x", 2056, " 1 \r\n"},
        {"Error 999", 2056, ""},
        {"Error 1000", 2012, ""},
        {"Error 1999", 2012, ""},
        {"Error 2032", 2032, ""},
        {"n$ = ActiveDocument.Name", 2012, ""},
        {"On Error Resume Next\nn$ = ActiveDocument.Name\nPrint Err; Error$; \".\"", 0,
         " 2012 Invalid object .\r\n"},
        {"Print ActiveDocument.Nonsense", 2012, ""},
        {"UserMode = 7", 2012, ""},
        {"Dim UserMode As Integer\nUserMode = 7\nPrint UserMode", 0, " 7 \r\n"},
        {"Dim d As ZuDocument\nSet d = Documents.Open(\"\")\nPrint d Is Nothing", 0, "-1 \r\n"},
    };
    // Without a declaration, UserMode belongs to the agent and refuses 7. With Dim it is an
    // ordinary variable of the script.
    for (auto [statements, result, expected] : cases) {
        output.clear();
        EXPECT_EQ(agent->RunScriptProcedure(std::string("Sub Main\n") + statements + "\nEnd Sub\n", "main"),
                  result)
            << statements;
        EXPECT_EQ(output, expected) << statements;
    }
    EXPECT_NE(Run("UserMode = 7").find("-2411"), errors.npos) << errors;
}

TEST_F(ScriptAgentTest, EndsScriptsThatQuitAndRunsTheNext) {
    // Both procedures resume after errors, so a quit that was a mere error would be passed over
    // and the lines behind it would print.
    const std::string before =
        "Sub Leave\nOn Error Resume Next\nApplication.ExchangeRepository = \"home\"\nApplication.";
    const std::string after =
        "\nPrint \"it goes on\"\nEnd Sub\nSub Main\nOn Error Resume Next\nLeave\nPrint \"main too\"\nEnd "
        "Sub\n";
    for (const char* word : {"Quit", "Exit"}) {
        output.clear();
        EXPECT_EQ(agent->RunScriptProcedure(before + word + after, "main"), ScriptServices::hasQuit);
        EXPECT_EQ(output + errors, "");
        // The value set before the script quit is still there, and the agent can run another
        // script.
        EXPECT_EQ(Run("Print Application.ExchangeRepository"), "home\r\n");
    }
    // The environment must be able to stop and start again repeatedly, not just once.
    for (int i = 0; i < 5; i++) {
        EXPECT_TRUE(agent->StopScriptEnvironment());
        EXPECT_TRUE(agent->StartScriptEnvironment());
    }
}

TEST_F(ScriptAgentTest, RunsAScriptInsideAnother) {
    application.onEvent = [&](reporting::ApplicationEvent event) {
        if (event == reporting::ApplicationEvent::beforeRefresh)
            agent->RunScriptProcedure("Sub Main\nPrint \"inner\"\nEnd Sub\n", "main");
    };
    // The inner script runs to its end while the outer one waits inside Refresh, and then the
    // outer one goes on.
    EXPECT_EQ(Run("Application.Documents.Add.Refresh\nPrint \"outer\""), "inner\r\nouter\r\n");
}

TEST_F(ScriptAgentTest, GivesFoldersByNamesThatLeadBack) {
    for (const char* name : {"\u0395\u03b9", "\u039f\u03b9"}) {  // which look the same to scripts
        std::filesystem::create_directory(name);
        // The same document name in both folders means that opening it works even in the wrong
        // one.
        application.documents.Save(*application.documents.Create(), folder.Path(name + std::string("/a")));
    }
    std::filesystem::current_path("\u0395\u03b9");
    // The folder goes to the script and back twice: from CurDir$ into Open, and from the
    // document's path into the name of a new file. If the names were mixed up, said.txt would not
    // be in the first folder.
    EXPECT_EQ(Run("Documents.Open CurDir$ & \"/a\"\nPrint ActiveDocument.Path = CurDir$\n"
                  "Open ActiveDocument.Path & \"/said.txt\" For Output As #1\nPrint #1, \"here\""),
              "-1 \r\n");
    EXPECT_EQ(folder.Read("\u0395\u03b9/said.txt"), "here\r\n");
}

TEST_F(ScriptAgentTest, LivesUntilTheLastMessage) {
    reporting::AgentMessage second{"SCRIPTER", reporting::MessageKind::start};
    EXPECT_TRUE(application.modules.Send(second));
    // Both messages share one agent.
    EXPECT_EQ(second.result, start.result);
    second.kind = reporting::MessageKind::destroy;
    // This ends the second message's hold on the agent. The first still has its own, so scripts
    // continue to run.
    EXPECT_TRUE(application.modules.Send(second));
    EXPECT_FALSE(application.modules.Send(second));  // it has no agent any more
    EXPECT_EQ(Run("Print 1"), " 1 \r\n");
    reporting::AgentMessage create{"SCRIPTER", reporting::MessageKind::create};
    EXPECT_FALSE(application.modules.Send(create));
}

TEST_F(ScriptAgentTest, KeepsScriptsInDocuments) {
    std::string text;
    ScriptServices::Names names;
    // There is no document to store into.
    EXPECT_FALSE(agent->StoreScript("1", nullptr, "a"));
    std::string path = folder.Path("kept.document");
    auto document = application.documents.Create();
    // A document without scripts gives false, not an empty list.
    EXPECT_FALSE(agent->ListDocumentScripts(document.get(), names));
    // Scripts under this storage name must be readable too.
    document->File().CreateStorage("Script\uff77|");  // as another program wrote it
    document->File().WriteEntry("Script\uff77|", "old", "0");
    EXPECT_TRUE(agent->LoadScript(text, document.get(), "old"));
    EXPECT_EQ(text, "0");

    // "a" is stored twice, and the later text "3" replaces "1".
    for (auto [name, script] : {std::pair{"a", "1"}, {"b", "2"}, {"a", "3"}})
        EXPECT_TRUE(agent->StoreScript(script, document.get(), name));
    application.documents.Save(*document, path);
    application.documents.Close(document);
    // Opened again from disk, so that the scripts come from the saved file.
    document = application.documents.Open(path);
    EXPECT_TRUE(agent->ListDocumentScripts(document.get(), names));
    EXPECT_EQ(names, (ScriptServices::Names{"a", "b"}));
    EXPECT_TRUE(agent->LoadScript(text, document.get(), "a"));
    EXPECT_EQ(text, "3");
    // Once the agent has stored scripts itself, the entry in the other storage is neither listed
    // nor loaded.
    EXPECT_FALSE(agent->LoadScript(text, document.get(), "old"));
    // Listing and loading leave the document unmodified, while deleting changes it.
    EXPECT_FALSE(document->IsModified());
    EXPECT_TRUE(agent->DeleteScripts(document.get()));
    EXPECT_TRUE(document->IsModified());
    EXPECT_FALSE(agent->LoadScript(text, document.get(), "a"));
}

TEST_F(ScriptAgentTest, KeepsScriptFiles) {
    std::string text;
    ScriptServices::Names names;
    EXPECT_TRUE(agent->SaveScriptFile("rem \u00e9", "b"));
    EXPECT_TRUE(agent->SaveScriptFile("", "a.spt"));
    // The extension is added to the name, and the letter is written as the single byte E9 without
    // a mark in front.
    EXPECT_EQ(folder.Read("b.spt"), "rem \xe9");
    EXPECT_TRUE(agent->LoadScriptFile(text, "b"));
    EXPECT_EQ(text, "rem \u00e9");
    // An empty script is a success, unlike the missing file below.
    EXPECT_TRUE(agent->LoadScriptFile(text, "a"));
    EXPECT_EQ(text, "");
    // The byte order mark tells that the file is UTF-8, so a letter outside the single-byte set is
    // kept.
    folder.Write("a.spt", "\ufeffrem \u0141");
    EXPECT_TRUE(agent->LoadScriptFile(text, "a"));
    EXPECT_EQ(text, "rem \u0141");
    EXPECT_FALSE(agent->LoadScriptFile(text, "c"));
    EXPECT_TRUE(agent->ListScriptFiles(names));
    // Names come without extension, and "a" is first although "b" was saved before it.
    EXPECT_EQ(names, (ScriptServices::Names{"a", "b"}));
}

TEST_F(ScriptAgentTest, ListsProceduresAndLeavesNoFile) {
    std::filesystem::create_directory("temporary");
    // Points temporary files to an empty folder, where anything left behind would show. It must be
    // unset at the end, since the setting applies to the whole process.
    setenv("TMPDIR", folder.Path("temporary").c_str(), 1);
    ScriptServices::Names names;
    EXPECT_TRUE(agent->ListScriptProcedures(
        "Sub Main\nEnd Sub\nFunction Total()\nEnd Function\nSub Another\nEnd Sub\n", names));
    // The procedures keep the order of the source.
    EXPECT_EQ(names, (ScriptServices::Names{"Main", "Total", "Another"}));
    EXPECT_FALSE(agent->ListScriptProcedures("Sub Main\nx =\nEnd Sub\n", names));
    Run("Print 1");
    // Listing, a failed compilation and a run have all happened by now, and none may leave a file.
    EXPECT_TRUE(std::filesystem::is_empty("temporary"));
    unsetenv("TMPDIR");
}
