/*
 * Feeds the statements that statementOf and convertProcedureLine write to the agent's own
 * compiler. Both tests go through ExpectCompiles, which makes a whole script of one statement and
 * asks the agent for its procedures. Nothing is run, and the wording is not compared: what counts
 * is that the agent accepts the text.
 */
#include "scriptagent/agent/agent_test.h"
#include "scriptagent/text/procedure_line.h"

// What recording and converting write has to fit the objects that scripts have.
class Statements : public AgentTest {
protected:
    // The statement becomes the body of a Sub Main, after a tab as in a recorded macro. The names
    // are needed for the call but not looked at. As this expects and doesn't assert, the loops go
    // on after a failure, and the message shows the statement.
    void ExpectCompiles(const std::string& statement) {
        ScriptServices::Names names;
        EXPECT_TRUE(agent->ListScriptProcedures("Sub Main\r\n\t" + statement + "\r\nEnd Sub\r\n", names))
            << statement;
    }
};

TEST_F(Statements, OfRecordedActionsCompile) {
    // Each of the 24 kinds has to give a statement, since value() throws on nullopt and so ends
    // the test.
    for (int kind = 0; kind <= 23; kind++) {
        // The quote and the line feed in the name would break the literal, and with it the script,
        // if they weren't escaped. The value is 0 in this round.
        RecordedAction action{
            .kind = ActionKind(kind), .name = "a\"b\nc", .newName = "d", .sent = {"e", "f"}};
        ExpectCompiles(statementOf(action, "g").value());
        // The second round takes the other extreme: no name, no document, and 1 as the value. Both
        // 0 and 1 must therefore be valid for kinds that turn the value into a word.
        action.name.clear();
        action.value = 1;
        ExpectCompiles(statementOf(action, "").value());
    }
}

TEST_F(Statements, OfOldProceduresCompile) {
    for (const char* word : {"closedata",
                             "closegraph",
                             "closequery",
                             "closereport",
                             "closeuniverse",
                             "executeexternprogram",
                             "executegraph",
                             "executeprocedure",
                             "executequery",
                             "executereport",
                             "exportgraph",
                             "exportprocedure",
                             "exportquery",
                             "exportreport",
                             "exporttemplate",
                             "exporttoascii",
                             "exporttodbase",
                             "exporttoexcel",
                             "exporttolotus",
                             "exporttordbms",
                             "exporttoword",
                             "exporttowordperfect",
                             "exportuniverse",
                             "generatequickgraph",
                             "generatequickreport",
                             "generatereportwithtemplate",
                             "iconifyquery",
                             "importgraph",
                             "importprocedure",
                             "importquery",
                             "importreport",
                             "importtemplate",
                             "importuniverse",
                             "opendata",
                             "openquery",
                             "openuniverse",
                             "printgraph",
                             "printreport",
                             "quit",
                             "setcurrentquery",
                             "setcurrentuniverse",
                             "setdocumentname",
                             "setexporttype",
                             "setgraphversion",
                             "setreporttypematrix",
                             "setreporttypetabular",
                             "setreportversion",
                             "setvar",
                             "viewhelpquery"}) {
        // A word without its arguments must still become something that compiles, and so must one
        // with two quoted arguments, however many the word can use.
        ExpectCompiles(convertProcedureLine(word));
        ExpectCompiles(convertProcedureLine(std::string(word) + " \"a\" \"b\""));
    }
}
