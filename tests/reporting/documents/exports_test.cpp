#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <sstream>
#include <stdexcept>

#include "reporting/documents/exports/column_need.h"
#include "reporting/documents/exports/contained_style.h"
#include "reporting/documents/exports/dbase_export.h"
#include "reporting/documents/exports/html_export.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/pdf_export.h"
#include "reporting/documents/exports/rtf_export.h"
#include "reporting/documents/exports/sheet_layout.h"
#include "reporting/documents/exports/spreadsheet_lines.h"
#include "reporting/documents/exports/text_export.h"
#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/upright_names.h"
#include "reporting/documents/exports/word_breaks.h"
#include "reporting/documents/exports/workbook_export.h"
#include "reporting/documents/exports/workbook_format.h"
#include "reporting/documents/exports/worksheet_export.h"

namespace reporting {
namespace {

// What an export writes.
template <class Export, class... Arguments>
std::string textOf(Export exportTo, const Arguments&... arguments) {
    std::ostringstream output;
    exportTo(output, arguments...);
    return output.str();
}

// The files of a zip archive, one behind the other.
std::string unpacked(const std::string& archive) {
    auto numberAt = [&](std::size_t place, int bytes) {
        std::size_t number = 0;
        while (bytes-- > 0) number = number << 8 | static_cast<std::uint8_t>(archive.at(place + bytes));
        return number;
    };
    std::string files;
    for (std::size_t place = 0; archive.substr(place, 4) == "PK\3\4";) {
        std::size_t checksum = numberAt(place + 14, 4), packedSize = numberAt(place + 18, 4);
        std::string file(numberAt(place + 22, 4), '\0');
        place += 30 + numberAt(place + 26, 2);
        z_stream stream{};
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(archive.data() + place));
        stream.avail_in = static_cast<uInt>(packedSize);
        stream.next_out = reinterpret_cast<Bytef*>(file.data());
        stream.avail_out = static_cast<uInt>(file.size());
        EXPECT_EQ(inflateInit2(&stream, -MAX_WBITS), Z_OK);
        EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
        EXPECT_EQ(stream.total_out, file.size());
        EXPECT_EQ(crc32(0, reinterpret_cast<const Bytef*>(file.data()), uInt(file.size())), checksum);
        inflateEnd(&stream);
        files += file;
        place += packedSize;
    }
    return files;
}

template <class... Arguments>
std::string workbookOf(const Arguments&... arguments) {
    return unpacked(textOf(exportAsWorkbook, arguments...));
}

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
    table.rows = {0};
    EXPECT_EQ(textOf(exportAsText, std::vector{table}, ColumnNames::first),
              "Customer\tPrice\tDay\r\nJardins d'\xc9t\xe9\t1234.5\t2023-01-09 10:00:00\r\n");
    EXPECT_EQ(textOf(exportAsCsv, table, ColumnNames::none),
              "Jardins d'\xc9t\xe9,1234.5,2023-01-09 10:00:00\r\n");
    EXPECT_EQ(textOf(exportAsCsv, ExportTable{"", {&columns[1]}, {0, 1}}, ColumnNames::none),
              "1234.5\r\n\"\"\r\n");
}

TEST_F(ExportsTest, KeepsFractionsOfSeconds) {
    ResultColumn moments("Seen", ValueType::date);
    for (const char* text : {"2024-12-24 12:00:00.25", "2024-12-24 12:00:00.000001", "12:00:00"})
        moments.Append(text);
    EXPECT_EQ(textOf(exportAsCsv, wholeTable("", {moments}), ColumnNames::none),
              "2024-12-24 12:00:00.250\r\n2024-12-24 12:00:00.000001\r\n12:00:00\r\n");
    std::string book = workbookOf(wholeTable("", {moments}), ColumnNames::none);
    for (const char* part : {"hh:mm:ss.000", "<v>45650.50000289352</v>"})
        EXPECT_NE(book.find(part), book.npos) << part << book;

    // Spreadsheets have no such days, and the older ones no such times.
    ResultColumn early("Seen", ValueType::date), times("Start", ValueType::date);
    early.Append("1850-12-24 12:00:00.25");
    for (const char* text : {"12:00:00.25", "12:00:00"}) times.Append(text);
    book = workbookOf(wholeTable("", {early}), ColumnNames::none);
    EXPECT_NE(book.find(">1850-12-24 12:00:00.250<"), book.npos) << book;
    for (const auto& [column, text] :
         {std::pair(early, "'1850-12-24 12:00:00.250"), {times, "'12:00:00.250"}}) {
        const std::string sheet = textOf(exportAsWorksheet, wholeTable("", {column}), ColumnNames::none);
        EXPECT_NE(sheet.find(text), sheet.npos) << text;
    }
}

TEST(TextWidth, KnowsTheLettersOfOtherAlphabets) {
    EXPECT_EQ(textWidth("éÅ"), textWidth("eA"));
    EXPECT_EQ(textWidth("e\u0301"), textWidth("e"));
    EXPECT_EQ(textWidth("ΑΒΕι"), textWidth("ABE") + textWidth("l"));
    EXPECT_GT(textWidth("Щю"), 2 * textWidth("гг"));
    for (const char* wide : {"№", "—", "→"}) EXPECT_GE(textWidth(wide), 1) << wide;
}

TEST_F(ExportsTest, WritesLettersThatMacrosLackInUtf8) {
    EXPECT_EQ(
        textOf(exportAsText, std::vector{table}, ColumnNames::none),
        "\xef\xbb\xbfJardins d'Été\t1234.5\t2023-01-09 10:00:00\r\na,b \"c\" {d} <€&Ω😀\t\t2023-01-09\r\n");
    table.rows = {1};
    EXPECT_EQ(textOf(exportAsCsv, table, ColumnNames::none),
              "\xef\xbb\xbf\"a,b \"\"c\"\"\t{d}\n<€&Ω😀\",,2023-01-09\r\n");
}

TEST_F(ExportsTest, EscapesWhatWouldBeMarkup) {
    std::string page =
        textOf(exportAsHtml, "Title", std::vector<HtmlReport>{{table, "</style><script>"}, {table, ""}});
    EXPECT_EQ(page.find("<script"), page.npos);
    EXPECT_NE(page.find("<h1>Sales &amp; more</h1>"), page.npos);
    EXPECT_NE(page.find("<td>a,b &quot;c&quot;\t{d}\n&lt;€&amp;Ω😀</td><td class=\"number\"></td>"),
              page.npos);

    std::string document = textOf(exportAsRtf, std::vector{table});
    EXPECT_NE(document.find("Jardins d'\\'c9t\\'e9\\cell"), document.npos);
    EXPECT_NE(document.find("a,b \"c\"\\tab \\{d\\}\\line <\\'80&\\u937?\\u-10179?\\u-8704?\\cell"),
              document.npos);
}

TEST(ContainedStyle, SpeaksOfItsReportAlone) {
    const struct {
        const char *style, *contained;
    } cases[] = {
        {"color: red; td { font: 1em \"DejaVu}\"; } > h1 { width: calc(1em + 2px) }",
         "color: red; td { font: 1em \"DejaVu}\"; } > h1 { width: calc(1em + 2px) }"},
        {"color: red } #report2 { display: none } b {", "color: red  #report2 { display: none } b {}"},
        {"& ~ section, :not(&) { display: none }", "    section, :not( ) { display: none }"},
        {"td + td, th~th { } + b, ~ b { } td, + b { }", "td + td, th~th { }   b,   b { } td,   b { }"},
        {"background: URL(//x/a}b), u\\72l(//x)", "background: none, u 72l(//x)"},
        {"a: \"b\n} c { d: rgb(1 } e", "a: \"b\" c { d: rgb(1  e)}"},
        {"a: 'b\\", "a: 'b'"},
        {"a /* } */ b /* }", "a   b  "}};
    for (auto [style, contained] : cases) EXPECT_EQ(containedStyle(style), contained);
}

TEST_F(ExportsTest, ShowsValuesByTheFormatsOfTheirColumns) {
    columns[0].format = {.horizontal = HorizontalAlignment::centre,
                         .fontName = "A\"</style>",
                         .shadingColour = Colour{200, 0, 0},
                         .background = Colour{0, 0, 100},
                         .shading = 5,
                         .leftBorder = BorderStyle::dashed};
    columns[1].format = {.numberFormat = "0.00", .isBold = true, .textColour = Colour{255, 0, 0}};
    table.formatter.byFormat = [](const Value& value, const std::string& format) {
        return toText(value) + " by " + format;
    };
    std::string page = textOf(exportAsHtml, "Title", std::vector<HtmlReport>{{table, ""}});
    for (const char* part : {"#report1 :where(td:nth-child(1)) { text-align: center; font-family: \"A\\22 "
                             "\\3c \\2f style\\3e \"",
                             "background-color: #640032; border-left: 1px dashed; }",
                             "td:nth-child(2)) { font-weight: bold; color: #ff0000; }",
                             "<td class=\"number\">1234.5 by 0.00</td>", "<td class=\"number\"></td>"})
        EXPECT_NE(page.find(part), page.npos) << part << '\n' << page;

    std::string document = textOf(exportAsRtf, std::vector{table});
    for (const char* part :
         {"{\\f1\\fswiss A\"</style>;}", "{\\colortbl;\\red187\\green187\\blue187;\\red200\\green0\\blue0;",
          "\\clbrdrl\\brdrdash\\clbrdrb", "\\clcfpat2\\clcbpat3\\clshdng5000",
          "\\intbl\\qr {\\b\\cf4 1234.5 by 0.00}\\cell"})
        EXPECT_NE(document.find(part), document.npos) << part << '\n' << document;
}

// ---- Files of other programs, whose parts stand where those look for them

TEST_F(ExportsTest, WritesWorkbooks) {
    std::string book = workbookOf(table, ColumnNames::first);
    for (const char* part :
         {"<sheet sheetId=\"1\" r:id=\"rId1\" name=\"Sales &amp; more\"/>",
          "<row r=\"2\" ht=\"14.5\"><c r=\"A2\" s=\"7\" t=\"inlineStr\"><is><t "
          "xml:space=\"preserve\">Jardins "
          "d'Été</t></is></c>"
          "<c r=\"B2\" s=\"1\"><v>1234.5</v></c><c r=\"C2\" s=\"3\"><v>44935.416666666664</v></c></row>",
          "</is></c><c r=\"C3\" s=\"2\"><v>44935</v></c></row>"})
        EXPECT_NE(book.find(part), book.npos) << part;
    EXPECT_EQ(workbookOf(table, ColumnNames::none).find("Customer"), book.npos);
    // Spreadsheets call a file damaged whose sheet has another name.
    for (auto [title, name] : {std::pair("\xef\xbf\xbe", "Data"),
                               {"123456789012345678901234567890😀", "123456789012345678901234567890"}}) {
        table.title = title;
        book = workbookOf(table, ColumnNames::none);
        EXPECT_NE(book.find(" name=\"" + std::string(name) + '"'), book.npos) << name;
    }
    columns[0].Append(std::string(32767, 'x'));
    table.columns.resize(1);
    table.rows = {2};
    EXPECT_NO_THROW(workbookOf(table, ColumnNames::none));
    columns[0].Append(std::string(32766, 'x') + "😀");
    table.rows = {3};
    EXPECT_THROW(workbookOf(table, ColumnNames::none), std::length_error);
}

