// What scripts are told when something fails, to the last blank.

#include "sales_test.h"

// FailureOf runs statements and gives the error they leave, and Expect does so for a table of
// them. Runs within a test share one application, so a document that one case adds or closes stays
// so for the next.
class Failures : public SalesTest {
protected:
    // Statements can use d for the first document, r for its last report and p for its first data
    // provider. Errors are resumed only after these are set, so a missing one shows up as an error
    // of its own. The bar marks the end of the text and shows whether a blank precedes it. If
    // nothing failed, the result is "0 |".
    std::string FailureOf(const std::string& statements) {
        return Run(
            "Dim r As ZuReport, d As ZuDocument, p As ZuDataProvider, v\nSet d = Documents(1)\n"
            "Set r = d.Reports(d.Reports.Count)\nSet p = d.DataProviders(1)\nOn Error Resume Next\n" +
            statements + "\nPrint Err & \" \" & Error$ & \"|\"");
    }

    struct Case {
        const char *statements, *failure;
    };
    // The failure is given without the bar and the line end, which are added here.
    void Expect(std::initializer_list<Case> cases) {
        for (auto [statements, failure] : cases)
            EXPECT_EQ(FailureOf(statements), failure + std::string("|\r\n")) << statements;
    }
};

// The wording differs between members that fail alike: an index may be "Invalid index", "Bad
// index" or "Index must be > 0", with or without a blank behind it. Scripts may compare these
// texts, so copy them exactly. Most have the number 2012, but a failed PrintOut gives 2014 and a
// bad format string 2057.
TEST_F(Failures, HaveTheirTexts) {
    // Keep the order of these cases. Documents(2) has to be missing before Documents.Add creates a
    // second document, and Customers must not be refreshed, since two cases expect its columns to
    // be unknown. A colon joins statements: p.Refresh comes before p.Columns(0), so that the index
    // fails and not the missing columns.
    Expect({
        {"ExchangeMode = 2", "2012 Invalid value "},
        {"OpenScript \"none\"", "2012 Unable to open this script "},
        {"Scripts.Open \"none\"", "2012 Invalid file name"},
        {"Documents(0).Save", "2012 Invalid document index "},
        {"Documents(2).Save", "2012 Invalid document index "},
        {"Documents(\"none\").Save", "2012 Invalid document name "},
        {"Documents.Open \"none\"", "2012 Unable to find this document. "},
        {"Documents.Add: v = Documents(2).Path", "2012 Invalid object "},
        {"d.Reports(0).Activate", "2012 Invalid index "},
        {"d.Reports(\"none\").Activate", "2012 Invalid report name "},
        {"d.Reports.CreateQuickReport \"none\"", "2012 Cannot create report, DataProvider not found"},
        {"Documents.Add.Reports.CreateQuickReport", "2012 Cannot create report "},
        {"r.ApplyTemplate \"none\"", "2012 File does not exist "},
        {"d.DataProviders(9).Refresh", "2012 Invalid index"},
        {"d.DataProviders(\"none\").Refresh", "2012 Invalid DataProvider name"},
        {"d.DataProviders.AddQueryTechnique \"none\"", "2012 No Universe with this name"},
        {"d.DataProviders.AddQueryTechnique \"Shop\", \"none\"",
         "2012 No Universe with this name and Repository"},
        {"p.ConvertTo 6, 0, \"x\"", "2012 Invalid format"},
        {"p.ConvertTo ExpAsciiTab, 0, \"/none/x\"", "2012 Cannot export"},
        {"p.ConvertTo ExpAsciiTab, 0, \"./\"", "2012 Cannot export"},
        {"d.SaveAs \"./\"", "2012 Command failed (SaveDocumentAs) "},
        {"p.Refresh: v = p.Columns(0).Name", "2012 Invalid index "},
        {"v = d.DataProviders(\"Customers\").Columns(1).Name",
         "2012 The columns of [Customers] are known after its first refresh."},
        {"v = p.Queries(2).Name", "2012 Bad index "},
        {"v = p.Queries(1).Results(0).Object", "2012 Index must be > 0 "},
        {"v = p.Queries(1).Results(9).Object", "2012 Object does not exist in Universe "},
        {"p.Queries(1).Results.RemoveByIndex 0", "2012 Index must be > 0"},
        {"p.Queries(1).Results.RemoveByIndex 9", "2012 Index > Count"},
        {"p.Queries(1).Results.Remove \"Orders\", \"none\"", "2012 Object does not exist in Query "},
        {"p.Queries.Sorts.Add \"Orders\", \"none\", 1", "2012 Object does not exist in Universe "},
        {"v = p.Queries(1).Conditions(0).Object", "2012 Index must be > 0 "},
        {"p.Queries(1).Conditions.Add \"Orders\", \"none\"",
         "2012 Cannot create this Condition, Object does not Exist"},
        {"p.Queries(1).Conditions.Add \"Geography\", \"Country\", \"equal to\", \"Chile\", \"promt\"",
         "2012 \"promt\" is no kind of value. \"constant\" stands for values, and \"prompt\" for a "
         "question."},
        {"d.DataProviders(2).Queries(1).Conditions.Format = \"#1\"",
         "2012 No Conditions in this Query, cannot format"},
        {"d.DataProviders(2).Queries(1).Conditions.Format = \"#1 X\"",
         "2057 Format string syntax error - Unknown token : "},
        {"Documents.Add.Save", "2012 Command failed "},
        {"Documents.Add.PrintOut", "2014 Unable to print the document "},
        {"v = d.Evaluate(\"1 +\")", "2012 A value is missing at the end."},
        {"v = d.Evaluate(\"[Customers].[City]\")",
         "2012 The columns of [Customers] are known after its first refresh."},
    });
}

