/*
 * Checks what sending and receiving leave behind and which errors they raise. Each request becomes
 * a text file in the requests folder, named by its kind and a number; sending and receiving are
 * counted apart, so "send 1" can follow "receive 4". The scripts run against the fixture's
 * application, whose rights and modules the last test changes step by step.
 */
#include "scriptagent/agent/agent_test.h"

class Exchange : public AgentTest {
protected:
    // ActiveDocument needs a document. This one is called Document1, as the requests show.
    Exchange() { application.documents.Create(); }

    std::string Request(const char* name) { return folder.Read(std::string("requests/") + name + ".txt"); }
    // The first test leaves UserMode behind, while others expect "Mode: 1" without setting it.
    void TearDown() override { Run("Application.ExchangeMode = RepositoryMode"); }
};

TEST_F(Exchange, WritesDownWhatDocumentsAreSent) {
    // Semicolons and bars both separate users, and empty parts are dropped: "ann;ben||cid;" is
    // written as "ann;ben;cid".
    EXPECT_EQ(Run("Application.ExchangeRepository = \"home\"\nActiveDocument.Send \"ann;ben||cid;\", 1, 5\n"
                  "Application.ExchangeMode = UserMode\nActiveDocument.Send"),
              "");
    EXPECT_EQ(Request("send 1"),
              "Mode: 1\nKind: 1\nForm: 2\nDocuments: Document1\nUsers: ann;ben;cid\nNotify: 1\nFormat: 0\n"
              "Repository: home\nDriver: DX SQLZU Driver\n");
    // Position 0 means that the request begins with this text. The lines behind it are not
    // compared. Without arguments, the list of users stays empty.
    EXPECT_EQ(Request("send 2").find("Mode: 0\nKind: 1\nForm: 2\nDocuments: Document1\nUsers: \n"), 0u);
}

TEST_F(Exchange, WritesDownWhatIsReceived) {
    folder.Write("month.spt");
    EXPECT_EQ(Run("Documents.Receive \"sales\"\nDocuments.Receive\nReceiveScript \"x\"\nScripts.Receive\n"
                  "Scripts.Open(\"month\").Send \"ann|ben\""),
              "");
    // Receive requests name the folder for what arrives, which is the scripts folder for documents
    // and scripts alike.
    std::string place = "Folder: " + application.directories.Path(reporting::Directory::scripts) + "\n";
    EXPECT_EQ(Request("receive 1").find("Mode: 1\nKind: 1\n" + place + "Documents: sales\n"), 0u);
    EXPECT_EQ(Request("receive 2").find("Mode: 1\nKind: 1\n" + place + "Documents: \n"), 0u);
    EXPECT_EQ(Request("receive 3").find("Mode: 1\nKind: 2\n" + place + "Scripts: x\n"), 0u);
    EXPECT_EQ(Request("receive 4").find("Mode: 1\nKind: 2\n" + place + "Scripts: \n"), 0u);
    EXPECT_EQ(Request("send 1").find("Mode: 1\nKind: 2\nForm: 3\nScripts: month\nUsers: ann;ben\n"), 0u);
}

TEST_F(Exchange, SaysWhatIsWrong) {
    // Runs each statement in a script of its own. The full stop printed behind the message makes a
    // trailing blank visible: documents report "Error during execution " and scripts the same
    // without it.
    auto expectErrors = [&](std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (auto [statement, text] : cases)
            EXPECT_EQ(Run(std::string("On Error Resume Next\n") + statement + "\nPrint Err; Error$; \".\""),
                      " 2012 " + std::string(text) + ".\r\n")
                << statement;
    };
    folder.Write("month.spt");
    // With a file in the place of the folder, no request can be written.
    folder.Write("requests");  // is no folder
    expectErrors({{"ActiveDocument.Send", "Error during execution "},
                  {"Scripts.Open(\"month\").Send", "Error during execution"}});
    // A module that returns false counts as out of reach, and documents and scripts word this
    // differently.
    application.modules.Add("DX", {}, [](const reporting::ComponentContext&) { return false; });
    expectErrors({{"ActiveDocument.Send \"ann\"", "Cannot reach document exchange module "},
                  {"Scripts.Receive", "Cannot reach Vennick"}});
    int created = 0, destroyed = 0;
    // This module accepts each message but does nothing with it, so the statements get further
    // than before and fail with other texts.
    application.modules.Add("DX", [&](reporting::AgentMessage& message) {
        (message.kind == reporting::MessageKind::create ? created : destroyed)++;
        return true;
    });
    expectErrors({{"ActiveDocument.Send", "Cannot send document "},
                  {"Documents.Receive", "No DocumentExchange "},
                  {"ReceiveScript", "Unable to receive this script "}});
    // One message to create for each of the three statements, and none of another kind.
    EXPECT_EQ(created, 3);
    EXPECT_EQ(destroyed, 0);
    // The module from above is still in place, yet the errors now speak of rights, so these are
    // checked before it is asked.
    for (int right : {13, 82}) application.rights.Set(right, reporting::RightLevel::greyed);
    expectErrors({{"ActiveDocument.Send", "No rights (SendDocument) "},
                  {"ActiveDocument.Send \"ann\", 1", "No rights (SendDocumentToUser) "},
                  {"Documents.Receive", "No rights "},
                  {"Documents.Receive \"x\"", "No rights (ReceiveDocument) "},
                  {"Scripts.Open(\"month\").Send", "No rights"}});
}