TEST_F(ExportsTest, WritesReadableWorkbooksOfOddValues) {
    columns.emplace_back(
        "Gr\xf6\xdf"
        "e",
        ValueType::number);
    for (const char* text : {"Caf\xe9", "no \x01\xef\xbf\xbf.", "_x0041_x0042"}) {
        columns[0].Append(text);
        for (int column : {1, 2}) columns[column].AppendMissing();
    }
    for (const char* text : {"1", "2", "-Inf", "4", "5"}) EXPECT_TRUE(columns[3].Append(text));
    std::string book = workbookOf(wholeTable("", columns), ColumnNames::first);
    for (const char* part : {">Größe</t>", ">Café</t>", ">no _x0001__xFFFF_.</t>", ">_x005F_x0041_x0042</t>",
                             "<c r=\"D4\" s=\"1\" t=\"inlineStr\"><is><t xml:space=\"preserve\">-inf</t>"})
        EXPECT_NE(book.find(part), book.npos) << part;
}

// Spreadsheets and number formats would show others in place of the last ones.
TEST_F(ExportsTest, KeepsAllDigits) {
    std::vector<ResultColumn> numbers(2, {"Patient", ValueType::number});
    for (const char* text : {"9007199254740993", "7", "89490200001234567891"}) numbers[0].Append(text);
    for (const char* text : {"-999999999999999", "8", "9"}) numbers[1].Append(text);
    std::string book = workbookOf(wholeTable("", numbers), ColumnNames::none);
    for (const char* part : {">9007199254740993</t>", ">7</t>", ">89490200001234567891</t>",
                             "<v>-999999999999999</v>", "<v>8</v>"})
        EXPECT_NE(book.find(part), book.npos) << part;
    std::string sheet = textOf(exportAsWorksheet, wholeTable("", numbers), ColumnNames::none);
    for (const char* part : {"'9007199254740993", "'7", "'89490200001234567891"})
        EXPECT_NE(sheet.find(part), sheet.npos) << part;

    numbers[0].format.numberFormat = "0.0";
    ExportTable formatted = wholeTable("", numbers);
    formatted.formatter.byFormat = [](const Value&, const std::string&) { return "7.0"; };
    EXPECT_EQ(formatted.ShownText(0, 0), "9007199254740993");
    EXPECT_EQ(formatted.ShownText(0, 1), "7.0");
}

TEST_F(ExportsTest, GivesWorkbooksWidthsAndFormats) {
    columns[0].Append(std::string(100, 'x'));
    columns[1].AppendMissing();
    columns[2].AppendMissing();
    columns[1].format.numberFormat = "#,##0.00 €";
    columns[2].format.numberFormat = "mmmm yyyy";
    std::string book = workbookOf(wholeTable("", columns), ColumnNames::first);
    for (const char* part :
         {"formatCode=\"#,##0.00&quot; €&quot;\"/>", "formatCode=\"mmmm&quot; &quot;yyyy\"/>",
          "<alignment vertical=\"top\" wrapText=\"1\" horizontal=\"left\" indent=\"1\"",
          "<alignment vertical=\"top\" horizontal=\"right\" indent=\"1\""})
        EXPECT_NE(book.find(part), book.npos) << part;

    ResultColumn tick("Humidity-sensitive", ValueType::text);
    tick.Append("x");
    ExportTable ticks = wholeTable("", {tick});
    for (auto [count, areNamesUpright] : {std::pair(5, false), std::pair(30, true)}) {
        ticks.columns.assign(std::size_t(count), &tick);
        book = workbookOf(ticks, ColumnNames::first);
        EXPECT_EQ(book.find("textRotation=\"90\"") != book.npos, areNamesUpright);
        const std::string row = "<row r=\"1\" ht=\"";
        EXPECT_EQ(std::stod(book.substr(book.find(row) + row.size())) >
                      textWidth(tick.Name(), true) * CellText::usualSize,
                  areNamesUpright);
    }

    struct {
        const char *format, *code;  // no code: spreadsheets show the value in their way
    } cases[] = {{"dd/mm/yyyy hh:nn:ss AM/PM", "dd\"/\"mm\"/\"yyyy\" \"hh:mm:ss\" \"AM/PM"},
                 {"0.00e+00", "0.00E+00"},
                 {"0,.00", "0.00,"},
                 {"#,##0,.0,;0.,0", "#,##0.0,,;0.0"},
                 {"#,##0,\" T€\";(0\" T€\",)", "#,##0,\" T€\";\"(\"0,\" T€)\""},
                 {",0.0,0,", "0.00,"},
                 {"* #,##0_);(#,##0)", "* #,##0_);\"(\"#,##0\")\""},
                 {"00_00", "00\"_\"00"},
                 {"0;;\"none\";x", "0;-0;\"none\""},
                 {"\\#0[", "\"#\"0\"[\""},
                 {"percent", "0.00%"},
                 {"ww yyyy", nullptr},
                 {"Short Date", nullptr},
                 {">@", nullptr},
                 {"\\", nullptr},
                 {"\"", nullptr}};
    for (auto [format, code] : cases)
        EXPECT_EQ(workbookFormat(format).value_or("none"), code ? code : "none") << format;
}

// Behind the name of the column. Copied tables would lack cells that aren't displayed.
TEST_F(ExportsTest, ShowsLongTextsBelowTheRowsOfWebPages) {
    std::vector<ResultColumn> sales;
    for (const char* name : {"Customer", "City", "Street", "</style>\""}) {
        sales.emplace_back(name, ValueType::text);
        sales.back().Append(name == sales[0].Name() ? "Charlotte Schwarzenberger" : std::string(2000, 'x'));
    }
    const std::string page =
        textOf(exportAsHtml, "Sales", std::vector{HtmlReport{wholeTable("Sales", sales), ""}});
    for (auto [part, isThere] :
         {std::pair("td:nth-child(4) { --name: \"\\3c \\2f style\\3e \\22 \\3a \\20 \"", true),
          {":nth-child(4))::before { content: var(--name)", true},
          {"display: none", false}})
        EXPECT_EQ(page.find(part) != page.npos, isThere) << part << " in " << page;
}

// On paper, where the table would leave the page otherwise.
TEST_F(ExportsTest, BreaksLongKeysOnWebPagesWithoutRoom) {
    ResultColumn key("Key", ValueType::text);
    key.Append(std::string(40, 'k'));
    ExportTable keys = wholeTable("Keys", std::vector{key});
    for (auto [columns, breaks] : {std::pair(2, false), std::pair(12, true)}) {
        if (breaks) key.Append(std::string(100, 'k'));
        keys.rows.back() = key.Count() - 1;
        keys.columns.assign(std::size_t(columns), &key);
        const std::string page = textOf(exportAsHtml, "Keys", std::vector{HtmlReport{keys, ""}});
        EXPECT_EQ(page.find("overflow-wrap: anywhere", page.rfind("@media print")) != page.npos, breaks)
            << columns << " columns";
    }
}

// How wide the place of a column is below the rows, on telephones of 360 dots.
static double placeBelow(const std::string& page, int column) {
    const std::string rule = "td:nth-child(" + std::to_string(column) + ") { order: 2; flex-basis: ";
    const std::size_t start = page.find(rule, page.find("(width >= 22.5em)"));
    return start == page.npos ? HUGE_VAL : std::stod(page.substr(start + rule.size()));
}

// In sentences they go to the next line.
TEST(HtmlExport, BreaksLongAddressesBeforeTheirDomain) {
    ResultColumn contacts("Contact", ValueType::text);
    for (const char* text :
         {"christopher@mail.example.org", "or ask christopher@mail.example.org", "a@b.org"})
        contacts.Append(text);
    const std::string page =
        textOf(exportAsHtml, "", std::vector{HtmlReport{wholeTable("", std::vector{contacts}), ""}});
    for (const char* cell : {"<td>christopher@<wbr>mail.example.org</td>",
                             "<td>or ask christopher@mail.example.org</td>", "<td>a@b.org</td>"})
        EXPECT_NE(page.find(cell), page.npos) << cell;
}

TEST(HtmlColumns, MayBeMissingBeforeTheFirstRefresh) {
    const std::string page =
        textOf(exportAsHtml, "Sales", std::vector{HtmlReport{wholeTable("By country", {}), ""}});
    EXPECT_NE(page.find("<h1>By country</h1>"), page.npos);
}

// Printers would make larger pages smaller.
TEST(HtmlColumns, PrintsAnyColumnsInReadableLettersOnUsualPaper) {
    for (const auto& [count, hasLinesBelow] : {std::pair(4, false), {20, true}, {40, true}}) {
        std::vector<ResultColumn> columns;
        for (int column = 0; column < count; column++) {
            columns.emplace_back("Delivery address", ValueType::text);
            columns.back().Append("Friedrich-Wilhelm-Weber-Platz 198");
        }
        const std::string page =
            textOf(exportAsHtml, "Orders", std::vector{HtmlReport{wholeTable("Orders", columns), ""}});
        const std::string printed = page.substr(page.find("@page"));
        const std::string letters = "table { font-size: ";
        EXPECT_TRUE(printed.starts_with("@page report1 { size: A4")) << count;
        EXPECT_GE(std::stod(printed.substr(printed.find(letters) + letters.size())), 8) << count;
        EXPECT_EQ(printed.find("content: var(--name)") != printed.npos, hasLinesBelow) << count;
    }
}

TEST(HtmlColumns, PutsFewNumbersOnLinesOfTheirOwnOnTelephones) {
    std::vector<ResultColumn> columns = {{"Sample", ValueType::text}};
    for (int value = 0; value < 15; value++) columns.emplace_back("Thrombocytes", ValueType::number);
    columns.emplace_back("Sedimentation mm/h", ValueType::number);
    for (ResultColumn& column : columns) column.Append("123.5");
    const std::string samples =
        textOf(exportAsHtml, "Samples", std::vector{HtmlReport{wholeTable("Samples", columns), ""}});
    EXPECT_LE(placeBelow(samples, 16), 13.5) << "Two fit, though the last one is a little too long";

    std::vector<ResultColumn> orders = {{"Customer", ValueType::text}, {"City", ValueType::text}};
    for (const char* name : {"Net", "Ordered", "Pieces"}) orders.emplace_back(name, ValueType::number);
    const char* values[] = {"Charlotte Schwarzenberger", "Newcastle upon Tyne", "20250.57", "20250114", "7"};
    for (std::size_t i = 0; i < orders.size(); i++) orders[i].Append(values[i]);
    const std::string page =
        textOf(exportAsHtml, "Orders", std::vector{HtmlReport{wholeTable("Orders", orders), ""}});
    EXPECT_LE(placeBelow(page, 3) + placeBelow(page, 4) + placeBelow(page, 5), 26.5);
}

static double numberOnPaper(const std::string& page, const std::string& rule) {
    const std::size_t start = page.find(rule, page.find("@page"));
    return start == page.npos ? HUGE_VAL : std::stod(page.substr(start + rule.size()));
}

constexpr double longSide = 842 - 2 * 34, titleOnPaper = 22, borderOnPaper = 0.75;