// The error text that a script gets names no alternatives. The log does, and this test reads it
// there.
TEST_F(Failures, TellWhichNamesThereAre) {
    std::string told;
    // Keeps the last line with code 0, so each check below has to follow its own statement
    // directly.
    application.log.onLine = [&](const reporting::LogLine& line) {
        if (line.code == 0) told = line.text;  // the others are the errors themselves
    };
    // Class and object are appended, as in: Results.Add "none", "Country".
    const std::string add = "d.DataProviders(1).Queries(1).Results.Add ";
    FailureOf("d.DataProviders.AddQueryTechnique \"none\"");
    EXPECT_TRUE(told.starts_with("There is no universe \"none\" in the folder ")) << told;
    // Two files hold universes of the same name, so the name alone doesn't decide. The log then
    // offers the names of the files, one and two.
    for (const char* file : {"one.universe", "two.universe"}) {
        reporting::UniverseFile universe;
        universe.Universe().ModifyDefinition(
            [](reporting::UniverseDefinition& definition) { definition.name = "Twice"; });
        universe.Save(folder.Path(file));
    }
    EXPECT_EQ(FailureOf("d.DataProviders.AddQueryTechnique \"Twice\""),
              "2012 Multiple Universe, Select a Repository|\r\n");
    EXPECT_NE(told.find("one, two. Ask for one by the name of its file"), told.npos) << told;
    // The class is looked for first, so a wrong one is reported with the list of classes. Only
    // with the right class does the log list its objects.
    FailureOf(add + "\"none\", \"Country\"");
    EXPECT_TRUE(told.starts_with("The universe has no class \"none\". It has ")) << told;
    EXPECT_NE(told.find("Geography"), told.npos) << told;
    FailureOf(add + "\"Geography\", \"none\"");
    EXPECT_TRUE(told.starts_with("The class \"Geography\" has no object \"none\". It has ")) << told;
    EXPECT_NE(told.find("Country"), told.npos) << told;
}

