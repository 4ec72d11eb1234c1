/*
 * Runs command lines through convertProcedureLine and compares each result with the exact script
 * text expected. Known commands become calls on the application's objects, and others are kept as
 * remarks.
 */
#include "scriptagent/text/procedure_line.h"

#include <gtest/gtest.h>

TEST(ProcedureLine, BecomesAStatement) {
    // A name may go unquoted, blanks included, and quotes inside it are doubled, so a"b becomes
    // "a""b". setvar takes pairs of name and value: two pairs give two statements, while a name
    // left without a value is dropped, so "setvar a" gives empty text.
    const struct {
        const char* line;
        const char* statement;
    } cases[] = {
        {"PRINTREPORT", "ActiveDocument.Print"},
        {"printreport   Sales 97", "Application.Documents.Item(\"Sales 97\").Print"},
        {"printreport\t\"Sales 97\" ", "Application.Documents.Item(\"Sales 97\").Print"},
        {"printreport ?", "ActiveDocument.Print"},
        {"printreport &name", "rem printreport &name"},
        {"openquery a\"b", "Application.Documents.Open(\"a\"\"b\")"},
        {"openquery \"a\" + Command + \"b\"",
         "Application.Documents.Open(\"\"\"a\"\" + Command + \"\"b\"\"\")"},
        {"exportquery", "ActiveDocument.Send"},
        {"executeprocedure Month", "Application.Scripts.Open(\"Month\").Execute"},
        {"exporttolotus x", "ActiveDocument.DataProviders.Item(1).ConvertTo 3, 0"},
        {"setvar \"a\" \"two  blanks\" \"b\"", "Application.Variables.Item(\"a\").Value = \"two  blanks\""},
        {"setvar \"a\" \"1\" \"b\" \"2\"",
         "Application.Variables.Item(\"a\").Value = \"1\"\r\n\tApplication.Variables.Item(\"b\").Value = "
         "\"2\""},
        {"setvar a", ""},
        {"#a  note", "rem a note"},
        {"closeuniverse x", "rem closeuniverse x"},
    };
    for (auto [line, statement] : cases) EXPECT_EQ(convertProcedureLine(line), statement) << line;
}