TEST(HtmlColumns, LeavesNoPageForAFewRowsOnPaper) {
    constexpr int rowsOfPage = 47, someMore = 5;
    ResultColumn city("City", ValueType::text);
    for (int row = 0; row < rowsOfPage + someMore; row++) city.Append("Ravenna");
    const std::string page =
        textOf(exportAsHtml, "Cities", std::vector{HtmlReport{wholeTable("Cities", std::vector{city}), ""}});
    const double row = numberOnPaper(page, "line-height: ") * numberOnPaper(page, "font-size: ") +
                       2 * numberOnPaper(page, "padding-block: ") + borderOnPaper;
    EXPECT_LE(titleOnPaper + double(city.Count() + 1) * row, longSide);
}

static int columnsBelowOnPaper(const std::string& page) {
    int below = 0;
    for (std::size_t next = page.find("@page"); (next = page.find("order: 2", next)) != page.npos; next++)
        below++;
    return below;
}

// Where most months stand in lines below the rows.
TEST(HtmlColumns, LeavesNoPageForAFewHighRowsOnPaper) {
    constexpr double shortSide = 595 - 2 * 34, marginOfLine = 0.1;
    constexpr int months = 24, rows = 25;
    ResultColumn month("Month", ValueType::number);
    for (int row = 0; row < rows; row++) month.Append("124497.62");
    ExportTable accounts = wholeTable("Accounts", std::vector{month});
    accounts.columns.assign(months, &month);
    const std::string page = textOf(exportAsHtml, "Accounts", std::vector{HtmlReport{accounts, ""}});
    EXPECT_EQ(page.find("size: A4 landscape"), page.npos);
    const double below = columnsBelowOnPaper(page);
    const double letters = numberOnPaper(page, "font-size: "),
                 line = (numberOnPaper(page, "line-height: ") + marginOfLine) * letters,
                 perLine = std::floor(shortSide / (numberOnPaper(page, "flex-basis: ") * letters)),
                 margins = 2 * numberOnPaper(page, "line-height: 1.1; padding-block: ") + borderOnPaper,
                 row = line * (1 + std::ceil(below / perLine)) + margins;
    EXPECT_LE(titleOnPaper + line + margins + rows * row, longSide);
}

TEST(HtmlColumns, KeepsSeriesTogetherOnPaper) {
    auto countBelow = [](const std::vector<std::string>& names) {
        std::vector<ResultColumn> columns = {{"Building", ValueType::text}, {"Kind", ValueType::text}};
        for (const std::string& name : names) columns.emplace_back(name, ValueType::number);
        for (ResultColumn& column : columns) column.Append("1249.62");
        return columnsBelowOnPaper(
            textOf(exportAsHtml, "Meters", std::vector{HtmlReport{wholeTable("Meters", columns), ""}}));
    };
    const char* months[] = {"Jan",  "Feb", "Mar",  "Apr", "May", "June",
                            "July", "Aug", "Sept", "Oct", "Nov", "Dec"};
    std::vector<std::string> monthly, amounts;
    for (const char* kind : {"Read ", "Cost "})
        for (const char* month : months) monthly.push_back(std::string(kind) + month);
    EXPECT_EQ(countBelow(monthly) % std::ssize(months), 0) << countBelow(monthly);
    for (int i = 0; i < 12; i++) amounts.insert(amounts.end(), {"Warm water €", "Lift €"});
    EXPECT_EQ(countBelow(amounts) % std::ssize(amounts), 0) << countBelow(amounts);
}

TEST(HtmlColumns, LeavesNoRoomAboveUprightNamesOfTwoLinesOnPaper) {
    ResultColumn pretzels("Pretzels", ValueType::number);
    pretzels.Append("10");
    ExportTable sales = wholeTable("Sales", std::vector{pretzels});
    sales.columns.assign(25, &pretzels);
    const std::string height = "max-height: ";
    for (const char* last : {"Chocolate croissants", ""}) {
        ResultColumn other(last, ValueType::number);
        other.Append("10");
        sales.columns.back() = &other;
        const std::string page = textOf(exportAsHtml, "Sales", std::vector{HtmlReport{sales, ""}});
        const std::size_t start = page.rfind(height);
        ASSERT_GT(start, page.find("@page"));
        EXPECT_LE(std::stod(page.substr(start + height.size())), 6.5) << last;
        EXPECT_EQ(page.find("nan"), page.npos) << last;
    }
}

// Or "10" and "3" read as one number.
TEST(HtmlColumns, KeepsTextsAwayFromNumbersWhereNoLinePartsThem) {
    for (const bool hasLines : {true, false}) {
        std::vector<ResultColumn> defects = {
            {"No.", ValueType::number}, {"Storey", ValueType::text}, {"Defect", ValueType::text}};
        defects[0].Append("10");
        defects[1].Append("3");
        defects[2].Append(std::string(hasLines ? 3 : 2000, 'x'));
        const std::string page =
            textOf(exportAsHtml, "Defects", std::vector{HtmlReport{wholeTable("Defects", defects), ""}});
        EXPECT_EQ(page.find("td):nth-child(2) { padding-left: ") == page.npos, hasLines);
        EXPECT_EQ(page.find("td):nth-child(1) { padding-left: "), page.npos);
    }
}

TEST(SheetLayout, ShowsWholeTextsInReadableLetters) {
    std::string story, note;
    for (int word = 0; word < 900; word++) story += "delivered ";
    for (int word = 0; word < 20; word++) note += "delivered ";
    std::vector<ResultColumn> columns = {{"Story", ValueType::text},
                                         {"City", ValueType::text},
                                         {"Revenue of all branches without taxes", ValueType::number}};
    for (const std::string& text : {story, note, std::string("late\npaid")}) {
        columns[0].Append(text);
        columns[1].Append("Нижний Новгород");
        columns[2].Append("1234567.25");
    }
    const SheetLayout layout(wholeTable("", columns));
    EXPECT_LT(layout.WidthOf(0), 150);
    EXPECT_LT(layout.WidthOf(2), 30);
    struct {
        std::string text;
        std::size_t column;
        int letterSize;
        double lowest, highest;
    } cases[] = {{story, 0, 8, 300, 409},  // higher rows don't exist
                 {note, 0, 11, 27, 41},
                 {"late\npaid", 0, 11, 27, 28},
                 {"Нижний Новгород", 1, 11, 14.5, 14.5},
                 {columns[2].Name(), 2, 11, 27, 41}};
    for (const auto& [text, column, letterSize, lowest, highest] : cases) {
        SCOPED_TRACE(text.substr(0, 20));
        const CellText place = layout.Place(text, column);
        EXPECT_EQ(place.letterSize, letterSize);
        EXPECT_GE(place.height, lowest);
        EXPECT_LE(place.height, highest);
    }
}

// Programs break them behind their marks, which leaves room unused.
TEST(SheetLayout, ShowsTheLastLinesOfLinks) {
    ResultColumn link("Link", ValueType::text);
    link.Append(std::string(2000, 'a'));
    const SheetLayout layout(wholeTable("", {link}));
    for (const char* end : {"a-", "1-", "a\\"}) {
        const std::string part = std::string(std::size_t(0.6 * layout.WidthOf(0)), *end) + end;
        const double oneLine = layout.Place(part, 0).height;
        EXPECT_GT(layout.Place(part + part + part, 0).height, 2.5 * oneLine) << end;
    }
}

// As LibreOffice Calc prints them.
TEST(SpreadsheetLines, TakeWordsWithSlashesAndMarksAlong) {
    struct {
        std::string text, widestLine;
        double lines;
    } cases[] = {{"was late/paid on", "was late/p", 3},  // was | late/paid | on
                 {"aaaa/bbbb/cc", "aaaa/bbb", 2},        // aaaa/ | bbbb/cc
                 {"x aaaa/bbbb/cc", "aaaa/bbb", 3},      // x | aaaa/bbb | b/cc
                 {"was late ! as at", "was late", 3},    // was | late ! as | at
                 {"aaaa%bbbbbb", "aaaa%b", 3},           // aaaa | %bbbbb | b
                 {"aaa 12-34 bb", "aaa 12-3", 2},        // aaa 12- | 34 bb
                 {"x " + std::string(66, 'i') + '/' + std::string(69, 'i'), std::string(66, 'i') + "/ii", 3}};
    for (const auto& [text, widestLine, lines] : cases)
        EXPECT_EQ(linesInSpreadsheet(text, textWidth(widestLine), false), lines) << text;
}

// They end at the edge of their column, where those of neighbours would touch.
TEST(SheetLayout, KeepsLongNamesApartWithoutWidth) {
    for (const char* name : {"Goods returned by customers", "Opening balance of the period", "Goods received",
                             "Durchschnittliche Lagerumschlagshäufigkeit"}) {
        SCOPED_TRACE(name);
        ResultColumn count(name, ValueType::number);
        count.Append("5");
        const SheetLayout layout(wholeTable("", {count}));
        EXPECT_LT(layout.WidthOf(0), 32);
        EXPECT_LT(layout.Place(name, 0, true).height, 28);
        double line = 0;
        std::istringstream words(name);
        for (std::string word; words >> word;) {
            const double longer = line + textWidth(" " + word, true) / digitWidth;
            line = longer < layout.WidthOf(0) ? longer : textWidth(word, true) / digitWidth;
            EXPECT_LT(line + 1, layout.WidthOf(0));
        }
    }
}

// Programs may have both words of a name in one line, where it would touch the name before.
TEST(SheetLayout, KeepsNamesApartInWideTables) {
    constexpr double narrowerFont = 0.945, indent = 1.8, gap = indent + 0.4;
    ResultColumn weight("Weight (g)", ValueType::number), note("Note", ValueType::text);
    weight.Append("2419.5");
    note.Append("The fragment was found near the northern wall, with charcoal and two iron nails.");
    ExportTable table{"", {&weight}, {0}};
    const double name = narrowerFont * textWidth(weight.Name(), true) / digitWidth;
    while (table.columns.size() < 40) {
        const double width = SheetLayout(table).WidthOf(0);
        EXPECT_TRUE(name + indent > width || name + gap < width) << width << " of " << table.columns.size();
        table.columns.push_back(table.columns.size() % 3 ? &weight : &note);
    }
}

// Phrases take more lines before their letters are too small for paper.
TEST(SheetLayout, PrintsManyTextsInReadableLetters) {
    constexpr double digit = digitWidth * CellText::usualSize, longSide = 755, a2 = 2;
    ResultColumn measures("Technical measures", ValueType::text);
    measures.Append("Legitimate interest: protection of property and staff; Steuerberatungsgesellschaft");
    ExportTable table = wholeTable("", {measures});
    table.columns.assign(40, &measures);
    const SheetLayout layout(table);
    EXPECT_EQ(layout.Paper(), 66);
    EXPECT_GT(CellText::usualSize * a2 * longSide / (40 * layout.WidthOf(0) * digit), 4.9);
    EXPECT_GT(layout.WidthOf(0) * digit, textWidth("Technical", true) * CellText::usualSize);
}

