/*
 * Exports one small table as text, CSV, HTML and RTF, and checks what each format does with
 * characters that have a meaning in it or that it can't hold. The fixture builds the table from
 * three typed columns, and the tests then compare whole outputs or search for telling pieces.
 */
#include <gtest/gtest.h>

#include "outside/mavik/documents/exports/html_export.h"
#include "outside/mavik/documents/exports/rtf_export.h"
#include "outside/mavik/documents/exports/text_export.h"

namespace mavik {
namespace {

class ExportsTest : public testing::Test {
protected:
    ExportsTest() {
        // The second text holds a comma, quotes, a tab, braces, a line break, markup and
        // characters outside Windows-1252, so each format meets something it has to treat.
        for (const char* text : {"Jardins d'Été", "a,b \"c\"\t{d}\n<€&Ω😀"}) columns[0].Append(text);
        for (const char* text : {"1234.5", ""}) columns[1].Append(text);
        for (const char* text : {"2023-01-09 10:00:00", "2023-01-09"}) columns[2].Append(text);
        table = wholeTable("Sales & more", columns);
    }

    std::vector<ResultColumn> columns = {
        {"Customer", ValueType::text}, {"Price", ValueType::number}, {"Day", ValueType::date}};
    ExportTable table;
};

TEST_F(ExportsTest, WritesLinesForMacros) {
    // The bytes are Windows-1252: É is c9 and € is 80, while Ω and the emoji become one question
    // mark each. A tab or line break within a value becomes a space, as it would otherwise start a
    // new column or row.
    EXPECT_EQ(exportAsText(table),
              "Customer\tPrice\tDay\r\nJardins d'\xc9t\xe9\t1234.5\t2023-01-09 10:00:00\r\n"
              "a,b \"c\" {d} <\x80&??\t\t2023-01-09\r\n");
    // Here the tab and the line break stay, because the quotes around the value protect them;
    // quotes inside are doubled.
    EXPECT_EQ(exportAsCsv(table, ColumnNames::none),
              "Jardins d'\xc9t\xe9,1234.5,2023-01-09 10:00:00\r\n"
              "\"a,b \"\"c\"\"\t{d}\n<\x80&??\",,2023-01-09\r\n");
    // Rows are chosen by index from 0, so this leaves the second one.
    table.rows = {1};
    EXPECT_EQ(exportAsText(table, ColumnNames::none), "a,b \"c\" {d} <\x80&??\t\t2023-01-09\r\n");
}

TEST_F(ExportsTest, EscapesWhatWouldBeMarkup) {
    // The string beside the table must not close the style element and open a script.
    std::string page = exportAsHtml("Title", {{table, "</style><script>"}, {table, ""}});
    EXPECT_EQ(page.find("<script"), page.npos);
    EXPECT_NE(page.find("<h1>Sales &amp; more</h1>"), page.npos);
    EXPECT_NE(page.find("<td>a,b &quot;c&quot;\t{d}\n&lt;€&amp;Ω😀</td><td class=\"number\"></td>"),
              page.npos);

    std::string document = exportAsRtf({table});
    EXPECT_NE(document.find("Jardins d'\\'c9t\\'e9\\cell"), document.npos);
    // RTF takes signed 16-bit numbers. The emoji is the surrogate pair d83d de00, or 55357 and
    // 56832; less 65536 each, that makes -10179 and -8704.
    EXPECT_NE(document.find("a,b \"c\"\\{d\\}\\line <\\'80&\\u937?\\u-10179?\\u-8704?\\cell"), document.npos);
}

}  // namespace
}  // namespace mavik
