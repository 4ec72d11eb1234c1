/*
 * Runs table exports and compares the bytes they write with what readers of each format need. Most
 * tests take the columns of the fixture or build their own, pass them through textOf or
 * workbookOf, and search the result for telling parts. Workbooks are unpacked before the search,
 * and the pages of a PDF are inflated where their drawing operators matter. The layout of pages,
 * the widths of contents and the translation of number formats are also tested directly, without
 * an export.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <sstream>
#include <stdexcept>
#include <system_error>

#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/dbase_export.h"
#include "reporting/documents/exports/html_export.h"
#include "reporting/documents/exports/pdf_export.h"
#include "reporting/documents/exports/rtf_export.h"
#include "reporting/documents/exports/text_export.h"
#include "reporting/documents/exports/workbook_export.h"
#include "reporting/documents/exports/workbook_format.h"
#include "reporting/documents/exports/worksheet_export.h"
#include "tests/temporary_folder.h"

namespace reporting {
namespace {

// What an export writes.
template <class Export, class... Arguments>
std::string textOf(Export exportTo, const Arguments&... arguments) {
    std::ostringstream output;
    // The stream comes first in each call. A result is dropped here, so the test that needs the
    // bool of exportAsDbase or exportAsWorksheet calls them itself.
    exportTo(output, arguments...);
    return output.str();
}

// The files of a zip archive, one behind the other.
std::string unpacked(const std::string& archive) {
    // Numbers in zip headers are little-endian, so this reads from the last byte back: 34 12 gives
    // first 0x12, then 0x1234. The cast keeps bytes from 0x80 on from turning negative, and at()
    // throws when a header is cut short.
    auto numberAt = [&](std::size_t place, int bytes) {
        std::size_t number = 0;
        while (bytes-- > 0) number = number << 8 | static_cast<std::uint8_t>(archive.at(place + bytes));
        return number;
    };
    std::string files;
    // Goes from one local header to the next and ends at the first other signature, normally that
    // of the central directory. Checksum and sizes are taken from the local header, so the writer
    // must have filled them in there.
    for (std::size_t place = 0; archive.substr(place, 4) == "PK\3\4";) {
        std::size_t checksum = numberAt(place + 14, 4), packedSize = numberAt(place + 18, 4);
        std::string file(numberAt(place + 22, 4), '\0');
        // Skips the 30 fixed bytes of the header and the name behind them. The length of an extra
        // field is not added, so the entries must have none.
        place += 30 + numberAt(place + 26, 2);
        z_stream stream{};
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(archive.data() + place));
        stream.avail_in = static_cast<uInt>(packedSize);
        stream.next_out = reinterpret_cast<Bytef*>(file.data());
        stream.avail_out = static_cast<uInt>(file.size());
        // Negative window bits mean raw deflate data: zip entries have no zlib header or trailer,
        // and inflate would otherwise refuse them.
        EXPECT_EQ(inflateInit2(&stream, -MAX_WBITS), Z_OK);
        // The output buffer already has the full size, so a single call has to reach the end of
        // the stream. The checks below then compare length and CRC with the header.
        EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
        EXPECT_EQ(stream.total_out, file.size());
        EXPECT_EQ(crc32(0, reinterpret_cast<const Bytef*>(file.data()), uInt(file.size())), checksum);
        inflateEnd(&stream);
        files += file;
        place += packedSize;
    }
    return files;
}

// Workbooks go to a path instead of a stream, so textOf does not serve for them. The folder has to
// exist before the export, as the relative name must lead to the file that Read fetches, and it
// must last until the file is read.
template <class... Arguments>
std::string workbookOf(const Arguments&... arguments) {
    const TemporaryFolder folder;
    exportAsWorkbook("book.xlsx", arguments...);
    return unpacked(folder.Read("book.xlsx"));
}

class ExportsTest : public testing::Test {
protected:
    ExportsTest() {
        // The first row fits into a single-byte Western encoding. The second has separators,
        // quotes, braces, markup, a line break and characters outside that encoding, along with an
        // empty price and a day without a time.
        for (const char* text : {"Jardins d'Été", "a,b \"c\"\t{d}\n<€&Ω😀"}) columns[0].Append(text);
        for (const char* text : {"1234.5", ""}) columns[1].Append(text);
        for (const char* text : {"2023-01-09 10:00:00", "2023-01-09"}) columns[2].Append(text);
        table = wholeTable("Sales & more", columns);
    }

    std::vector<ResultColumn> columns = {
        {"Customer", ValueType::text}, {"Price", ValueType::number}, {"Day", ValueType::date}};
    // Points to the elements of columns instead of copying them. Changes to a column therefore
    // show up here, but the table must not be used once the vector has grown and may have moved
    // them. Its rows are indices, so values appended later are not part of it until a test sets
    // rows.
    ExportTable table;
};

TEST_F(ExportsTest, WritesLinesForMacros) {
    // Without the second row each character fits into one byte, so É is written as \xc9 and no
    // byte order mark appears.
    table.rows = {0};
    EXPECT_EQ(textOf(exportAsText, std::vector{table}, ColumnNames::first),
              "Customer\tPrice\tDay\r\nJardins d'\xc9t\xe9\t1234.5\t2023-01-09 10:00:00\r\n");
    EXPECT_EQ(textOf(exportAsCsv, table, ColumnNames::none),
              "Jardins d'\xc9t\xe9,1234.5,2023-01-09 10:00:00\r\n");
    // An empty value that is alone in its row is written as a pair of quotes, so that the row does
    // not look like a blank line. Between other values it stays bare, as the next CSV test shows.
    EXPECT_EQ(textOf(exportAsCsv, ExportTable{"", {&columns[1]}, {0, 1}}, ColumnNames::none),
              "1234.5\r\n\"\"\r\n");
}

TEST_F(ExportsTest, KeepsFractionsOfSeconds) {
    ResultColumn moments("Seen", ValueType::date);
    for (const char* text : {"2024-12-24 12:00:00.25", "2024-12-24 12:00:00.000001", "12:00:00"})
        moments.Append(text);
    // Fractions get three digits where these suffice and six otherwise: .25 becomes .250, while
    // .000001 stays as it is. Values without a fraction get none, and a time alone gets no day.
    EXPECT_EQ(textOf(exportAsCsv, wholeTable("", {moments}), ColumnNames::none),
              "2024-12-24 12:00:00.250\r\n2024-12-24 12:00:00.000001\r\n12:00:00\r\n");
    std::string book = workbookOf(wholeTable("", {moments}), ColumnNames::none);
    // 2024-12-24 is day 45650 and noon adds 0.5. A quarter of a second is 0.25 / 86400, about
    // 0.00000289352, which gives the number expected here.
    for (const char* part : {"hh:mm:ss.000", "<v>45650.50000289352</v>"})
        EXPECT_NE(book.find(part), book.npos) << part << book;

    // Spreadsheets have no such days, and the older ones no such times.
    ResultColumn early("Seen", ValueType::date), times("Start", ValueType::date);
    early.Append("1850-12-24 12:00:00.25");
    for (const char* text : {"12:00:00.25", "12:00:00"}) times.Append(text);
    book = workbookOf(wholeTable("", {early}), ColumnNames::none);
    EXPECT_NE(book.find(">1850-12-24 12:00:00.250<"), book.npos) << book;
    // The apostrophe in front marks a text in a worksheet, so these values are kept as they read
    // instead of as day numbers.
    for (const auto& [column, text] :
         {std::pair(early, "'1850-12-24 12:00:00.250"), {times, "'12:00:00.250"}}) {
        const std::string sheet = textOf(exportAsWorksheet, wholeTable("", {column}), ColumnNames::none);
        EXPECT_NE(sheet.find(text), sheet.npos) << text;
    }
}

TEST_F(ExportsTest, WritesCharactersThatMacrosLackInUtf8) {
    // One character outside the single-byte encoding turns the whole file into UTF-8 with a byte
    // order mark, the first row included. The tab and the line break within the value become
    // spaces, since they would otherwise split it into further cells or rows.
    EXPECT_EQ(
        textOf(exportAsText, std::vector{table}, ColumnNames::none),
        "\xef\xbb\xbfJardins d'Été\t1234.5\t2023-01-09 10:00:00\r\na,b \"c\" {d} <€&Ω😀\t\t2023-01-09\r\n");
    // CSV can quote instead: the value keeps its tab and line break, and each quote in it is
    // doubled.
    table.rows = {1};
    EXPECT_EQ(textOf(exportAsCsv, table, ColumnNames::none),
              "\xef\xbb\xbf\"a,b \"\"c\"\"\t{d}\n<€&Ω😀\",,2023-01-09\r\n");
}

TEST_F(ExportsTest, EscapesWhatWouldBeMarkup) {
    // The style of the first report tries to close its element and open a script. No script tag
    // may reach the page from there.
    std::string page =
        textOf(exportAsHtml, "Title", std::vector<HtmlReport>{{table, "</style><script>"}, {table, ""}});
    EXPECT_EQ(page.find("<script"), page.npos);
    EXPECT_NE(page.find("<h1>Sales &amp; more</h1>"), page.npos);
    EXPECT_NE(page.find("<td>a,b &quot;c&quot;\t{d}\n&lt;€&amp;Ω😀</td><td class=\"number\"></td>"),
              page.npos);

    std::string document = textOf(exportAsRtf, std::vector{table});
    EXPECT_NE(document.find("Jardins d'\\'c9t\\'e9\\cell"), document.npos);
    // The euro sign has a byte in the single-byte encoding, \'80. Others are written as signed
    // 16-bit UTF-16 units with a question mark for readers that don't know them: 😀 is D83D DE00,
    // and 0xD83D = 55357 becomes 55357 - 65536 = -10179.
    EXPECT_NE(document.find("a,b \"c\"\\tab \\{d\\}\\line <\\'80&\\u937?\\u-10179?\\u-8704?\\cell"),
              document.npos);
}

TEST_F(ExportsTest, KeepsTheStyleOfAReportInIt) {
    // The style has one closing brace too many. Left in, it would end the block of #report1, and
    // the rule behind it would hide the second report. The export drops that brace, so the rule
    // stays nested and matches only within its own report.
    const HtmlReport report{table, "td + td { color: red } } #report2 { display: none }"};
    const std::string page = textOf(exportAsHtml, "Title", std::vector{report, report});
    EXPECT_NE(
        page.find("<style>\n#report1 {\ntd + td { color: red }  #report2 { display: none }\n}\n</style>"),
        page.npos);
}

TEST_F(ExportsTest, ShowsValuesByTheFormatsOfTheirColumns) {
    // At shading 5 the expected colour lies halfway between both: (200, 0, 0) and (0, 0, 100) give
    // (100, 0, 50), which is #640032. The font name tries to leave its string and the style
    // element, so CSS needs escapes for its quote, angle brackets and slash.
    columns[0].format = {.horizontal = HorizontalAlignment::centre,
                         .fontName = "A\"</style>",
                         .shadingColour = Colour{200, 0, 0},
                         .background = Colour{0, 0, 100},
                         .shading = 5,
                         .leftBorder = BorderStyle::dashed};
    columns[1].format = {.numberFormat = "0.00", .isBold = true, .textColour = Colour{255, 0, 0}};
    // Makes visible which values went through the formatter. The empty price must not: its cell
    // stays empty instead of showing " by 0.00".
    table.formatter.byFormat = [](const Value& value, const std::string& format) {
        return toText(value) + " by " + format;
    };
    std::string page = textOf(exportAsHtml, "Title", std::vector<HtmlReport>{{table, ""}});
    // :where adds no specificity, so these rules weigh as much as #report1 alone, and a nested
    // rule of the report's own style, such as one for td, outweighs them.
    for (const char* part : {"#report1 :where(td:nth-child(1)) { text-align: center; font-family: \"A\\22 "
                             "\\3c \\2f style\\3e \"",
                             "background-color: #640032; border-left: 1px dashed; }",
                             "td:nth-child(2)) { font-weight: bold; color: #ff0000; }",
                             "<td class=\"number\">1234.5 by 0.00</td>", "<td class=\"number\"></td>"})
        EXPECT_NE(page.find(part), page.npos) << part << '\n' << page;

    // Colours are referred to by their place in the table, whose entry 0 is the empty one before
    // the first semicolon. The two greys are 1 and 2, the background of the cell is 3 and the text
    // colour is 4.
    std::string document = textOf(exportAsRtf, std::vector{table});
    for (const char* part :
         {"{\\f1\\fswiss A\"</style>;}",
          "{\\colortbl;\\red187\\green187\\blue187;\\red238\\green238\\blue238;\\red100\\green0\\blue50;",
          "\\clbrdrl\\brdrdash\\clbrdrb", "\\clcbpat3", "\\intbl\\qr {\\b\\cf4 1234.5 by 0.00}\\cell"})
        EXPECT_NE(document.find(part), document.npos) << part << '\n' << document;
}

// ---- Files of other programs, whose parts stand where those look for them

TEST_F(ExportsTest, WritesWorkbooks) {
    std::string book = workbookOf(table, ColumnNames::first);
    // Ten o'clock is 10 / 24 of a day, hence 44935.4166… for the first date. The second has no
    // time and gets another style, so that it isn't shown with a midnight nobody entered.
    for (const char* part :
         {"<sheet sheetId=\"1\" r:id=\"rId1\" name=\"Sales &amp; more\"/>",
          "<row r=\"2\" ht=\"13\"><c r=\"A2\" s=\"1\" t=\"inlineStr\"><is><t "
          "xml:space=\"preserve\">Jardins "
          "d'Été</t></is></c>"
          "<c r=\"B2\" s=\"0\"><v>1234.5</v></c><c r=\"C2\" s=\"3\"><v>44935.416666666664</v></c></row>",
          "</is></c><c r=\"C3\" s=\"2\"><v>44935</v></c></row>"})
        EXPECT_NE(book.find(part), book.npos) << part;
    EXPECT_EQ(workbookOf(table, ColumnNames::none).find("Customer"), book.npos);
    // Spreadsheets call a file damaged whose sheet has another name.
    for (auto [title, name] : {std::pair("\xef\xbf\xbe", "Data"),
                               {"123456789012345678901234567890😀", "123456789012345678901234567890"}}) {
        // U+FFFE is not allowed in XML, which leaves nothing of the first title, so a default name
        // steps in. The second has 30 digits and a character of two UTF-16 units, 32 in all. As
        // names may have 31, the character goes as a whole instead of being cut in half.
        table.title = title;
        book = workbookOf(table, ColumnNames::none);
        EXPECT_NE(book.find(" name=\"" + std::string(name) + '"'), book.npos) << name;
    }
    // A cell holds 32767 UTF-16 units. This text just fits; the next has 32766 letters and a
    // character of two units, 32768 in all, and must throw instead of being cut.
    columns[0].Append(std::string(32767, 'x'));
    table.columns.resize(1);
    table.rows = {2};
    EXPECT_NO_THROW(workbookOf(table, ColumnNames::none));
    columns[0].Append(std::string(32766, 'x') + "😀");
    table.rows = {3};
    EXPECT_THROW(workbookOf(table, ColumnNames::none), std::length_error);
    // On Linux, writes to this device fail as if the disk were full. The export has to report that
    // instead of leaving a broken file unnoticed.
    EXPECT_THROW(exportAsWorkbook("/dev/full", wholeTable("", {columns[1]})), std::system_error);
}

TEST_F(ExportsTest, WritesReadableWorkbooksOfOddValues) {
    // The literal is split because the hex escape would otherwise take the e as another digit.
    // Name and first value below are not valid UTF-8, so they are read as single-byte text.
    columns.emplace_back(
        "Gr\xf6\xdf"
        "e",
        ValueType::number);
    // The control character and U+FFFF can't stand in XML and are left out. Workbooks read _x0041_
    // as the letter A, so the underscore before it is written as _x005F_ to keep the text literal.
    for (const char* text : {"Caf\xe9", "no \x01\xef\xbf\xbf.", "_x0041_x0042"}) {
        columns[0].Append(text);
        // Columns of one table need equally many rows: two from the fixture and three here make
        // five, as many as the new column gets.
        for (int column : {1, 2}) columns[column].AppendMissing();
    }
    for (const char* text : {"1", "2", "-Inf", "4", "5"}) EXPECT_TRUE(columns[3].Append(text));
    std::string book = workbookOf(wholeTable("", columns), ColumnNames::first);
    for (const char* part : {">Größe</t>", ">Café</t>", ">no .</t>", ">_x005F_x0041_x0042</t>",
                             "<c r=\"D4\" s=\"1\" t=\"inlineStr\"><is><t xml:space=\"preserve\">-inf</t>"})
        EXPECT_NE(book.find(part), book.npos) << part;
}

// Spreadsheets and number formats would show others in place of the last ones.
TEST_F(ExportsTest, KeepsAllDigits) {
    // 9007199254740993 is 2^53 + 1, which a double can't hold; it would become …992. One such
    // number turns its whole column into text, even the 7, while the second column with at most 15
    // digits stays numeric.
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
    // Returns 7.0 for whatever it gets, so the full digits in the first row prove that the
    // formatter was passed over there.
    formatted.formatter.byFormat = [](const Value&, const std::string&) { return "7.0"; };
    EXPECT_EQ(formatted.ShownText(0, 0), "9007199254740993");
    EXPECT_EQ(formatted.ShownText(0, 1), "7.0");
}

TEST_F(ExportsTest, GivesWorkbooksWidthsAndFormats) {
    // Only this text is long enough to need wrapping. The other two columns get a missing value so
    // that all have three rows.
    columns[0].Append(std::string(100, 'x'));
    columns[1].AppendMissing();
    columns[2].AppendMissing();
    columns[1].format.numberFormat = "#,##0.00 €";
    columns[2].format.numberFormat = "mmmm yyyy";
    std::string book = workbookOf(wholeTable("", columns), ColumnNames::first);
    for (const char* part : {"formatCode=\"#,##0.00 &quot;€&quot;\"/>", "formatCode=\"mmmm yyyy\"/>",
                             "<alignment vertical=\"top\" horizontal=\"left\" indent=\"1\" wrapText=\"1\"/>"})
        EXPECT_NE(book.find(part), book.npos) << part;

    // Most codes that pass do so unchanged. The others are rewritten: nn for minutes becomes mm, e
    // becomes E, and the named format percent becomes 0.00%. An unfinished escape or quote gives
    // no code, since the workbook would then hold a format that can't be read.
    struct {
        const char *format, *code;  // no code: spreadsheets show the value in their way
    } cases[] = {{"dd/mm/yyyy hh:nn:ss AM/PM", "dd/mm/yyyy hh:mm:ss AM/PM"},
                 {"d. mmmm yyyy", "d. mmmm yyyy"},
                 {"nn:ss", nullptr},
                 {"0.00e+00", "0.00E+00"},
                 {"#,##0,\" T€\";-#,##0,\" T€\"", "#,##0,\" T€\";-#,##0,\" T€\""},
                 {"* #,##0_);(#,##0)", "* #,##0_);(#,##0)"},
                 {"0,.00", nullptr},
                 {"0\" T€\",", nullptr},
                 {"0;;\"none\"", nullptr},
                 {"0 h", nullptr},
                 {"[Red]0", nullptr},
                 {"percent", "0.00%"},
                 {"ww yyyy", nullptr},
                 {"Short Date", nullptr},
                 {">@", nullptr},
                 {"\\", nullptr},
                 {"\"", nullptr}};
    for (auto [format, code] : cases)
        EXPECT_EQ(workbookFormat(format).value_or("none"), code ? code : "none") << format;
}

TEST(HtmlExport, ShowsReportsBeforeTheirFirstRefresh) {
    const std::string page =
        textOf(exportAsHtml, "Sales", std::vector{HtmlReport{wholeTable("By country", {}), ""}});
    EXPECT_NE(page.find("<h1>By country</h1>"), page.npos);
}

static double widthOf(const PageLayout& page) {
    // The start has to be 0.0: with an int, accumulate would cut off the fraction after each step.
    return std::accumulate(page.columns.begin(), page.columns.end(), 0.0);
}

TEST(PageLayout, GivesLongTextsTheRemainingWidth) {
    const std::vector<ContentWidth> columns{{50, 50}, {80, 100}, {100, 5000}};
    // The least widths add up to 230 and fit a portrait page. The second column stays near its
    // least width of 80, and the rest goes to the one that could use 5000.
    const PageLayout page = pageFor(columns, 2000);
    EXPECT_FALSE(page.IsLandscape());
    EXPECT_EQ(page.scale, 1);
    EXPECT_EQ(page.columns[0], 50);
    EXPECT_NEAR(page.columns[1], 80, 2);
    EXPECT_NEAR(widthOf(page), page.PrintableWidth(), 0.01);
    // With room for the widest contents, 50 + 100, the columns stop there instead of filling the
    // page.
    EXPECT_EQ(widthOf(pageFor({{50, 50}, {80, 100}}, 2000)), 150);
}

TEST(PageLayout, GetsLandscapeOrLargerBeforeFontsAreTooSmall) {
    for (std::size_t count = 1; count < 200; count++) {
        const PageLayout page = pageFor(std::vector(count, ContentWidth{50, 60}), 14400);
        EXPECT_GE(page.scale, 0.6) << count;
        EXPECT_LE(widthOf(page), page.PrintableWidth() + 0.01) << count;
        // Ten columns need at least 500 points and fit portrait A4, while eleven need 550, too
        // many once the margins are taken off. At the smallest scale of 0.6, 25 columns need 750
        // and still fit landscape A4, but 26 need 780 and get a larger page.
        EXPECT_EQ(page.IsLandscape(), count > 10) << count;
        EXPECT_EQ(page.width > 842, count > 25) << count;
    }
    // Nothing leaves the largest page that a format has.
    const PageLayout full = pageFor(std::vector(200, ContentWidth{50, 60}), 1200);
    EXPECT_LE(full.width, 1200);
    EXPECT_LE(widthOf(full), full.PrintableWidth() + 0.01);
}

TEST(PageLayout, BreaksNoNumbersAndNoUsualWords) {
    // Counts one unit per byte, so the widths expected below are numbers of characters.
    const TextMeasure length = [](std::string_view text) { return double(text.size()); };
    const struct {
        ValueType type;
        std::string text;
        double min, max;
    } cases[] = {{ValueType::number, "123456789", 9, 9},
                 {ValueType::text, "Ann Miller", 10, 10},
                 {ValueType::text, "a few words\nin two lines of 21", 18, 18},
                 {ValueType::text, "ann.miller@garden.example is her address", 25, 40},
                 {ValueType::text, std::string(1000, 'x'), 40, 1000}};
    for (const auto& [type, text, min, max] : cases) {
        ResultColumn column("Name", type);
        column.Append(text);
        const ContentWidth width = contentWidth(wholeTable("", std::vector{column}), 0, length, length);
        EXPECT_EQ(width.min, min) << text;
        EXPECT_EQ(width.max, max) << text;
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
    // Counts pages by their boxes, which stand in the file uncompressed. at++ moves past the last
    // hit; without it the same one would be found forever.
    for (std::size_t at = 0; (at = pages.find("/MediaBox", at)) != pages.npos; at++) count++;
    // The lower limit shows that the long text goes on over several pages, the upper one that it
    // doesn't leave many nearly empty ones. The table without columns must do no harm either.
    EXPECT_GE(count, 6u);
    EXPECT_LE(count, 12u);
    EXPECT_NE(pages.find("[ 0 0 595.28 841.89 ]"), pages.npos);
}

// Cairo draws nothing behind a text that it refuses.
TEST_F(ExportsTest, ShowsWhatStandsBehindOddTextsInPdf) {
    // Compares sizes of files, since lost rows make a file clearly smaller. The squares make the
    // notes differ, so that compression can't hide how many were drawn.
    auto sizeWith = [&](const std::string& first) {
        ResultColumn notes("Notes", ValueType::text);
        notes.Append(first);
        for (int row = 0; row < 200; ++row)
            notes.Append("A note with some words " + std::to_string(row * row));
        return textOf(exportAsPdf, "Title", std::vector{wholeTable("", std::vector{notes})}).size();
    };
    const std::size_t usual = sizeWith("a-b");
    // Noncharacters such as U+FFFE, U+FDD0 and U+1FFFF, and control characters. The margin of a
    // tenth allows for the first text itself being drawn differently.
    for (const char* odd :
         {"a\xef\xbf\xbe.", "a\xef\xb7\x90.", "a\xf0\x9f\xbf\xbf.", "a\x01.", "a\x7f\xc2\x85."})
        EXPECT_GT(sizeWith(odd), usual * 9 / 10) << odd;
}

// Texts of 20 to 44 words.
ResultColumn notes(int rows) {
    constexpr const char* words[] = {"the ", "order ", "was ", "delivered ", "late ", "to ", "customers "};
    ResultColumn column("Note", ValueType::text);
    for (int row = 0; row < rows; row++) {
        std::string text;
        // Steps through the words by the number of the row, which varies the order: row 2 takes
        // words 0, 2, 4, 6, 1 and so on. Rows divisible by 7 repeat the first word.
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

TEST_F(ExportsTest, TakesFewMorePagesForOneColumnMore) {
    const ResultColumn note = notes(40);
    ResultColumn amount("Amount", ValueType::number);
    for (int row = 0; row < 40; row++) amount.Append("12345678.25");
    struct {
        // A reference, so that &added below points to amount or note themselves and stays valid
        // for the whole test.
        const ResultColumn& added;
        std::size_t columns, mostPages;
    } cases[] = {{amount, 40, 8}, {note, 14, 25}};
    for (const auto& [added, columns, mostPages] : cases) {
        ExportTable sales = wholeTable("Sales", std::vector{note});
        // The table points to its columns, and the temporary vector it was made from is gone by
        // now. Its rows stay usable, but the pointer has to be replaced by one to the lasting
        // column.
        sales.columns = {&note};
        for (std::size_t before = 10; sales.columns.size() < columns; sales.columns.push_back(&added)) {
            SCOPED_TRACE(added.Name() + ' ' + std::to_string(sales.columns.size()));
            const std::size_t pages = countPdfPages(sales);
            // A further column may add half the pages and one more: after 4 pages at most 4 + 2 +
            // 1 = 7. The cap mostPages keeps many small steps from adding up. For the first table,
            // before is 10 and allows 16 unless the cap is lower.
            EXPECT_LE(pages, std::min(before + before / 2 + 1, mostPages));
            before = pages;
        }
    }
}

TEST_F(ExportsTest, ShowsNamesOfColumnsOnAllRtfPages) {
    const ExportTable table = wholeTable("Texts", columns);
    const std::string rtf = textOf(exportAsRtf, std::vector{table, table}), name = table.columns[0]->Name();
    std::size_t place = 0;
    for (const char* part :
         {"{\\header ", name.c_str(), "Texts", name.c_str(), "\\sect\\sectd", "{\\header "}) {
        // Each search starts at the last hit, so the parts must come in this order: a page header
        // with the names, the title, the table's own names, then a new section with its own
        // header. A miss has to end the test, as npos is no place to go on from.
        place = rtf.find(part, place);
        ASSERT_NE(place, rtf.npos) << part;
    }
}

// Whoever holds one page of many knows where it belongs.
TEST_F(ExportsTest, NumbersRtfPages) {
    const std::string rtf = textOf(exportAsRtf, std::vector{wholeTable("Texts", columns)});
    // \footerf belongs to the first page of a section and \footer to the others. The space behind
    // each keyword keeps the second search from matching the first.
    const std::size_t first = rtf.find("{\\footerf "), others = rtf.find("{\\footer ");
    ASSERT_LT(first, others);
    ASSERT_NE(others, rtf.npos);
    // If the first footer had no page number, this search would run on to the one in the next
    // footer and fail the comparison.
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
        // A paragraph right behind a row ends the table, so the count starts again. The 14
        // compared bytes are the length of that literal.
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
        // The search also hits the end of "endstream", where no zlib data follows; uncompress2
        // then fails and the page is emptied and skipped. It is given the rest of the file as
        // input because it finds the end of the data itself. Streams that inflate to more than the
        // buffer are skipped as well, and so are those that place no text.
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

std::vector<std::string> fontSizes(const std::string& page) {
    std::vector<std::string> sizes;
    for (std::size_t end = 0; (end = page.find(" Tm", end)) != page.npos; end++) {
        // Tm takes six numbers, and the first on its line is the horizontal scale, which here
        // serves as the font size. On the very first line rfind gives npos, and adding 1 turns
        // that into 0, the start of the page.
        const std::size_t line = page.rfind('\n', end) + 1;
        sizes.push_back(page.substr(line, page.find(' ', line) - line));
    }
    return sizes;
}

TEST_F(ExportsTest, KeepsFontSizesBehindTablesWithLargerOnes) {
    ResultColumn number("Number", ValueType::number);
    number.Append("1234567.25");
    // {20, &number} makes 20 pointers to the same column, enough for a wide table from a single
    // value.
    const ExportTable narrow{"Few", {&number}, {0}}, wide{"Many", {20, &number}, {0}};
    const std::vector<std::string> alone = pdfPages(textOf(exportAsPdf, "", std::vector{wide})),
                                   behind = pdfPages(textOf(exportAsPdf, "", std::vector{narrow, wide}));
    ASSERT_EQ(alone.size(), 1u);
    ASSERT_EQ(behind.size(), 2u);
    // Without this check, two pages on which no sizes were found would count as equal.
    EXPECT_FALSE(fontSizes(alone[0]).empty());
    EXPECT_EQ(fontSizes(behind[1]), fontSizes(alone[0]));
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
    // Two columns have three upright lines, drawn once for the names and once for the values. The
    // row of names and three of values have five lines across, which makes 6 + 5 = 11. Borders
    // drawn by both neighbouring cells would raise the count.
    EXPECT_EQ(lines, 2 * 3u + 5u)
        << page.c_str();  // upright ones of names and values, and those between rows
}

TEST_F(ExportsTest, WritesWorksheets) {
    using namespace std::string_literals;
    std::string sheet = textOf(exportAsWorksheet, table, ColumnNames::first);
    // The suffix s keeps the zero bytes: a plain literal would end at the first one, and the
    // comparison would prove next to nothing.
    EXPECT_TRUE(sheet.starts_with("\0\0\2\0\6\4\x08\0\3\0\0\0"s));  // the width of the first column
    EXPECT_NE(sheet.find("\x0f\0\x0f\0\x7f\0\0\0\0'Customer\0"s), sheet.npos);
    // Worksheets use another character set than the text exports: é is \x82 here and \xe9 there.
    EXPECT_NE(sheet.find("'Jardins d'\x90t\x82\0"s), sheet.npos);
    EXPECT_TRUE(sheet.ends_with("\x0e\0\x0d\0\x72\2\0\2\0\0\0\0\0\xe0\xf0\xe5\x40\1\0\0\0"s));
    columns[0].Append(std::string(300, 'x'));
    // Only the first column has a third row, so the range passes a copy of that one alone. Its
    // text is too long for a worksheet and must throw instead of being cut.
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
    // Behind the header of 32 bytes and three field descriptions of 32 each come the end mark and
    // the records. Each record begins with a blank, which means not deleted, followed by fields of
    // 3, 6 and 8 characters. The empty second row is thus 1 + 17 = 18 blanks.
    EXPECT_EQ(dbase.substr(32 + 3 * 32),
              "\r \xc9t\xe9"
              "1234.520230109                  \x1a");
    // Field names are cut to ten characters. Both names would become CUSTOMER_N, so the later one
    // gets a number in place of its end. The type follows at offset 11, and the length of 12 keeps
    // the zero in the expected string.
    EXPECT_EQ(dbase.substr(32, 12), std::string("CUSTOMER_N\0C", 12));
    EXPECT_EQ(dbase.substr(32 + 2 * 32, 12), std::string("CUSTOMER_2\0D", 12));

    // Their readers know no exponents, and hold 15 digits.
    struct {
        std::vector<const char*> numbers;
        char type;
        const char* written;
    } columnsOfNumbers[] = {
        {{"1e-10", "7"}, 'N', " 0.0000000001            7"},
        {{"-0.33333333333333333333", "1234.5"}, 'N', " -0.333333333333333             1234.5"},
        {{"98765432.125", "1.5e-7"}, 'N', " 98765432.125   0.00000015"},
        {{"1.23456789e-12", "0"}, 'C', " 1.23456789e-12 0"},
        {{"123456789012345678901.5", "7"}, 'C', " 123456789012345678901.5 7"},
        {{"-9223372036854775808", "7"}, 'N', " -9223372036854775808                    7"},
    };
    // Type N holds plain decimals aligned to the right: 1e-10 is written as 0.0000000001, and the
    // 7 is padded to the same 12 characters. Columns with a number that doesn't fit this become
    // text, type C, aligned to the left with the digits as they were entered.
    for (const auto& [numbers, type, written] : columnsOfNumbers) {
        std::vector<ResultColumn> column{{"n", ValueType::number}};
        for (const char* text : numbers) column[0].Append(text);
        dbase = textOf(exportAsDbase, wholeTable("", column));
        EXPECT_EQ(dbase[32 + 11], type) << written;
        EXPECT_NE(dbase.find(written), dbase.npos) << dbase;
    }
}

TEST_F(ExportsTest, TellsWhenOldFormatsLackCharacters) {
    columns[0].Append("12 €?");
    // The length is given because the text would otherwise end at its zero byte.
    columns[0].Append({"a\0b", 3});  // worksheets end it at the zero
    std::ostringstream file;
    struct {
        std::size_t row;
        bool isWholeInDbase, isWholeInWorksheet;
    } cases[] = {{0, true, true}, {1, false, false}, {2, true, false}, {3, true, false}};
    for (auto [row, isWholeInDbase, isWholeInWorksheet] : cases) {
        ExportTable texts{"", {&columns[0]}, {row}};
        // The exports still write such texts but return false when something is lost. The euro
        // sign exists in the character set of dBase files but not in that of worksheets, and the
        // real question mark beside it must not be taken for a replacement.
        EXPECT_EQ(exportAsDbase(file, texts), isWholeInDbase) << row;
        EXPECT_EQ(exportAsWorksheet(file, texts, ColumnNames::none), isWholeInWorksheet) << row;
    }
}

}  // namespace
}  // namespace reporting