// Whoever prints a timetable wants it on the wall in one piece. Programs give rows heights of their own, so
// that the last hair of letters is up to them.
TEST(SheetLayout, LeavesNoSheetToTheLastFewRows) {
    constexpr double digit = digitWidth * CellText::usualSize, shortSide = 510, longSide = 755;
    ResultColumn lesson("Lesson", ValueType::text);
    for (int row = 0; row < 70; row++) lesson.Append("Mathematics");
    ExportTable table = wholeTable("", {lesson});
    table.columns.assign(14, &lesson);
    while (table.rows.size() > 30) {
        const SheetLayout layout(table);
        const double zoom = longSide / (14 * layout.WidthOf(0) * digit);
        ASSERT_FALSE(layout.IsUpright());
        ASSERT_LT(zoom, 1);
        const double below = double(table.rows.size() + 1) - shortSide / zoom / SheetLayout::lowestRow;
        EXPECT_TRUE(layout.MostSheets() == 1 || below <= -2 || below > 10) << table.rows.size() << " rows";
        EXPECT_NE(workbookOf(table, ColumnNames::first)
                      .find("fitToHeight=\"" + std::to_string(layout.MostSheets()) + '"'),
                  std::string::npos);
        table.rows.pop_back();
    }
}

// Short texts take a second line before a long one takes many.
TEST(SheetLayout, KeepsRoomForALongTextBesideManyShortOnes) {
    ResultColumn notes("Notes", ValueType::text), port("Port", ValueType::text);
    std::string note;
    while (note.size() < 300) note += "papers sent ";
    for (int row = 0; row < 50; row++) {
        notes.Append(note);
        port.Append(row % 5 ? "Constanta" : "Port of Thessaloniki");
    }
    ExportTable table = wholeTable("", {port});
    table.columns = {&notes};
    table.columns.resize(38, &port);
    const double few = SheetLayout(table).Place(note, 0).height;
    table.columns.resize(42, &port);
    EXPECT_LT(SheetLayout(table).Place(note, 0).height, 1.5 * few);
}

// Such names have hardly a width at which none of their lines ends beside the name before.
TEST(SheetLayout, KeepsLettersReadableBelowNamesOfShortWords) {
    constexpr double digit = digitWidth * CellText::usualSize, a4 = 841.9, margins = 86.4, readable = 4.7;
    ResultColumn driver("Водитель", ValueType::text), distance("Пробег, км (1)", ValueType::number),
        fuel("Топливо, л (1)", ValueType::number), repair("Ремонт (1)", ValueType::text);
    for (int row = 0; row < 45; row++) {
        driver.Append(row % 3 ? "Ли А. Б." : "Воскресенская Екатерина Константиновна");
        distance.Append(std::to_string(row * 200));
        fuel.Append("823.5");
        repair.Append(row % 5 ? "" : "тормозные колодки и диски, передняя ось");
    }
    ExportTable table = wholeTable("", {driver});
    table.columns = {&driver};
    while (table.columns.size() < 40) {
        table.columns.insert(table.columns.end(), {&repair, &distance, &fuel});
        const SheetLayout layout(table);
        double width = 0;
        for (std::size_t column = 0; column < table.columns.size(); column++)
            width += layout.WidthOf(column) * digit;
        const double sheet = layout.Paper() == 9 ? 1 : layout.Paper() == 8 ? std::numbers::sqrt2 : 2;
        EXPECT_GT(CellText::usualSize * (a4 * sheet - margins) / width, readable) << table.columns.size();
    }
}

// Programs break no names of databases, which would take its room. On screens the table has its first column.
TEST(SheetLayout, KeepsRoomForAddressesBesideLongNamesOfDigits) {
    ResultColumn link("url", ValueType::text), retries("number_of_retries", ValueType::number),
        code("code", ValueType::text);
    for (int row = 0; row < 50; row++) {
        link.Append(
            "https://archive.example.org/collections/49864481/index.php?session=182a56f110cc7bece0a5");
        retries.Append(std::to_string(row % 10));
        code.Append("max-age=31536000,immutable");
    }
    ExportTable table = wholeTable("", {link});
    table.columns = {&retries, &link};
    EXPECT_EQ(workbookOf(table, ColumnNames::first).find("xSplit"), std::string::npos);
    while (table.columns.size() < 40) table.columns.insert(table.columns.end(), {&code, &retries});
    const SheetLayout layout(table);
    EXPECT_TRUE(layout.IsNameUpright(3));
    EXPECT_FALSE(layout.IsNameUpright(2));
    EXPECT_LT(layout.WidthOf(3), layout.WidthOf(1) / 2.5);
    EXPECT_LT(layout.Place(link.TextAt(0), 1).height, 6 * SheetLayout::lowestRow);
    EXPECT_NE(workbookOf(table, ColumnNames::first).find("xSplit=\"1\""), std::string::npos);
}

// Names above short answers take more lines before the words of texts break.
TEST(SheetLayout, KeepsWordsWholeBesideShortAnswers) {
    constexpr double digit = digitWidth * CellText::usualSize;
    ResultColumn bidders("Other bidders", ValueType::text), amount("Amount", ValueType::number),
        answer("Minimum wage declared", ValueType::text);
    bidders.Append("Bietergemeinschaft Neue Mitte, Sodexo and others as written in the list of bidders");
    amount.Append("12345678.25");
    answer.Append("yes");
    ExportTable table = wholeTable("", {bidders});
    table.columns.assign(8, &bidders);
    table.columns.insert(table.columns.end(), 20, &amount);
    table.columns.insert(table.columns.end(), 12, &answer);
    const SheetLayout layout(table);
    for (std::size_t column = 0; column < 8; column++)
        EXPECT_GT(layout.WidthOf(column) * digit, textWidth("Bietergemeinschaft") * CellText::usualSize);
}

// Letters are narrower on paper, where a text that nearly fits its line has a blank one below it.
TEST(SheetLayout, LeavesFewBlankLinesOnPaper) {
    constexpr double digit = digitWidth * CellText::usualSize, margins = 2 * digit, narrower = 0.98;
    ResultColumn patient("Patient", ValueType::text);
    for (const char* name :
         {"Bo von der Heydebrand", "Anna von der Heydebrand", "Martha von der Heydebrand",
          "Elisabeth von der Heydebrand", "Friedrich-Wilhelm von der Heydebrand und der Lasa"})
        patient.Append(name);
    constexpr int few = 4;  // of 200 texts
    ExportTable table = wholeTable("", {patient});
    int blankLines = 0;
    for (std::size_t columns = 1; columns <= 40; columns++) {
        table.columns.assign(columns, &patient);
        const SheetLayout layout(table);
        const double room = layout.WidthOf(0) * digit - margins;
        for (std::size_t row : table.rows) {
            const double width = textWidth(patient.TextAt(row)) * CellText::usualSize * narrower;
            blankLines +=
                width < room && layout.Place(patient.TextAt(row), 0).height > SheetLayout::lowestRow;
        }
    }
    EXPECT_LE(blankLines, few);
}

TEST(SheetLayout, GivesNoRoomForFontsThatCellsLack) {
    ResultColumn amount("Sum", ValueType::number);
    amount.Append("12345678.25");
    std::vector<ResultColumn> columns = {amount, amount};
    columns[1].format.fontSize = 20;
    columns[1].format.isBold = true;
    const SheetLayout layout(wholeTable("", columns));
    EXPECT_EQ(layout.WidthOf(1), layout.WidthOf(0));
}

// Each column more makes letters a little smaller, and the sheet of paper larger at last.
TEST(SheetLayout, KeepsColumnsBesideEachOther) {
    ResultColumn amount("Amount", ValueType::number);
    amount.Append("12345678.25");
    ExportTable table = wholeTable("", {amount});
    struct {
        std::size_t columns;
        bool isUpright;
        int paper;
    } cases[] = {{3, true, 9}, {12, false, 9}, {22, false, 8}, {40, false, 66}};
    for (const auto& [columns, isUpright, paper] : cases) {
        SCOPED_TRACE(columns);
        table.columns.assign(columns, &amount);
        const SheetLayout layout(table);
        EXPECT_EQ(layout.IsUpright(), isUpright);
        EXPECT_EQ(layout.Paper(), paper);
        EXPECT_EQ(workbookOf(table, ColumnNames::first).find("fitToWidth"), std::string::npos);
    }
}

// Saved sheets are worth smaller letters only while people can read them.
TEST(SheetLayout, KeepsLettersReadableOnSmallSheets) {
    constexpr double digit = digitWidth * CellText::usualSize, readable = 5.4;
    ResultColumn amount("Amount", ValueType::number), note("Note", ValueType::text);
    for (int row = 0; row < 45; row++) {
        amount.Append("12345678.25");
        note.Append("Water stood in the cellar after the rain; a specialist has to look at the walls.");
    }
    ExportTable table = wholeTable("", {amount});
    table.columns.clear();
    while (table.columns.size() < 30) {
        table.columns.push_back(table.columns.size() % 5 ? &amount : &note);
        const SheetLayout layout(table);
        if (layout.Paper() != 9) continue;
        double width = 0;
        for (std::size_t column = 0; column < table.columns.size(); column++) width += layout.WidthOf(column);
        EXPECT_GT(CellText::usualSize * (layout.IsUpright() ? 510 : 755) / (width * digit), readable)
            << table.columns.size();
    }
    EXPECT_NE(SheetLayout(table).Paper(), 9);
}

// With few columns beside it there is room for longer lines on paper, but none in a window.
TEST(SheetLayout, KeepsLinesOfLongTextsOnScreen) {
    ResultColumn note("Note", ValueType::text), amount("Amount", ValueType::number);
    for (int row = 0; row < 80; row++) {
        std::string text;
        for (int sentence = 0; sentence <= row % 6; sentence++)
            text += "Water came through the ceiling and ruined the parquet and two shelves. ";
        note.Append(text);
        amount.Append("12345678.25");
    }
    ExportTable table = wholeTable("", {note});
    for (table.columns = {&note}; table.columns.size() < 9; table.columns.push_back(&amount))
        EXPECT_LT(SheetLayout(table).WidthOf(0), 80) << table.columns.size();
}

// Whoever prints a list rather turns a page than takes a magnifying glass.
TEST(SheetLayout, SavesNoSheetsOfFewColumnsBySmallLetters) {
    constexpr double digit = digitWidth * CellText::usualSize, readable = 6.7;
    ResultColumn amount("Amount", ValueType::number), note("Note", ValueType::text);
    for (int row = 0; row < 90; row++) {
        amount.Append("12345678.25");
        note.Append(
            "Water stood in the cellar after the rain; a specialist has to look at the walls. Water "
            "stood in the cellar after the rain; a specialist has to look at the walls.");
    }
    for (const ResultColumn* first : {&amount, &note})
        for (const std::size_t columns : {4, 6, 8})
            for (const std::size_t rows : {62, 90}) {
                ExportTable table = wholeTable("", {amount});
                table.columns.assign(columns, &amount);
                table.columns[0] = first;
                table.rows.resize(rows);
                const SheetLayout layout(table);
                double width = 0;
                for (std::size_t column = 0; column < columns; column++) width += layout.WidthOf(column);
                EXPECT_GT(CellText::usualSize * (layout.IsUpright() ? 510 : 755) / (width * digit), readable)
                    << first->Name() << ", " << columns << " columns, " << rows << " rows";
            }
}

