/*
 * Writes a table as a zip archive of XML parts, with the sheet streamed row by row instead of
 * built as a whole. exportAsWorkbook adds the fixed parts first, then lets a Sheet write columns,
 * header and rows, and adds the styles last. Cells name their style by its index in Styles, which
 * grows while the sheet is written, so its text is complete only afterwards. Sheet collects the
 * cells of a row until EndRow writes them, since the height of the row stands before them and
 * depends on its highest cell.
 */
#include "reporting/documents/exports/workbook_export.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "platform/compression/zip_archive.h"
#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/spreadsheet_days.h"
#include "reporting/documents/exports/workbook_format.h"

namespace reporting {

namespace {

constexpr const char* contentTypes = R"(<?xml version="1.0" encoding="UTF-8"?>
<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
<Override PartName="/xl/workbook.xml"
    ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>
<Override PartName="/xl/styles.xml"
    ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml"/>
<Override PartName="/xl/sheet.xml"
    ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/>
</Types>)";

constexpr const char* packageLinks = R"(<?xml version="1.0" encoding="UTF-8"?>
<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
<Relationship Id="rId1" Target="xl/workbook.xml"
    Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument"/>
</Relationships>)";

constexpr const char* workbookLinks = R"(<?xml version="1.0" encoding="UTF-8"?>
<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
<Relationship Id="rId1" Target="sheet.xml"
    Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/worksheet"/>
<Relationship Id="rId2" Target="styles.xml"
    Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/styles"/>
</Relationships>)";

constexpr const char* stylesStart = R"(<?xml version="1.0" encoding="UTF-8"?>
<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">
)";
// Stands behind the number formats, as the order of these elements is prescribed. Cells use font 0
// for values and the bold font 1 for headers. Spreadsheets reserve the first two fills, so both
// are listed.
constexpr const char* fontsFillsAndBorders = R"(<fonts count="2">
    <font><sz val="10"/><name val="Arial"/></font>
    <font><b/><sz val="10"/><name val="Arial"/></font>
</fonts>
<fills count="2">
    <fill><patternFill patternType="none"/></fill>
    <fill><patternFill patternType="gray125"/></fill>
</fills>
<borders count="1"><border/></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
)";

struct CellStyle {
    std::string format = {};  // empty: General
    bool isText = false, isHeader = false, isRightAligned = false;

    bool operator==(const CellStyle&) const = default;
};

// Right alignment goes before the indent of texts: the header above numbers is a text and wraps,
// but stands at the right as they do.
std::string alignmentOf(const CellStyle& style) {
    std::string alignment = style.isHeader ? "<alignment vertical=\"bottom\"" : "<alignment vertical=\"top\"";
    if (style.isRightAligned)
        alignment += " horizontal=\"right\"";
    else if (style.isText)
        alignment += " horizontal=\"left\" indent=\"1\"";
    return alignment + (style.isText ? " wrapText=\"1\"/>" : "/>");
}

// The styles of cells, which refer to them by index.
class Styles {
public:
    // Adds the style if it is new. Styles are only appended, so the indexes in cells that are
    // already written stay valid.
    std::size_t IndexOf(const CellStyle& style) {
        auto known = std::ranges::find(all, style);
        if (known == all.end()) known = all.insert(known, style);
        return std::size_t(known - all.begin());
    }
    std::string Text() const;

private:
    // Index 0 is the plain style, which StylesOf gets for numbers without a format.
    std::vector<CellStyle> all{CellStyle()};
};

std::string Styles::Text() const {
    // Smaller ids belong to built-in formats. The style with index 3 gets the id 167 if it has a
    // format, and 0 if not.
    constexpr std::size_t firstCustomFormat = 164;
    std::string formats, cells;
    for (std::size_t index = 0; index < all.size(); index++) {
        const CellStyle& style = all[index];
        const std::string id = std::to_string(style.format.empty() ? 0 : firstCustomFormat + index);
        if (!style.format.empty())
            formats +=
                "<numFmt numFmtId=\"" + id + "\" formatCode=\"" + escapedMarkup(style.format) + "\"/>\n";
        cells += "<xf numFmtId=\"" + id + "\" fontId=\"" + (style.isHeader ? '1' : '0') +
                 "\" applyNumberFormat=\"1\" applyFont=\"1\" applyAlignment=\"1\">" + alignmentOf(style) +
                 "</xf>\n";
    }
    if (!formats.empty()) formats = "<numFmts>\n" + formats + "</numFmts>\n";
    return stylesStart + formats + fontsFillsAndBorders + "<cellXfs>\n" + cells + "</cellXfs>\n</styleSheet>";
}

