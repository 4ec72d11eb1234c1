/*
 * Checks the macros that run on application events, which are procedures such as OnStart in
 * Tamrel.spt or in another script named by the caller. The first tests call RunEventMacro directly
 * and look at its result. The later ones connect it to application.onEvent, so that macros run in
 * the middle of a script that refreshes documents.
 */
#include "agent_test.h"
#include "reporting/application/refreshes.h"

class EventMacros : public AgentTest {};

TEST_F(EventMacros, RunWhereTheyExist) {
    using Event = reporting::ApplicationEvent;
    EXPECT_FALSE(agent->RunEventMacro(Event::start, ""));
    folder.Write("Tamrel.spt", "Sub OnStart\nPrint \"start\"\nEnd Sub\nSub OnQuit\nError 2032\nEnd Sub\n");
    folder.Write("Other.spt", "Sub OnBeforeRefreshDocument\nPrint \"other\"\nEnd Sub\n");
    // The macro is found in Tamrel.spt although another script is named.
    EXPECT_TRUE(agent->RunEventMacro(Event::start, "Other"));
    // The macro in Other.spt does run, as the output shows, but the result is still false.
    EXPECT_FALSE(agent->RunEventMacro(Event::beforeRefresh, "Other"));
    EXPECT_FALSE(agent->RunEventMacro(Event::afterRefresh, "Missing"));
    EXPECT_EQ(output, "start\r\nother\r\n");
    EXPECT_EQ(errors, "");
    // This macro exists, but it ends with an error, so the result is false.
    EXPECT_FALSE(agent->RunEventMacro(Event::quit, ""));
    EXPECT_NE(errors.find("2032"), errors.npos) << errors;
}

TEST_F(EventMacros, TellOnceThatTheyDoNotCompile) {
    folder.Write("Tamrel.spt", "Sub OnStart\nx =\nEnd Sub\n");
    EXPECT_FALSE(agent->RunEventMacro(reporting::ApplicationEvent::start, ""));
    EXPECT_NE(errors, "");
    errors.clear();
    // The broken file is not reported a second time, even for another event.
    EXPECT_FALSE(agent->RunEventMacro(reporting::ApplicationEvent::beforeRefresh, ""));
    EXPECT_EQ(errors, "");
    // A changed file is compiled again, so the earlier failure does not last.
    folder.Write("Tamrel.spt", "Sub OnStart\nEnd Sub\n");
    EXPECT_TRUE(agent->RunEventMacro(reporting::ApplicationEvent::start, ""));
}

TEST_F(EventMacros, FindTheDocumentThatIsRefreshed) {
    application.onEvent = [&](reporting::ApplicationEvent event) { agent->RunEventMacro(event, ""); };
    folder.Write("Tamrel.spt",
                 "Sub OnBeforeRefreshDocument\nPrint ActiveDocument.Name\nEnd Sub\n"
                 "Sub OnAfterRefreshDocument\nPrint ActiveDocument.Name\n"
                 "If ActiveDocument.Name = \"Document2\" Then ActiveDocument.Close\nEnd Sub\n");
    // While first is refreshed, both macros see Document1, and afterwards the script has its
    // active Document2 back. In the second round they see Document2, and the later macro closes
    // it, which leaves Document1 active and a count of 1.
    EXPECT_EQ(Run("Dim first As ZuDocument, second As ZuDocument\nSet first = Documents.Add\n"
                  "Set second = Documents.Add\nsecond.Activate\nfirst.Refresh\nPrint ActiveDocument.Name\n"
                  "first.Activate\nsecond.Refresh\nPrint ActiveDocument.Name; Documents.Count"),
              "Document1\r\nDocument1\r\nDocument2\r\nDocument2\r\nDocument2\r\nDocument1 1 \r\n");
}

TEST_F(EventMacros, LeaveTheScriptItsActiveObjects) {
    application.onEvent = [&](reporting::ApplicationEvent event) { agent->RunEventMacro(event, ""); };
    // The first macro refreshes the document again, yet "before" is printed once: a refresh inside
    // a macro starts no further macros. The second one adds a document, which must not become the
    // script's active one.
    folder.Write("Tamrel.spt",
                 "Sub OnBeforeRefreshDocument\nPrint \"before \"; ActiveDocument.Name\n"
                 "ActiveDocument.Refresh\nEnd Sub\n"
                 "Sub OnAfterRefreshDocument\nPrint \"after\"\nApplication.Documents.Add\nEnd Sub\n");
    EXPECT_EQ(
        Run("Application.Documents.Add.Activate\nActiveDocument.Title = \"mine\"\nActiveDocument.Refresh\n"
            "Print ActiveDocument.Title"),
        "before Document1\r\nafter\r\nmine\r\n");
}