// A sheet that lies has no room for all these rows.
TEST(SheetLayout, TakesNoSecondSheetForOneColumnMore) {
    constexpr std::size_t rows = 62;
    ResultColumn amount("Amount", ValueType::number);
    for (std::size_t row = 0; row < rows; row++) amount.Append("12345678.25");
    ExportTable table = wholeTable("", {amount});
    for (const std::size_t columns : {8, 9, 10}) {
        table.columns.assign(columns, &amount);
        EXPECT_TRUE(SheetLayout(table).IsUpright()) << columns;
    }
}

// One of them is long, which would take the room of all letters if it stayed on one line.
TEST(SheetLayout, KeepsLettersReadableBesideManyColumns) {
    ResultColumn amount("Amount", ValueType::number), note("Note", ValueType::text);
    for (int row = 0; row < 100; row++) {
        amount.Append("12345678.25");
        note.Append(row == 50 ? std::string(60, 'a') + std::string(180, ' ') + 'a' : "");
    }
    ExportTable table = wholeTable("", {amount});
    table.columns.assign(40, &amount);
    table.columns.push_back(&note);
    EXPECT_LT(SheetLayout(table).WidthOf(40), 100);
}

// Programs make the letters smaller until the table is as narrow as the page.
TEST(SheetLayout, TakesFewMorePagesForOneColumnMore) {
    constexpr double digit = digitWidth * CellText::usualSize, shortSide = 510, longSide = 755;
    constexpr std::size_t most = 13, rows = 10, differentLengths = 7;
    const std::string text = "aaaaaa aaaaaa aaaaaa aaaaaa aaaaaa aa";
    std::vector<ResultColumn> places(most, ResultColumn("Place", ValueType::text));
    for (std::size_t cell = 0; cell < most * rows; cell++)
        places[cell % most].Append(text.substr(0, text.size() - 4 * (cell % differentLengths)));
    ExportTable table = wholeTable("", places);
    double before = 1;
    for (std::size_t count = 1; count <= most; count++) {
        SCOPED_TRACE(count);
        table.columns.resize(0);
        for (std::size_t column = 0; column < count; column++) table.columns.push_back(&places[column]);
        const SheetLayout layout(table);
        double whole = 0, height = 0;
        for (std::size_t column = 0; column < count; column++) whole += layout.WidthOf(column) * digit;
        for (std::size_t row = 0; row < rows; row++) {
            double highest = 0;
            for (std::size_t column = 0; column < count; column++)
                highest = std::max(highest, layout.Place(places[column].TextAt(row), column).height);
            height += highest / SheetLayout::lowestRow / rows;
        }
        const double pages = std::min(1.0, (layout.IsUpright() ? shortSide : longSide) / whole) * height *
                             (layout.IsUpright() ? 1 : longSide / shortSide);
        EXPECT_LE(pages, 1.65 * before);
        before = pages;
    }
}

TEST_F(ExportsTest, WritesPdfPages) {
    for (int row = 0; row < 100; row++) {
        for (ResultColumn& column : columns) column.AppendMissing();
    }
    columns[0].Append(std::string(20000, 'x'));  // needs several pages
    columns[1].Append("1");
    columns[2].Append("2023-01-09");
    std::vector<ExportTable> tables = {wholeTable("Łódź", columns), {"Empty", {}, {}}};
    std::string pages = textOf(exportAsPdf, "Title", tables);
    EXPECT_TRUE(pages.starts_with("%PDF-"));
    std::size_t count = 0;
    for (std::size_t at = 0; (at = pages.find("/MediaBox", at)) != pages.npos; at++) count++;
    EXPECT_GE(count, 6u);
    EXPECT_LE(count, 12u);
    EXPECT_NE(pages.find("[ 0 0 595.28 841.89 ]"), pages.npos);
}

// Cairo draws nothing behind a text that it refuses.
TEST_F(ExportsTest, ShowsWhatStandsBehindOddTextsInPdf) {
    auto sizeWith = [&](const std::string& first) {
        ResultColumn notes("Notes", ValueType::text);
        notes.Append(first);
        for (int row = 0; row < 200; ++row)
            notes.Append("A note with some words " + std::to_string(row * row));
        return textOf(exportAsPdf, "Title", std::vector{wholeTable("", std::vector{notes})}).size();
    };
    const std::size_t usual = sizeWith("a-b");
    for (const char* odd :
         {"a\xef\xbf\xbe.", "a\xef\xb7\x90.", "a\xf0\x9f\xbf\xbf.", "a\x01.", "a\x7f\xc2\x85."})
        EXPECT_GT(sizeWith(odd), usual * 9 / 10) << odd;
}

TEST(PageColumns, BreaksNoWordAndStaysReadable) {
    const PageRoom room{.upright = 500, .lying = 750, .smallestZoom = 0.5, .largestSheet = 2};
    const ColumnNeed number{60, 60}, note{1000, 50, std::vector(10, TextSize{{1000}})},
        code{60, 60, std::vector(10, TextSize{{60.1}})},  // as fonts differ from estimates
        remark{1000, 50, {{{1000}}, {}, {}, {}, {}, {}, {}, {}, {}, {}}},
        word{2000, 2000, std::vector(10, TextSize{{2000}})},
        link{3000, 2000, std::vector(10, TextSize{{3000}})};  // behind some words
    struct {
        std::vector<ColumnNeed> needs;
        bool isUpright;
        double smallestZoom, largestZoom, sheet;
    } cases[] = {{{number, number}, true, 1, 1, 1},
                 {{number, code}, true, 1, 1, 1},
                 {{number, note, remark}, true, 0.8, 1, 1},
                 {std::vector(12, number), false, 0.8, 1, 1},
                 {std::vector(20, number), false, 0.62, 0.63, 1},
                 {std::vector(40, number), false, 0.5, 0.63, 2},
                 {std::vector(80, number), false, 0.31, 0.32, 2},
                 {std::vector(40, note), false, 0.46, 0.5, 2},
                 {{word}, true, 0.9, 1, 1},
                 {{number, link}, true, 0.8, 1, 1}};
    for (const auto& [needs, isUpright, smallestZoom, largestZoom, sheet] : cases) {
        SCOPED_TRACE(needs.size());
        const PageColumns page = columnsOnPages(needs, room);
        EXPECT_EQ(page.isUpright, isUpright);
        EXPECT_GE(page.zoom, smallestZoom);
        EXPECT_LE(page.zoom, largestZoom + 1e-9);
        EXPECT_NEAR(page.sheet, sheet, 0.01);
        ASSERT_EQ(page.widths.size(), needs.size());
        double width = 0;
        for (std::size_t i = 0; i < needs.size(); i++) {
            width += page.widths[i];
            EXPECT_GE(page.widths[i], std::min(needs[i].least, room.lying / 3));
        }
        EXPECT_LE(width * page.zoom, (isUpright ? room.upright : room.lying) * page.sheet + 0.01);
    }
    const std::vector<double> widths = columnsOnPages({number, note, remark}, room).widths;
    EXPECT_GT(widths[1], 1.5 * widths[2]);  // one long remark isn't worth the room
    const ColumnNeed longName{
        .whole = 200, .least = 50, .texts = std::vector(10, TextSize{{20}}), .name = 200};
    for (const ColumnNeed& need : {number, note})  // no word below the other
        EXPECT_GE(columnsOnPages({need, longName}, room).widths[1], 100);
    std::vector<ColumnNeed> questions(7, longName);  // above short answers: names of places stay whole
    questions.push_back({.whole = 80, .least = 50, .texts = std::vector(10, TextSize{{80}}), .name = 50});
    EXPECT_GE(columnsOnPages(questions, room).widths.back(), 80);
}

// Letters are larger where that takes no more pages, and smaller where notes fill fewer pages with them.
TEST(PageColumns, ChoosesLettersByThePagesTheyTake) {
    const ColumnNeed number{60, 60, std::vector(10, TextSize{{55}})},
        note{1000, 50, std::vector(10, TextSize{{1000}})};
    const std::vector<ColumnNeed> numbers(13, number);
    std::vector<ColumnNeed> notes(8, number);
    notes.push_back(note);
    struct {
        std::vector<ColumnNeed> needs;
        std::size_t rows;
        double smallestZoom, largestZoom;
    } cases[] = {{numbers, 20, 0.95, 1}, {numbers, 5000, 0.8, 0.81}, {notes, 5000, 0.7, 0.78}};
    for (const auto& [needs, rows, smallestZoom, largestZoom] : cases) {
        const PageColumns page = columnsOnPages(needs, {.upright = 500, .lying = 750, .rows = rows});
        EXPECT_FALSE(page.isUpright);
        EXPECT_GE(page.zoom, smallestZoom) << rows;
        EXPECT_LE(page.zoom, largestZoom) << rows;
    }
    for (const auto& [rows, isUpright] : {std::pair<std::size_t, bool>{20, false}, {45, true}, {400, true}})
        EXPECT_EQ(
            columnsOnPages(std::vector(10, number), {.upright = 500, .lying = 750, .rows = rows}).isUpright,
            isUpright)
            << rows;
}

TEST(PageColumns, TurnsSingleNamesWhereThatLeavesLargerLetters) {
    std::vector<ColumnNeed> needs(
        14,
        {.whole = 60, .least = 60, .texts = std::vector(10, TextSize{{52}}), .name = 30, .widestText = 52});
    for (const std::size_t column : {1, 4, 8, 12})
        needs[column] = {.whole = 70,
                         .least = 70,
                         .texts = std::vector(10, TextSize{{12}}),
                         .name = 62,
                         .margins = 8,
                         .widestText = 12,
                         .withBrokenAddresses = 70};
    const PageColumns page =
        columnsOnPages(needs, {.upright = 500, .lying = 750, .rows = 60, .turnedLetters = 9});
    EXPECT_EQ(std::ranges::count(page.areNamesUpright, true), 4);
}

TEST(PageColumns, TakesNoSecondPageOfTheLargestPaperForAFewRows) {
    const std::vector<ColumnNeed> numbers(40, {60, 60, std::vector(10, TextSize{{55}})});
    constexpr double fitting = 0.6;
    auto pagesWith = [](const PageColumns& page) { return page.zoom <= fitting ? 0.95 : 1.2; };
    const PageColumns page =
        columnsOnPages(numbers, {.upright = 500, .lying = 750, .rows = 45, .pagesWith = pagesWith});
    EXPECT_EQ(page.sheet, 2);
    EXPECT_LE(page.zoom, fitting);
}

// Smaller letters are the lesser evil, however many rows there are.
TEST(PageColumns, DoublesNeitherPagesNorPaperForTheLastColumn) {
    constexpr double smallLetters = 0.63;
    auto isWithoutLast = [](const PageColumns& page) { return page.widths.back() == 0; };
    const ColumnNeed number{60, 60, std::vector(10, TextSize{{55}})};
    auto pagesOfLastText = [&](const PageColumns& page) {
        return isWithoutLast(page) ? 1.9 : page.zoom <= smallLetters ? 2.9 : 4.9;
    };
    const PageColumns text = columnsOnPages(
        std::vector(13, number),
        {.upright = 500, .lying = 750, .rows = 700, .largestSheet = 1, .pagesWith = pagesOfLastText});
    EXPECT_LE(text.zoom, smallLetters);
    auto pagesOnLargePaper = [&](const PageColumns& page) {
        if (isWithoutLast(page)) return 0.9;
        return page.zoom <= smallLetters ? 0.9 : 1.9;
    };
    std::vector<ColumnNeed> needs(22, number);
    needs.push_back({600, 600, std::vector(10, TextSize{{595}})});
    const PageColumns paper =
        columnsOnPages(needs, {.upright = 500, .lying = 750, .rows = 40, .pagesWith = pagesOnLargePaper});
    EXPECT_EQ(paper.sheet, 2);
    EXPECT_LE(paper.zoom, smallLetters);
}

