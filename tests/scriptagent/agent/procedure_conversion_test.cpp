/*
 * Checks that old procedures are turned into scripts when they are run or included by a source.
 * The script is saved under the name that the file dialog returns, and that script is what runs.
 */
#include "agent_test.h"

class ProcedureConversion : public AgentTest {};

TEST_F(ProcedureConversion, HappensWhenAProcedureRuns) {
    application.isInteractive = true;  // the user chooses the file
    folder.Write("month.procedure", "#every month\r\nsetvar \"Month\" \"5\"");
    folder.Write("month.spt", "old");
    chosen.clear();
    // No file was chosen, so nothing runs. The name proposed is that of the procedure without its
    // extension.
    EXPECT_EQ(agent->RunScriptFile(folder.Path("month.procedure")), ScriptServices::failed);
    EXPECT_EQ(proposed, "month");
    chosen = folder.Path("month");
    // The source is missing, so the existing script must not be overwritten.
    EXPECT_EQ(agent->RunScriptFile(folder.Path("missing.procedure")), ScriptServices::failed);
    EXPECT_EQ(folder.Read("month.spt"), "old");

    EXPECT_EQ(agent->RunScriptFile(folder.Path("month.procedure")), ScriptServices::done) << errors;
    EXPECT_EQ(folder.Read("month.spt"),
              "rem from 3.1 Procedure\r\nsub main\r\n\trem every month\r\n"
              "\tApplication.Variables.Item(\"Month\").Value = \"5\"\r\nend sub\r\n");
    // The variable is still set, which shows that the converted script also ran.
    EXPECT_EQ(Run("Print Application.Variables.Item(\"Month\").Value"), "5\r\n");
}

TEST_F(ProcedureConversion, HappensWhenASourceIncludesAProcedure) {
    folder.Write("note.procedure", "viewhelpquery ?");
    // The source has no main of its own, so the one that runs comes from the converted procedure.
    folder.Write("outer.spt", "'$Include: 'note.procedure'\nSub Other\nEnd Sub\n");
    chosen = folder.Path("\u03b2.spt");
    folder.Write("\u03b1.spt");                                       // which looks the same to scripts
    EXPECT_EQ(agent->RunScriptFile(folder.Path("outer.spt")), 2012);  // no document is open
    EXPECT_EQ(folder.Read("\u03b2.spt"),
              "rem from 3.1 Procedure\r\nsub main\r\n\tMsgBox ActiveDocument.Comments\r\nend sub\r\n");
    // The converted line needs an active document. This error therefore shows that the right file
    // was included, and not the empty one.
    EXPECT_NE(errors.find("Invalid object"), errors.npos) << errors;
}