constexpr const char* workbookStart = R"(<?xml version="1.0" encoding="UTF-8"?>
<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"
    xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">
<bookViews><workbookView/></bookViews>
)";

constexpr const char* sheetStart = R"(<?xml version="1.0" encoding="UTF-8"?>
<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">
<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>
)";

constexpr const char* frozenHeader =
    "<sheetViews><sheetView workbookViewId=\"0\"><pane ySplit=\"1\" topLeftCell=\"A2\" "
    "activePane=\"bottomLeft\" state=\"frozen\"/></sheetView></sheetViews>\n";

// In UTF-16, as the limits of workbooks are meant.
std::size_t utf16Length(std::string_view text) {
    std::size_t count = 0;
    for (char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        // Bytes that continue a character don't count. Those from 0xf0 on begin characters beyond
        // U+FFFF, which take two units.
        if ((byte & 0xc0) != 0x80) count += byte < 0xf0 ? 1 : 2;
    }
    return count;
}

// Blanks out signs that spreadsheets forbid in such names, and cuts the title to 31 units. The
// count falls only when the first byte of a character goes, so none is left in part. Escaping
// comes last, as the longer escapes would count and could be cut.
std::string sheetName(std::string title) {
    constexpr std::size_t longestName = 31;
    for (char& c : title)
        if (std::string_view("[]:*?/\\'").find(c) != std::string_view::npos) c = ' ';
    while (utf16Length(title) > longestName) title.pop_back();
    const std::string name = escapedMarkup(title);
    return name.empty() ? "Data" : name;
}

std::string workbook(const std::string& title, ColumnNames names) {
    const std::string name = sheetName(title);
    std::string text =
        workbookStart + ("<sheets><sheet sheetId=\"1\" r:id=\"rId1\" name=\"" + name + "\"/></sheets>\n");
    if (names == ColumnNames::first)
        text += "<definedNames><definedName name=\"_xlnm.Print_Titles\" localSheetId=\"0\">'" + name +
                "'!$1:$1</definedName></definedNames>\n";
    return text + "</workbook>";
}

// "A" to "Z", then "AA".
std::string columnLetters(std::size_t column) {
    // No letter stands for zero, hence the - 1: column 27 ends with "B", and 27 / 26 - 1 = 0 puts
    // "A" before it, so "AB".
    std::string letters(1, static_cast<char>('A' + column % 26));
    return column < 26 ? letters : columnLetters(column / 26 - 1) + letters;
}

// The styles for the values of a column, by index.
struct ColumnStyles {
    std::size_t text = 0, number = 0, date = 0, dateAndTime = 0, timeAlone = 0;
    bool hasLongNumbers = false;
    bool showsFractions = false;  // of seconds
};

// Write has to run once, and before StylesText. Its call of WriteColumns fills the vectors that
// the methods for cells index by column, so no cell may come earlier. The archive and the table
// have to outlive the object.
class Sheet {
public:
    Sheet(platform::ZipArchive& file, const ExportTable& rows) : archive(file), table(rows) {}

    void Write(ColumnNames names);
    std::string StylesText() const { return styles.Text(); }

private:
    ColumnStyles StylesOf(std::size_t column);
    void WriteColumns(const PageLayout& page);
    void WriteHeader();
    void Add(std::size_t column, std::size_t source);
    void AddText(std::size_t column, const std::string& value, std::size_t style);
    void AddNumber(std::size_t column, const std::string& number, std::size_t style) {
        BeginCell(column, style);
        cells += "><v>" + number + "</v></c>";
    }
    // Leaves the tag open, so that AddText can add attributes to it.
    void BeginCell(std::size_t column, std::size_t style) {
        cells += "<c r=\"" + letters[column] + std::to_string(row) + "\" s=\"" + std::to_string(style) + '"';
    }
    // LibreOffice gives rows the height of one line, unless the file has another one.
    void EndRow() {
        // In points, up to the highest row that spreadsheets allow: 3 lines take 39, and 32 lines
        // would take 416, so they get 409.
        constexpr double lineHeight = 13, highest = 409;
        archive.Write("<row r=\"" + std::to_string(row++) + "\" ht=\"" +
                      toText(std::min(lineCount * lineHeight, highest)) + "\">" + cells + "</row>");
        cells.clear();
        lineCount = 1;
    }

    platform::ZipArchive& archive;
    const ExportTable& table;
    Styles styles;
    std::vector<ColumnStyles> columnStyles;
    std::vector<double> textWidths;    // of columns without the padding, for a font size of 1
    std::vector<std::string> letters;  // of columns, as in "AB12"

    std::string cells;  // of the current row
    std::size_t row = 1;
    double lineCount = 1;  // of its highest cell
};