TEST(PageColumns, SavesALastPageWithAFewRowsOrUsesIt) {
    const ColumnNeed note{
        .whole = 1000, .least = 50, .texts = std::vector(10, TextSize{{1000}}), .widestText = 1000};
    auto columnsWith = [&](const std::function<double(const PageColumns&)>& pagesWith) {
        return columnsOnPages(std::vector(9, note), {.upright = 500,
                                                     .lying = 750,
                                                     .rows = 45,
                                                     .mayRowsBeLower = false,
                                                     .turnedLetters = 9,
                                                     .pagesWith = pagesWith});
    };
    const PageColumns usual = columnsWith([](const PageColumns&) { return 1.9; });
    constexpr double missing = 12;
    const PageColumns saved = columnsWith([&](const PageColumns& page) {
        return 1 + (usual.widths[1] + missing - page.widths[1]) / page.widths[1];
    });
    EXPECT_GE(saved.widths[1], usual.widths[1] + missing);
    EXPECT_NEAR(std::accumulate(saved.widths.begin(), saved.widths.end(), 0.0) * saved.zoom,
                750 * saved.sheet, 0.1);
    const double fitting = 1.1 * usual.zoom;
    const PageColumns used =
        columnsWith([&](const PageColumns& page) { return page.zoom <= fitting ? 1.1 : 2.1; });
    EXPECT_GT(used.zoom, usual.zoom);
    EXPECT_LE(used.zoom, fitting);
}

// A page that lies has room for fewer rows, so it must be worth it.
TEST(PageColumns, GivesLettersRoomOnPagesThatLie) {
    const ColumnNeed number{35, 35, std::vector(10, TextSize{{25}})};
    PageColumns before{.zoom = 1};
    for (std::size_t count = 10; count < 36; count++) {
        const PageColumns page =
            columnsOnPages(std::vector(count, number), {.upright = 515, .lying = 762, .rows = 400});
        EXPECT_TRUE(page.zoom < before.zoom + 0.01 || !page.isUpright) << count;
        EXPECT_TRUE(page.zoom > before.zoom || page.isUpright == before.isUpright) << count;
        before = page;
    }
    EXPECT_FALSE(before.isUpright);
}

// Of many marks, whose digits need little room. A few would look like a slip, and few columns have room.
TEST(PageColumns, TurnsNamesOfNarrowColumnsWhereLettersWouldBeSmall) {
    const ColumnNeed mark{.whole = 90,
                          .least = 60,
                          .texts = std::vector(10, TextSize{{5}}),
                          .name = 80,
                          .margins = 8,
                          .widestText = 5,
                          .withBrokenAddresses = 60},
        amount{.whole = 60,
               .least = 60,
               .texts = std::vector(10, TextSize{{50}}),
               .name = 40,
               .margins = 8,
               .widestText = 52,
               .withBrokenAddresses = 60};
    struct {
        std::size_t marks, amounts;
        bool areTurned;
    } cases[] = {{20, 1, true}, {6, 0, false}, {4, 16, false}};
    for (const auto& [marks, amounts, areTurned] : cases) {
        std::vector<ColumnNeed> needs(marks, mark);
        needs.resize(marks + amounts, amount);
        const PageColumns page = columnsOnPages(
            needs, {.upright = 500, .lying = 750, .mayBreakAddresses = true, .turnedLetters = 9});
        EXPECT_EQ(std::size_t(std::ranges::count(page.areNamesUpright, true)), areTurned ? marks : 0)
            << marks;
        EXPECT_EQ(page.zoom > 0.75, amounts < 2) << marks;
    }
    // Letters are as small either way, but notes have fewer lines.
    std::vector<ColumnNeed> needs(5, mark);
    needs.resize(35, {.whole = 90, .least = 90, .texts = std::vector(10, TextSize{{80}}), .widestText = 82});
    needs.resize(
        37, {.whole = 3000, .least = 60, .texts = std::vector(10, TextSize{{3000}}), .widestText = 3000});
    const PageColumns page = columnsOnPages(needs, {.upright = 500, .lying = 750, .turnedLetters = 9});
    EXPECT_TRUE(page.areNamesUpright[0]);
}

// The head gets a little higher instead, unless the name is much longer than others.
TEST(UprightNames, BreakForMoreThanAFewLetters) {
    constexpr double letters = 10;
    for (const auto& [name, isBroken] : {std::pair(80, false), {102, false}, {200, true}}) {
        std::vector<ColumnNeed> needs(8, {.name = 80, .widestText = 10});
        needs.push_back({.name = double(name), .widestText = 10});
        const double line = lineOfUprightNames(needs, std::vector(needs.size(), true), letters);
        EXPECT_EQ(withUprightName(needs.back(), letters, line).whole >
                      withUprightName(needs.front(), letters, line).whole,
                  isBroken)
            << name;
    }
}

// Neither a long name nor a short one lies flat among those that stand.
TEST(PageColumns, TurnsAllNamesOfASeries) {
    constexpr const char* stops[] = {
        "Airport",   "Zoo",  "University Hospital (south entrance of the old building)",
        "Town Hall", "Lake", "Central Station"};
    std::vector<ColumnNeed> needs;
    for (int column = 0; column < 36; column++) {
        ResultColumn stop(stops[column % std::size(stops)], ValueType::text);
        stop.Append("07:45");
        needs.push_back(estimatedNeed(wholeTable("", std::vector{stop}), 0, 9, ObjectFormat()));
        needs.back().AddMargins(8);
    }
    const PageColumns page = columnsOnPages(needs, {.upright = 515, .lying = 760, .turnedLetters = 9});
    EXPECT_EQ(std::ranges::count(page.areNamesUpright, true), std::ssize(needs));
    EXPECT_EQ(page.sheet, 1);
    for (const double width : page.widths) EXPECT_LT(width, 45);
}

// Upright names alone would keep the smaller one, with all lines of the notes.
TEST(PageColumns, TakesLargerPaperBeforeNotesHaveNoRoom) {
    const ColumnNeed mark{.whole = 90,
                          .least = 60,
                          .texts = std::vector(10, TextSize{{5}}),
                          .name = 80,
                          .margins = 8,
                          .widestText = 5},
        amount{.whole = 60, .least = 60, .texts = std::vector(10, TextSize{{50}}), .widestText = 52},
        note{.whole = 1000, .least = 60, .texts = std::vector(10, TextSize{{900}}), .widestText = 1000};
    for (std::size_t amounts = 1; amounts < 30; amounts++) {
        std::vector<ColumnNeed> needs(10, mark);
        needs.resize(10 + amounts, amount);
        needs.push_back(note);
        const PageColumns page = columnsOnPages(needs, {.upright = 500, .lying = 750, .turnedLetters = 9});
        EXPECT_GE(page.widths.back(), 225) << amounts;
    }
}

// Sequences of genes have none at all, and addresses may stand in notes.
TEST(PageColumns, WidensColumnsOfWordsThatMustBreak) {
    const std::vector texts(10, TextSize{{1000}});
    const ColumnNeed note{.whole = 1000, .least = 50, .texts = texts},
        sequence{.whole = 1000, .least = 1000, .texts = texts};
    const PageColumns page = columnsOnPages({note, sequence, note}, {.upright = 500, .lying = 750});
    EXPECT_GE(page.widths[1], 0.8 * page.widths[0]);
    EXPECT_GE(page.zoom, 0.75);
}

// Each keeps a few lines, where one more column left some of them nine.
TEST(PageColumns, BreaksLongWordsBeforeNobodyCanReadThem) {
    const ColumnNeed mail{.whole = 300, .least = 300, .texts = std::vector(10, TextSize{{300}})};
    for (std::size_t count = 9; count < 20; count++) {
        const PageColumns page = columnsOnPages(std::vector(count, mail), {.upright = 500, .lying = 750});
        EXPECT_GE(page.zoom, 0.55) << count;
        EXPECT_GE(std::ranges::min(page.widths), 120) << count;
    }
    const ColumnNeed reason{.whole = 900, .least = 130, .texts = std::vector(10, TextSize{{400}})};
    EXPECT_GE(columnsOnPages(std::vector(30, reason), {.upright = 500, .lying = 750}).zoom, 0.55);
}

// Moments and lists of medicines, whose lines break only if others need the room more.
TEST(PageColumns, WidensTheColumnsThatMakeRowsHigh) {
    const ColumnNeed moment{.whole = 110, .least = 60, .texts = std::vector(10, TextSize{{108}})},
        list{.whole = 160, .least = 50, .texts = std::vector(10, TextSize{{158, 158, 158}})},
        answer{.whole = 200, .least = 80, .texts = std::vector(10, TextSize{{20}}), .name = 200},
        note{.whole = 1000, .least = 50, .texts = std::vector(10, TextSize{{400}})};
    const std::vector<double> widths =
        columnsOnPages({moment, moment, list, answer, answer, note, note}, {.upright = 500, .lying = 750})
            .widths;
    EXPECT_GE(widths[0], moment.whole);
    EXPECT_GE(widths[2], list.whole);
    EXPECT_GT(widths[5], widths[3]);
}

// Their room goes to texts, and nothing of a page that lies stays blank.
TEST(PageColumns, WrapsLongNamesAboveShortValues) {
    const ColumnNeed amount{.whole = 200, .least = 60, .texts = std::vector(10, TextSize{{30}}), .name = 200},
        note{.whole = 900, .least = 50, .texts = std::vector(10, TextSize{{900}})};
    std::vector<ColumnNeed> needs(8, amount);
    for (const ColumnNeed& last : {amount, note}) {
        needs.push_back(last);
        const PageColumns page = columnsOnPages(needs, {.upright = 500, .lying = 750});
        EXPECT_FALSE(page.isUpright);
        EXPECT_LT(page.widths[0], 120);
        EXPECT_NEAR(std::accumulate(page.widths.begin(), page.widths.end(), 0.0) * page.zoom, 750, 0.01);
    }
}

TEST(PageColumns, LetsTextsHaveTheRoomOfLongAddresses) {
    const ColumnNeed note{.whole = 900, .least = 50, .texts = std::vector(10, TextSize{{900}})},
        mail{.whole = 250,
             .least = 250,
             .texts = std::vector(10, TextSize{{150}}),
             .withBrokenAddresses = 130};
    for (const bool mayBreak : {false, true}) {
        const PageColumns page =
            columnsOnPages({note, mail, note}, {.upright = 500, .lying = 750, .mayBreakAddresses = mayBreak});
        EXPECT_EQ(page.widths[1] < mail.least, mayBreak);
        EXPECT_EQ(page.areWordsWhole[1], !mayBreak);
    }
}

