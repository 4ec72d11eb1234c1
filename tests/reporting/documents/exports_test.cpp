#include <gtest/gtest.h>

#include <stdexcept>

#include "reporting/documents/exports/dbase_export.h"
#include "reporting/documents/exports/html_export.h"
#include "reporting/documents/exports/rtf_export.h"
#include "reporting/documents/exports/text_export.h"
#include "reporting/documents/exports/workbook_export.h"
#include "reporting/documents/exports/worksheet_export.h"
#include "reporting/documents/exports/zip_archive.h"

namespace mavik {
namespace {

class ExportsTest : public testing::Test {
protected:
    ExportsTest() {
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
    EXPECT_EQ(exportAsText(table),
              "Customer\tPrice\tDay\r\nJardins d'\xc9t\xe9\t1234.5\t2023-01-09 10:00:00\r\n"
              "a,b \"c\" {d} <\x80&??\t\t2023-01-09\r\n");
    EXPECT_EQ(exportAsCsv(table, ColumnNames::none),
              "Jardins d'\xc9t\xe9,1234.5,2023-01-09 10:00:00\r\n"
              "\"a,b \"\"c\"\"\t{d}\n<\x80&??\",,2023-01-09\r\n");
    table.rows = {1};
    EXPECT_EQ(exportAsText(table, ColumnNames::none), "a,b \"c\" {d} <\x80&??\t\t2023-01-09\r\n");
}

TEST_F(ExportsTest, EscapesWhatWouldBeMarkup) {
    std::string page = exportAsHtml("Title", {{table, "</style><script>"}, {table, ""}});
    EXPECT_EQ(page.find("<script"), page.npos);
    EXPECT_NE(page.find("<h1>Sales &amp; more</h1>"), page.npos);
    EXPECT_NE(page.find("<td>a,b &quot;c&quot;\t{d}\n&lt;€&amp;Ω😀</td><td class=\"number\"></td>"),
              page.npos);

    std::string document = exportAsRtf({table});
    EXPECT_NE(document.find("Jardins d'\\'c9t\\'e9\\cell"), document.npos);
    EXPECT_NE(document.find("a,b \"c\"\\{d\\}\\line <\\'80&\\u937?\\u-10179?\\u-8704?\\cell"), document.npos);
}

TEST_F(ExportsTest, ShowsValuesByTheFormatsOfTheirColumns) {
    columns[0].format = {.horizontal = HorizontalAlignment::centre,
                         .fontName = "A\"</style>",
                         .shadingColour = Colour{200, 0, 0},
                         .background = Colour{0, 0, 100},
                         .shading = 5,
                         .leftBorder = BorderStyle::dashed};
    columns[1].format = {.numberFormat = "0.00", .isBold = true, .textColour = Colour{255, 0, 0}};
    table.formatValue = [](const Value& value, const std::string& format) {
        return toText(value) + " by " + format;
    };
    std::string page = exportAsHtml("Title", {{table, ""}});
    for (const char* part : {"#report1 :where(td:nth-child(1)) { text-align: center; font-family: \"A\\22 "
                             "\\3c \\2f style\\3e \"",
                             "background-color: #640032; border-left: 1px dashed; }",
                             "td:nth-child(2)) { font-weight: bold; color: #ff0000; }",
                             "<td class=\"number\">1234.5 by 0.00</td>", "<td class=\"number\"></td>"})
        EXPECT_NE(page.find(part), page.npos) << part << '\n' << page;

    std::string document = exportAsRtf({table});
    for (const char* part :
         {"{\\f1\\fswiss A\"</style>;}", "{\\colortbl;\\red200\\green0\\blue0;", "\\clbrdrl\\brdrdash",
          "\\clcfpat1\\clcbpat2\\clshdng5000", "\\intbl\\qr {\\b\\cf3 1234.5 by 0.00}\\cell"})
        EXPECT_NE(document.find(part), document.npos) << part << '\n' << document;
}

// ---- Files of other programs, whose parts stand where those look for them

TEST_F(ExportsTest, WritesWorkbooks) {
    std::string book = exportAsWorkbook(table);
    for (const char* part :
         {"PK\3\4", "<sheet sheetId=\"1\" r:id=\"rId1\" name=\"Sales &amp; more\"/>",
          "<row r=\"2\"><c r=\"A2\" s=\"0\" t=\"inlineStr\"><is><t xml:space=\"preserve\">Jardins "
          "d'Été</t></is></c>"
          "<c r=\"B2\" s=\"0\"><v>1234.5</v></c><c r=\"C2\" s=\"2\"><v>44935.416666666664</v></c></row>",
          "</is></c><c r=\"C3\" s=\"1\"><v>44935</v></c></row>"})
        EXPECT_NE(book.find(part), book.npos) << part;
    EXPECT_EQ(exportAsWorkbook(table, ColumnNames::none).find("Customer"), book.npos);
    ZipArchive archive;
    archive.Add("a", "123456789");
    EXPECT_NE(archive.Finish().find("\x26\x39\xf4\xcb"), book.npos);  // its checksum
}

TEST_F(ExportsTest, WritesWorksheets) {
    using namespace std::string_literals;
    std::string sheet = exportAsWorksheet(table);
    EXPECT_TRUE(sheet.starts_with("\0\0\2\0\6\4\x0f\0\x0f\0\x7f\0\0\0\0'Customer\0"s));
    EXPECT_NE(sheet.find("'Jardins d'\x90t\x82\0"s), sheet.npos);
    EXPECT_TRUE(sheet.ends_with("\x0e\0\x0d\0\x72\2\0\2\0\0\0\0\0\xe0\xf0\xe5\x40\1\0\0\0"s));
    columns[0].Append(std::string(300, 'x'));
    EXPECT_THROW(exportAsWorksheet(wholeTable("", {columns.begin(), columns.begin() + 1})),
                 std::length_error);
}

TEST_F(ExportsTest, WritesTablesOfDbase) {
    columns[0] = {"Customer name", ValueType::text};
    columns[2] = {"Customer nature", ValueType::date};
    for (const char* text : {"Été", ""}) columns[0].Append(text);
    for (const char* text : {"2023-01-09", ""}) columns[2].Append(text);
    std::string dbase = exportAsDbase(wholeTable("", columns));
    EXPECT_EQ(dbase.substr(32 + 3 * 32),
              "\r \xc9t\xe9"
              "1234.520230109                  \x1a");
    EXPECT_EQ(dbase.substr(32, 12), std::string("CUSTOMER_N\0C", 12));
    EXPECT_EQ(dbase.substr(32 + 2 * 32, 12), std::string("CUSTOMER_2\0D", 12));
}

}  // namespace
}  // namespace mavik