ColumnStyles Sheet::StylesOf(std::size_t column) {
    const ValueType type = table.columns[column]->Type();
    // Columns of numbers and dates need the style for texts, too, since Add writes values as text
    // that a number can't stand for.
    ColumnStyles found{.text = styles.IndexOf({.isText = true}),
                       .hasLongNumbers = table.HasLongNumbers(column)};
    if (type == ValueType::text || found.hasLongNumbers) return found;
    const std::string format = workbookFormat(table.FormatOf(column)).value_or("");
    auto styleFor = [&](const char* defaultFormat) {
        return styles.IndexOf({.format = format.empty() ? defaultFormat : format});
    };
    found.number = styleFor("");
    if (type != ValueType::date) return found;
    found.date = styleFor("yyyy\\-mm\\-dd");
    // Looked up only where the column has no usable format of its own, as just the default formats
    // have a place for fractions.
    found.showsFractions = format.empty() && hasFractions(*table.columns[column]);
    found.dateAndTime =
        styleFor(found.showsFractions ? "yyyy\\-mm\\-dd\\ hh:mm:ss.000" : "yyyy\\-mm\\-dd\\ hh:mm:ss");
    found.timeAlone = styleFor(found.showsFractions ? "hh:mm:ss.000" : "hh:mm:ss");
    return found;
}

// Spreadsheets read "_x0041_" as "A", and "_x005F_x0041_" as "_x0041_".
std::string cellText(std::string text) {
    // In "_x0041_", the closing "_" is 6 behind the first one, so the text becomes
    // "_x005F_x0041_". The search goes on behind the "_" that now begins "_x0041_", as it would
    // otherwise escape the same sequence without end.
    constexpr std::string_view escape = "x005F_";
    for (std::size_t start = text.find("_x"); start != text.npos; start = text.find("_x", start + 1)) {
        if (text.find('_', start + 1) != start + escape.size()) continue;
        text.insert(start + 1, escape);
        start += escape.size();
    }
    return escapedMarkup(text);
}

// The number of lines that a text takes when it is wrapped at this width, for a font size of 1.
double estimatedLines(std::string_view text, double width) {
    const double space = estimatedWidth(" ");
    double lines = 0;
    for (const auto& paragraph : text | std::views::split('\n')) {
        double used = 0;
        lines++;
        for (const auto& range : paragraph | std::views::split(' ')) {
            const double word = estimatedWidth(std::string_view(range.begin(), range.end()));
            // With a width of 10 and blanks of 0.3, two words of 4 use 8.6, and a third goes to
            // the next line, as 8.6 + 4 > 10.
            if (used > 0 && used + word > width) {
                lines++;
                used = 0;
            }
            // A word of 25 at a width of 10 adds 2 lines. It also leaves more used than the width,
            // so the next word begins a new line.
            lines += std::floor(word / width);  // a word longer than a line is broken
            used += word + space;
        }
    }
    return lines;
}

// The text stands in the cell itself, so the archive needs no part for shared strings. Without
// xml:space, blanks at its ends could get lost.
void Sheet::AddText(std::size_t column, const std::string& value, std::size_t style) {
    lineCount = std::max(lineCount, estimatedLines(value, textWidths[column]));
    BeginCell(column, style);
    cells += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + cellText(value) + "</t></is></c>";
}

// The first case that fits the value decides. Missing values get no cell, so the others need their
// own addresses to stay in their columns.
void Sheet::Add(std::size_t column, std::size_t source) {
    Value value = table.columns[column]->At(source);
    if (isMissing(value)) return;
    const ColumnStyles& available = columnStyles[column];
    // Spreadsheets keep 15 digits of a number, so longer ones would change. The flag is for the
    // whole column, and its short numbers become texts as well.
    if (available.hasLongNumbers)
        return AddText(column, writtenValue(*table.columns[column], source), available.text);
    if (std::holds_alternative<std::string>(value)) {
        constexpr std::size_t longest = 32767;
        const std::string shown = table.ShownText(column, source);
        if (utf16Length(shown) > longest)
            throw std::length_error("A workbook can't have texts of more than 32767 characters, as " +
                                    table.columns[column]->Name() + " has.");
        return AddText(column, shown, available.text);
    }
    const auto* number = std::get_if<double>(&value);
    // Cells for numbers can't hold infinity or NaN.
    if (number && !std::isfinite(*number)) return AddText(column, toText(*number), available.text);
    const auto* moment = std::get_if<DateTime>(&value);
    if (!moment) return AddNumber(column, toText(value), available.number);
    std::optional<double> days = spreadsheetDays(*moment);
    // A moment without a day number is still shown, as text.
    if (!days) return AddText(column, table.ShownText(column, source), available.text);
    // Half a second adds 500000 / 86400e6, about 0.0000058 days. Nothing is added where the format
    // has no place for fractions.
    constexpr double microsecondsOfDay = 86400e6;
    if (available.showsFractions) *days += moment->microsecond / microsecondsOfDay;
    std::size_t style = available.date;
    if (moment->HasTime()) style = available.dateAndTime;
    if (moment->IsTimeAlone()) style = available.timeAlone;
    AddNumber(column, toText(*days), style);
}