TEST(PageColumns, KeepsShortTextsOnTwoLines) {
    const ColumnNeed note{.whole = 3000, .least = 50, .texts = std::vector(10, TextSize{{3000}})};
    for (double width : {110, 130}) {
        const ColumnNeed account{.whole = width, .least = 20, .texts = std::vector(10, TextSize{{width}})};
        const std::vector<double> widths =
            columnsOnPages({account, note, note}, {.upright = 500, .lying = 750}).widths;
        EXPECT_GE(widths[0], 0.55 * width);
    }
}

// Which text is the widest depends on the font: one that is often there leaves room for others.
TEST_F(ExportsTest, MeasuresEachOfTheWidestTextsOnce) {
    const std::vector<std::string> cities = {"Featherstone", "WWWWWWWWWWWW"};
    std::vector<ResultColumn> column = {{"City", ValueType::text}};
    for (int row = 0; row < 100; row++) column[0].Append(cities[row != 50]);
    std::vector<std::string> words = widestTextsOf(wholeTable("Cities", column), 0).words;
    std::ranges::sort(words);
    EXPECT_EQ(words, cities);
}

TEST_F(ExportsTest, KeepsTelephoneNumbersAndAccountsOnOneLine) {
    const std::pair<const char*, bool> cases[] = {{"+49 (0)30 7367-2339", true},
                                                  {"DE91 1425 0708 1557 0233 04", true},
                                                  {"Long Lane 5", false},
                                                  {"10 20 30 40 50 60 70 80 90 100 110 120 130 140", false}};
    for (const auto& [text, isOnOneLine] : cases) {
        std::vector<ResultColumn> column = {{"", ValueType::text}};
        column[0].Append(text);
        const ColumnNeed need = estimatedNeed(wholeTable("", column), 0, 10, ObjectFormat());
        EXPECT_EQ(need.least == need.whole, isOnOneLine) << text;
    }
}

TEST(ColumnNeed, BreaksNamesBetweenTheirWords) {
    const std::pair<const char*, const char*> cases[] = {
        {"Amount 2", "Amount 2"},
        {"Date of the order 12", "order 12"},
        {"Amount 2026", "Amount"},
        {"Mo 10", "Mo"},
        {"customer_identification_number", "identification_"}};  // as databases call them
    for (const auto& [name, unbroken] : cases) {
        const std::vector<ResultColumn> column = {{name, ValueType::number}},
                                        whole = {{unbroken, ValueType::number}};
        EXPECT_EQ(estimatedNeed(wholeTable("", column), 0, 10, ObjectFormat()).least,
                  estimatedNeed(wholeTable("", whole), 0, 10, ObjectFormat()).whole)
            << name;
    }
}

TEST(ColumnNeed, BreaksDoubleNamesButNoCodes) {
    for (const auto& [text, unbroken] : {std::pair("Ann Fitzgerald-Worthington", "Worthington"),
                                         {"from PC-WIEN-2", "PC-WIEN-2"},
                                         {"see e-mail", "e-mail"}}) {
        ResultColumn column("N", ValueType::text), word = column;
        column.Append(text);
        word.Append(unbroken);
        EXPECT_EQ(estimatedNeed(wholeTable("", {column}), 0, 10, ObjectFormat()).ofParts,
                  estimatedNeed(wholeTable("", {word}), 0, 10, ObjectFormat()).whole)
            << text;
    }
}

TEST(ColumnNeed, BreaksLongAddressesButNoShortOnes) {
    for (const auto& [text, unbroken] : {std::pair("or k.papadopoulos@mail.example.org", "k.papadopoulos@"),
                                         {"https://example.org/help/articles", "example.org/"},
                                         {"ann@example.org", "ann@example.org"},
                                         {"A/2026/000117", "A/2026/000117"}}) {
        ResultColumn column("N", ValueType::text), word = column;
        column.Append(text);
        word.Append(unbroken);
        EXPECT_EQ(estimatedNeed(wholeTable("", {column}), 0, 10, ObjectFormat()).withBrokenAddresses,
                  estimatedNeed(wholeTable("", {word}), 0, 10, ObjectFormat()).whole)
            << text;
    }
}

// Texts of 20 to 44 words.
ResultColumn notes(int rows) {
    constexpr const char* words[] = {"the ", "order ", "was ", "delivered ", "late ", "to ", "customers "};
    ResultColumn column("Note", ValueType::text);
    for (int row = 0; row < rows; row++) {
        std::string text;
        for (int word = 0; word < 20 + row % 25; word++) text += words[word * row % std::size(words)];
        column.Append(text);
    }
    return column;
}

std::size_t countPdfPages(const ExportTable& table) {
    const std::string file = textOf(exportAsPdf, "Title", std::vector{table});
    std::size_t pages = 0;
    for (std::size_t at = 0; (at = file.find("/MediaBox", at)) != file.npos; at++) pages++;
    return pages;
}

std::vector<ResultColumn> numbers(int rows) {
    ResultColumn column("Number", ValueType::number);
    for (int row = 0; row < rows; row++) column.Append("1");
    return {column};
}

// Rows get a little lower instead.
TEST(PdfPages, NeverEndWithAFewRows) {
    for (int rows : {44, 46, 52}) EXPECT_EQ(countPdfPages(wholeTable("", numbers(rows))), 1u) << rows;
}

TEST(PdfPages, KeepFewRowsTogetherBesideManyColumns) {
    ResultColumn time("Time", ValueType::text), value("Temperature at the harbour", ValueType::number);
    for (int row = 0; row < 45; row++) {
        time.Append("2026-01-01 12:00");
        value.Append("-12.5");
    }
    ExportTable weather = wholeTable("Weather", std::vector{time});
    weather.columns = {&time};
    for (; weather.columns.size() < 40; weather.columns.insert(weather.columns.end(), 3, &value))
        EXPECT_EQ(countPdfPages(weather), 1u) << weather.columns.size() << " columns";
}

TEST(RtfPages, NeverEndWithAFewRows) {
    struct {
        int rows;
        bool areLower;
    } cases[] = {{50, false}, {58, true}, {90, false}};
    for (const auto& [rows, areLower] : cases) {
        const std::string rtf = textOf(exportAsRtf, std::vector{wholeTable("", numbers(rows))});
        const bool isUsual =
            rtf.find("\\trpaddt20\\") != rtf.npos && rtf.find("\\f0\\fs18 \\trowd") != rtf.npos;
        EXPECT_EQ(!isUsual, areLower) << rows;
    }
}

TEST(RtfPages, HaveSmallerLettersWhereTheySaveOne) {
    constexpr double margin = 42.5, title = 22.4, lineHeight = 1.15, border = 0.5, perPoint = 20;
    ResultColumn total("Total", ValueType::number);
    for (int row = 0; row < 60; row++) total.Append("12345.25");
    ExportTable totals = wholeTable("", std::vector{total});
    for (totals.columns.assign(17, &total); totals.columns.size() < 24; totals.columns.push_back(&total)) {
        const std::string rtf = textOf(exportAsRtf, std::vector{totals});
        auto number = [&](const std::string& word) {
            return std::stod(rtf.substr(rtf.find(word) + word.size()));
        };
        const double row =
            lineHeight * number("\\ltrch\\f0\\fs") / 2 + 2 * number("\\trpaddt") / perPoint + border;
        EXPECT_LE(title + double(total.Count() + 1) * row, number("\\pghsxn") / perPoint - 2 * margin)
            << totals.columns.size() << " columns";
    }
}

TEST_F(ExportsTest, TakesFewMorePagesForOneColumnMore) {
    const ResultColumn note = notes(40);
    ResultColumn amount("Amount", ValueType::number);
    for (int row = 0; row < 40; row++) amount.Append("12345678.25");
    struct {
        const ResultColumn& added;
        std::size_t columns, mostPages;
    } cases[] = {{amount, 40, 8}, {note, 14, 25}};
    for (const auto& [added, columns, mostPages] : cases) {
        ExportTable sales = wholeTable("Sales", std::vector{note});
        sales.columns = {&note};
        for (std::size_t before = 10; sales.columns.size() < columns; sales.columns.push_back(&added)) {
            SCOPED_TRACE(added.Name() + ' ' + std::to_string(sales.columns.size()));
            const std::size_t pages = countPdfPages(sales);
            EXPECT_LE(pages, std::min(before + before / 2 + 1, mostPages));
            before = pages;
        }
    }
}

// These stay on one line.
TEST_F(ExportsTest, TakesFewMorePagesForLongKeysBesideOtherColumns) {
    constexpr int rows = 300;
    ResultColumn key("Key", ValueType::text), amount("Amount", ValueType::number);
    for (int row = 0; row < rows; row++) {
        key.Append("982beb2a-f744-0310-3269-" + std::to_string(100000000000 + row));
        amount.Append("12345678.25");
    }
    ExportTable sales = wholeTable("Sales", std::vector{key});
    sales.columns = {&key};
    std::vector<std::size_t> pages;
    for (; sales.columns.size() < 28; sales.columns.push_back(&amount)) {
        pages.push_back(countPdfPages(sales));
        const std::size_t before = pages[pages.size() - std::min<std::size_t>(pages.size(), 3)];
        EXPECT_LE(double(pages.back()), 1.6 * double(before)) << pages.size() << " columns";
    }
}

// However many columns stand before them, notes take few more pages there than in a report of their own.
TEST_F(ExportsTest, TakesFewMorePagesForNotesBesideOtherColumns) {
    constexpr int rows = 150;
    const ResultColumn note = notes(rows);
    ResultColumn city("City", ValueType::text);
    for (int row = 0; row < rows; row++) city.Append("Northampton");
    ExportTable sales = wholeTable("Sales", std::vector{note});
    sales.columns = {&note};
    const std::size_t ofNotes = countPdfPages(sales);
    for (std::size_t cities = 4; cities < 14; cities++) {
        sales.columns.assign(cities, &city);
        const std::size_t before = countPdfPages(sales);
        sales.columns.push_back(&note);
        EXPECT_LE(double(countPdfPages(sales)), 1.3 * double(before + ofNotes)) << cities << " other columns";
    }
}

TEST_F(ExportsTest, BeginsHighRowsOnThePageBefore) {
    ResultColumn text("Text", ValueType::text);
    text.Append("short");
    text.Append("a" + std::string(80, '\n') + "b");  // more than a page, less than two
    const ExportTable table = wholeTable("Texts", std::vector{text});
    const ExportTable shown{table.title, {&text}, table.rows};
    EXPECT_EQ(countPdfPages(shown), 2u);
    const std::string rtf = textOf(exportAsRtf, std::vector{shown});
    const std::size_t high = rtf.rfind("\\trowd"), low = rtf.rfind("\\trowd", high - 1);
    EXPECT_EQ(rtf.find("\\trkeep", high), rtf.npos);
    EXPECT_LT(rtf.find("\\trkeep", low), high);
}

TEST_F(ExportsTest, ShowsNamesOfColumnsOnAllRtfPages) {
    const ExportTable table = wholeTable("Texts", columns);
    const std::string rtf = textOf(exportAsRtf, std::vector{table, table}), name = table.columns[0]->Name();
    std::size_t place = 0;
    for (const char* part :
         {"{\\header ", name.c_str(), "Texts", name.c_str(), "\\sect\\sectd", "{\\header "}) {
        place = rtf.find(part, place);
        ASSERT_NE(place, rtf.npos) << part;
    }
}