TEST_F(Failures, TellWhatTheUserMayNotDo) {
    // Each of the rights is only greyed, and that is enough to refuse the statements below.
    for (int right : {5, 6, 7, 16, 18, 19, 20}) application.rights.Set(right, reporting::RightLevel::greyed);
    // The number depends on the member: 2013 for refreshing a document, 2014 for printing it and
    // 2012 for the others. ExportAsRtf names a different right with two arguments than with one.
    // Data providers name none.
    Expect({
        {"d.Refresh", "2013 No rights (RefreshDocument)"},
        {"d.Save", "2012 No rights (SaveDocumentAndSaveAs) "},
        {"d.SaveAs \"x\"", "2012 No rights (SaveDocumentAndSaveAs) "},
        {"d.LuskSave 1", "2012 No rights (SaveDocumentAndSaveAs) "},
        {"d.PrintOut", "2014 No rights (PrintDocument) "},
        {"r.PrintOut", "2012 No rights (print) "},
        {"v = r.ExportAsText(\"x\")", "2012 No rights (SaveDocumentAndSaveAs) "},
        {"v = r.ExportAsHtml(\"\", \"x\", 0, 0, 0, 0, 0, 0, 0, 0)", "2012 No rights (SaveAsHtml) "},
        {"v = r.ExportAsRtf(\"x\")", "2012 No rights (ExportAsRtf) "},
        {"v = r.ExportAsRtf(\"\", \"x\")", "2012 No rights: ExportAsRtf (SaveDocumentAndSaveAs) "},
        {"p.Refresh", "2012 No rights"},
        {"p.Edit", "2012 No rights"},
        {"v = p.SQL", "2012 No rights"},
        {"p.SQL = \"x\"", "2012 No rights"},
    });
}

// Variables may outlive what they refer to. Using one then raises an error, with a blank at the
// end for a document and without one for its reports and data providers.
TEST_F(Failures, FollowFromObjectsThatAreGone) {
    Expect({
        {"d.Reports(1).Delete: v = ActiveReport.Name", "2012 Invalid object"},
    });
    Expect({{"d.Close: v = d.Name", "2012 Invalid object "}});
    // The case above closed the document, and FailureOf begins with Documents(1), so it has to be
    // opened again.
    application.documents.Open("sales.document");
    Expect({{"d.Close: r.Activate", "2012 Invalid object"}});
    application.documents.Open("sales.document");
    Expect({{"d.Close: v = p.Name", "2012 Invalid object"}});
}

TEST_F(Failures, EndScriptsThatRunThemselves) {
    // The script prints before it calls itself, so the number of lines tells how deep the calls
    // went.
    folder.Write("again.spt", "Sub Main\nPrint \"again\"\nScripts.Open(\"again\").Execute\nEnd Sub\n");
    std::string told = Run("Scripts.Open(\"again\").Execute");
    // Four copies run inside the outer script, and the next one is refused. Each "again" stands
    // for one copy.
    EXPECT_TRUE(told.starts_with("again\r\nagain\r\nagain\r\nagain\r\nToo many threads\r\n")) << told;
    EXPECT_TRUE(told.ends_with("script!Main(2) - R2012 \"Invalid script\"\r\n")) << told;
}

// ---- What isn't a failure

TEST_F(Failures, DontComeFromReportsOfOtherDocuments) {
    // The new document is active, but activating a report of d makes that one the ActiveReport.
    // The export returns 1 and writes the report of d, while ActiveDocument remains Document1.
    EXPECT_EQ(Run("Dim d As ZuDocument\nSet d = Documents(1)\nd.DataProviders(2).Refresh\n"
                  "Documents.Add.Activate\nd.Reports(2).Activate\n"
                  "Print ActiveReport.ExportAsText(\"x\"); ActiveDocument.Name"),
              " 1 Document1\r\n");
    EXPECT_NE(folder.Read("x.txt").find("Casa Verde"), std::string::npos);
}

// An empty or missing name asks the user, and cancelling is no error, so Err is still 0 after all
// six statements.
TEST_F(Failures, DontComeFromCancelledDialogs) {
    Expect({{"Documents.Open \"\": OpenScript: Scripts.Open: r.ApplyTemplate: p.ConvertTo 4, 0: d.SaveAs",
             "0 "}});
}

TEST_F(Failures, ProtectSecretsAndVariablesOfTheApplication) {
    application.variables.Add({.name = "password", .text = "12345", .isHidden = true});
    // Reading a hidden variable gives asterisks, even straight after the script has set it.
    EXPECT_EQ(Run("Variables(\"password\").Value = \"x\"\nPrint Variables(\"password\").Value"), "*****\r\n");
    // The first variable was added by the application, so a script may not delete it. The second
    // comes into being when the script names it, and may be deleted.
    Expect({{"Variables(\"password\").Delete", "2012 Variable was not Created by a Script"},
            {"Variables(\"new\").Delete", "0 "}});
}