constexpr double cellPadding = 10;  // with the indent of texts

void Sheet::WriteColumns(const PageLayout& page) {
    const double digit = estimatedWidth("0") * defaultFontSize;  // the unit of column widths
    std::string text;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        columnStyles.push_back(StylesOf(column));
        letters.push_back(columnLetters(column));
        // Dividing by the scale gives the width at the full font size: 45 at a scale of 0.5 is 90,
        // which leaves 80 for the text.
        const double width = page.columns[column] / page.scale;
        textWidths.push_back((width - cellPadding) / defaultFontSize);
        const std::string number = std::to_string(column + 1);
        text += "<col min=\"" + number + "\" max=\"" + number + "\" width=\"" +
                toText(std::ceil(width / digit)) + "\" customWidth=\"1\"/>";
    }
    if (!text.empty()) archive.Write("<cols>" + text + "</cols>\n");
}

void Sheet::WriteHeader() {
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        // Spreadsheets put numbers and dates at the right by themselves, so their names go there,
        // too.
        const bool isRightAligned = table.columns[column]->Type() != ValueType::text;
        AddText(column, table.columns[column]->Name(),
                styles.IndexOf({.isText = true, .isHeader = true, .isRightAligned = isRightAligned}));
    }
    EndRow();
}

// The order of the elements is prescribed: views, columns, data, then the settings for printing.
// The layout of the page is needed for the columns, so it comes before them all.
void Sheet::Write(ColumnNames names) {
    constexpr double a4Height = 842, a3Height = 1191, a2Height = 1684;
    const PageLayout page = pageFor(estimatedWidths(table, cellPadding), a2Height);
    archive.Write(sheetStart);
    if (names == ColumnNames::first) archive.Write(frozenHeader);
    WriteColumns(page);
    archive.Write("<sheetData>");
    if (names == ColumnNames::first) WriteHeader();
    for (const std::size_t source : table.rows) {
        for (std::size_t column = 0; column < table.columns.size(); column++) Add(column, source);
        EndRow();
    }
    // Takes the smallest paper that is long enough: 1000 is more than 842 but not more than 1191,
    // so it gets A3.
    const double longerSide = std::max(page.width, page.height);
    const char* paper = "9";                  // A4
    if (longerSide > a4Height) paper = "8";   // A3
    if (longerSide > a3Height) paper = "66";  // A2
    // With fitToHeight 0, the number of pages stays open, and only the width is fitted to the
    // paper.
    archive.Write(
        "</sheetData>\n<printOptions gridLines=\"1\"/>\n"
        "<pageMargins left=\"0.6\" right=\"0.6\" top=\"0.6\" bottom=\"0.6\" header=\"0.3\" footer=\"0.3\"/>\n"
        "<pageSetup paperSize=\"" +
        std::string(paper) + "\" fitToHeight=\"0\" orientation=\"" +
        (page.IsLandscape() ? "landscape" : "portrait") +
        "\"/>\n"
        "<headerFooter><oddFooter>&amp;CPage &amp;P</oddFooter></headerFooter>\n</worksheet>");
}

}  // namespace

void exportAsWorkbook(const std::string& path, const ExportTable& table, ColumnNames names) {
    constexpr std::size_t mostRows = 1048575;  // below the header
    // Checked before the archive exists, so such a table doesn't touch the file. The limit is the
    // same without a header.
    if (table.rows.size() > mostRows) throw std::length_error("A sheet can't have more than 1048576 rows.");
    platform::ZipArchive archive(path);
    auto add = [&](const char* name, const std::string& content) {
        archive.BeginFile(name);
        archive.Write(content);
    };
    add("[Content_Types].xml", contentTypes);
    add("_rels/.rels", packageLinks);
    add("xl/_rels/workbook.xml.rels", workbookLinks);
    add("xl/workbook.xml", workbook(table.title, names));
    // The sheet writes into the file that was begun last, so no other one may begin until Write is
    // done.
    archive.BeginFile("xl/sheet.xml");
    Sheet sheet(archive, table);
    sheet.Write(names);
    add("xl/styles.xml", sheet.StylesText());
    archive.Finish();
}

}  // namespace reporting