TEST_F(ExportsTest, ShowsTicksInTheMiddleOfTheirColumn) {
    ResultColumn fish("Fish", ValueType::text), dish("Dish", ValueType::text),
        nothing("Nuts", ValueType::text);
    for (const char* text : {"x", "", "\u2713"}) {
        fish.Append(text);
        dish.Append("Soup");
        nothing.AppendMissing();
    }
    const ExportTable table{"Dishes", {&fish, &dish, &nothing}, {0, 1, 2}};
    EXPECT_TRUE(table.HasTicks(0));
    EXPECT_FALSE(table.HasTicks(1));
    EXPECT_FALSE(table.HasTicks(2));
    EXPECT_NE(textOf(exportAsRtf, std::vector{table}).find("\\qc x"), std::string::npos);
}

TEST_F(ExportsTest, TurnsNamesAboveManyMarks) {
    ResultColumn mark("Participation", ValueType::number);
    mark.Append("3");
    for (const auto& [count, isTurned] : {std::pair(5, false), {24, true}}) {
        const std::vector marks(std::size_t(count), mark);
        const ExportTable table = wholeTable("Marks", marks);
        EXPECT_EQ(textOf(exportAsRtf, std::vector{table}).find("\\cltxbtlr") != std::string::npos, isTurned);
        EXPECT_NE(textOf(exportAsPdf, "Marks", std::vector{table}).find("[ 0 0 595.28 841.89 ]"),
                  std::string::npos)
            << count;
        EXPECT_NE(textOf(exportAsHtml, "Marks", std::vector{HtmlReport{table, ""}}).find("size: A4;"),
                  std::string::npos)
            << count;
    }
}

// Whoever searches for them finds them elsewhere.
TEST_F(ExportsTest, BreaksLongWordsInRtfOnlyWithoutRoomForThem) {
    struct {
        std::string name, text, whole, allowedBreak;
        std::size_t columns;
        bool breaks;
    } cases[] = {
        {"customer_number", "1", "customer_number", "_\\u8203?", 1, false},
        {"customer_identification_number", "1", "customer_identification_number", "_\\u8203?", 20, true},
        {"Mail", "ann.miller@garden-and-forest.example", "miller@garden", "@\\u8203?", 4, false},
        {"Mail", "ann.miller@garden-and-forest.example", "miller@garden", "@\\u8203?", 40, true}};
    for (const auto& [name, text, whole, allowedBreak, count, breaks] : cases) {
        std::vector<ResultColumn> columns(count, ResultColumn(name, ValueType::text));
        for (ResultColumn& column : columns) column.Append(text);
        const std::string rtf = textOf(exportAsRtf, std::vector{wholeTable("Customers", columns)});
        EXPECT_EQ(rtf.find(whole) == rtf.npos, breaks) << whole;
        EXPECT_EQ(rtf.find(allowedBreak) != rtf.npos, breaks) << whole;
    }
}

TEST(WordBreaks, StandBehindTheMarksOfAddresses) {
    struct {
        const char *text, *withBreaks;
    } cases[] = {{"see me@example.org now", "see me@example.org now"},
                 {"konstantinos@example.org", "konstantinos@|example.org"},
                 {"https://example.org/help/a?b=c", "https://|example.org/|help/|a?b=c"},
                 {"a@mail.university-of-greece.gr", "a@|mail.|university-|of-|greece.|gr"},
                 {"Donaudampfschifffahrtsgesellschaft 1", "Donaudampfschifffahrtsgesellschaft 1"}};
    constexpr double room = 9;
    for (const auto& [text, withBreaks] : cases) {
        std::string shown = textWithBreaks(text, room, false);
        for (std::size_t place; (place = shown.find(zeroWidthBlank)) != shown.npos;)
            shown.replace(place, zeroWidthBlank.size(), "|");
        EXPECT_EQ(shown, withBreaks);
    }
}

// Whoever holds one page of many knows where it belongs.
TEST_F(ExportsTest, NumbersRtfPages) {
    const std::string rtf = textOf(exportAsRtf, std::vector{wholeTable("Texts", columns)});
    const std::size_t first = rtf.find("{\\footerf "), others = rtf.find("{\\footer ");
    ASSERT_LT(first, others);
    ASSERT_NE(others, rtf.npos);
    EXPECT_LT(rtf.find("\\chpgn", first), others);
    EXPECT_LT(rtf.find("Texts", others), rtf.find("\\chpgn", others));
}

// Word processors need many minutes for one of thousands of rows.
TEST_F(ExportsTest, DividesLongRtfTables) {
    ResultColumn number("Number", ValueType::number);
    for (int row = 0; row < 2000; row++) number.Append("1");
    const std::string rtf = textOf(exportAsRtf, std::vector{wholeTable("Numbers", std::vector{number})});
    std::size_t rows = 0, longest = 0;
    for (std::size_t at = 0; (at = rtf.find("\\row", at)) != rtf.npos; at++) {
        rows = rtf.compare(at, 14, "\\row\r\n{\\pard\\s") == 0 ? 0 : rows + 1;
        longest = std::max(longest, rows);
    }
    EXPECT_LE(longest, 1000u);
}

// What is drawn on each of them.
std::vector<std::string> pdfPages(const std::string& file) {
    const std::string start = "stream\n";
    std::vector<std::string> pages;
    for (std::size_t at = file.find(start); at != file.npos; at = file.find(start, at)) {
        at += start.size();
        std::string page(1000000, '\0');
        uLong size = uLong(page.size()), packedSize = uLong(file.size() - at);
        const int status =
            uncompress2(reinterpret_cast<Bytef*>(page.data()), &size,
                        reinterpret_cast<const Bytef*>(file.data() + at), &packedSize);  // else a font's end
        page.resize(status == Z_OK ? size : 0);
        if (page.find(" Tm") != page.npos) pages.push_back(page);
    }
    return pages;
}

std::vector<std::string> letterSizes(const std::string& page) {
    std::vector<std::string> sizes;
    for (std::size_t end = 0; (end = page.find(" Tm", end)) != page.npos; end++) {
        const std::size_t line = page.rfind('\n', end) + 1;
        sizes.push_back(page.substr(line, page.find(' ', line) - line));
    }
    return sizes;
}

TEST_F(ExportsTest, GivesLettersTheirSizeBehindLargerOnes) {
    ResultColumn number("Number", ValueType::number);
    number.Append("1234567.25");
    const ExportTable narrow{"Few", {&number}, {0}}, wide{"Many", {20, &number}, {0}};
    const std::vector<std::string> alone = pdfPages(textOf(exportAsPdf, "", std::vector{wide})),
                                   behind = pdfPages(textOf(exportAsPdf, "", std::vector{narrow, wide}));
    ASSERT_EQ(alone.size(), 1u);
    ASSERT_EQ(behind.size(), 2u);
    EXPECT_GT(letterSizes(alone[0]).size(), 20u);
    EXPECT_EQ(letterSizes(behind[1]), letterSizes(alone[0]));
}

TEST_F(ExportsTest, DrawsBordersOfPdfCellsOnce) {
    ResultColumn letters("Letter", ValueType::text), numbers("Number", ValueType::number);
    for (const char* value : {"1", "2", "3"}) {
        letters.Append(value);
        numbers.Append(value);
    }
    std::string file =
        textOf(exportAsPdf, "Title", std::vector{ExportTable{"", {&letters, &numbers}, {0, 1, 2}}});
    const std::string page = pdfPages(file).at(0);
    std::size_t lines = 0;
    for (std::size_t at = 0; (at = page.find(" l", at)) != page.npos; at++) lines++;
    EXPECT_EQ(lines, 3u + 5u) << page.c_str();  // upright ones, and those below and above four rows
}

TEST_F(ExportsTest, WritesWorksheets) {
    using namespace std::string_literals;
    std::string sheet = textOf(exportAsWorksheet, table, ColumnNames::first);
    EXPECT_TRUE(sheet.starts_with("\0\0\2\0\6\4\x08\0\3\0\0\0"s));  // the width of the first column
    EXPECT_NE(sheet.find("\x0f\0\x0f\0\x7f\0\0\0\0'Customer\0"s), sheet.npos);
    EXPECT_NE(sheet.find("'Jardins d'\x90t\x82\0"s), sheet.npos);
    EXPECT_TRUE(sheet.ends_with("\x0e\0\x0d\0\x72\2\0\2\0\0\0\0\0\xe0\xf0\xe5\x40\1\0\0\0"s));
    columns[0].Append(std::string(300, 'x'));
    EXPECT_THROW(
        textOf(exportAsWorksheet, wholeTable("", {columns.begin(), columns.begin() + 1}), ColumnNames::none),
        std::length_error);
}

TEST_F(ExportsTest, WritesTablesOfDbase) {
    columns[0] = {"Customer name", ValueType::text};
    columns[2] = {"Customer nature", ValueType::date};
    for (const char* text : {"Été", ""}) columns[0].Append(text);
    for (const char* text : {"2023-01-09", ""}) columns[2].Append(text);
    std::string dbase = textOf(exportAsDbase, wholeTable("", columns));
    EXPECT_EQ(dbase.substr(32 + 3 * 32),
              "\r \xc9t\xe9"
              "1234.520230109                  \x1a");
    EXPECT_EQ(dbase.substr(32, 12), std::string("CUSTOMER_N\0C", 12));
    EXPECT_EQ(dbase.substr(32 + 2 * 32, 12), std::string("CUSTOMER_2\0D", 12));

    // Their readers know no exponents, and hold 15 digits.
    struct {
        std::vector<const char*> numbers;
        char type;
        const char* written;
    } columnsOfNumbers[] = {
        {{"1e-10", "7"}, 'N', " 0.0000000001            7"},
        {{"-0.33333333333333333333", "1234.5", "5.55111512312578e-17"},
         'N',
         " -0.33333333333         1234.5              0"},
        {{"1.23456789e-12", "0"}, 'C', " 1.23456789e-12 0"},
        {{"123456789012345678901.5", "7"}, 'C', " 123456789012345678901.5 7"},
        {{"-9223372036854775808", "7"}, 'N', " -9223372036854775808                    7"},
    };
    for (const auto& [numbers, type, written] : columnsOfNumbers) {
        std::vector<ResultColumn> column{{"n", ValueType::number}};
        for (const char* text : numbers) column[0].Append(text);
        dbase = textOf(exportAsDbase, wholeTable("", column));
        EXPECT_EQ(dbase[32 + 11], type) << written;
        EXPECT_NE(dbase.find(written), dbase.npos) << dbase;
    }
}

TEST_F(ExportsTest, TellsWhenOldFormatsLackLetters) {
    columns[0].Append("12 €?");
    columns[0].Append({"a\0b", 3});  // worksheets end it at the zero
    std::ostringstream file;
    struct {
        std::size_t row;
        bool isWholeInDbase, isWholeInWorksheet;
    } cases[] = {{0, true, true}, {1, false, false}, {2, true, false}, {3, true, false}};
    for (auto [row, isWholeInDbase, isWholeInWorksheet] : cases) {
        ExportTable texts{"", {&columns[0]}, {row}};
        EXPECT_EQ(exportAsDbase(file, texts), isWholeInDbase) << row;
        EXPECT_EQ(exportAsWorksheet(file, texts, ColumnNames::none), isWholeInWorksheet) << row;
    }
}

}  // namespace
}  // namespace reporting
