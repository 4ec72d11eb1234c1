#include "reporting/documents/exports/workbook_export.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "platform/compression/zip_archive.h"
#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/page_layout.h"
#include "reporting/documents/exports/spreadsheet_days.h"
#include "reporting/documents/exports/text_width.h"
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

struct Style {
    std::string format = {};  // empty: as the program shows values
    bool isText = false, isName = false, isAtRight = false;

    bool operator==(const Style&) const = default;
};

// Names stand just above the values.
std::string alignment(const Style& style) {
    return std::string("<alignment vertical=") + (style.isName ? "\"bottom\"" : "\"top\"") +
           (style.isAtRight ? " horizontal=\"right\""
            : style.isText  ? " horizontal=\"left\" indent=\"1\""
                            : "") +
           (style.isText ? " wrapText=\"1\"/>" : "/>");
}

// How cells look, by numbers.
class Styles {
public:
    std::size_t NumberOf(const Style& style) {
        auto known = std::ranges::find(all, style);
        if (known == all.end()) known = all.insert(known, style);
        return std::size_t(known - all.begin());
    }
    std::string Text() const;

private:
    std::vector<Style> all{Style()};
};

std::string Styles::Text() const {
    constexpr std::size_t firstOwnFormat = 164;
    std::string formats, cells;
    for (std::size_t number = 0; number < all.size(); number++) {
        const Style& style = all[number];
        const std::string id = std::to_string(style.format.empty() ? 0 : firstOwnFormat + number);
        if (!style.format.empty())
            formats +=
                "<numFmt numFmtId=\"" + id + "\" formatCode=\"" + escapedMarkup(style.format) + "\"/>\n";
        cells += "<xf numFmtId=\"" + id + "\" fontId=\"" + (style.isName ? '1' : '0') +
                 "\" applyNumberFormat=\"1\" applyFont=\"1\" applyAlignment=\"1\">" + alignment(style) +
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

constexpr const char* frozenNames =
    "<sheetViews><sheetView workbookViewId=\"0\"><pane ySplit=\"1\" topLeftCell=\"A2\" "
    "activePane=\"bottomLeft\" state=\"frozen\"/></sheetView></sheetViews>\n";

// In UTF-16, as spreadsheets count them.
std::size_t letterCount(std::string_view text) {
    std::size_t count = 0;
    for (char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xc0) != 0x80) count += byte < 0xf0 ? 1 : 2;
    }
    return count;
}

std::string sheetName(std::string title) {
    constexpr std::size_t longestName = 31;
    for (char& c : title)
        if (std::string_view("[]:*?/\\'").find(c) != std::string_view::npos) c = ' ';
    while (letterCount(title) > longestName) title.pop_back();
    const std::string name = escapedMarkup(title);
    return name.empty() ? "Data" : name;
}

std::string workbook(const std::string& title, ColumnNames names) {
    const std::string name = sheetName(title);
    std::string text =
        workbookStart + ("<sheets><sheet sheetId=\"1\" r:id=\"rId1\" name=\"" + name + "\"/></sheets>\n");
    if (names == ColumnNames::first)  // on each printed page
        text += "<definedNames><definedName name=\"_xlnm.Print_Titles\" localSheetId=\"0\">'" + name +
                "'!$1:$1</definedName></definedNames>\n";
    return text + "</workbook>";
}

// "A" to "Z", then "AA".
std::string columnLetters(std::size_t column) {
    std::string letters(1, static_cast<char>('A' + column % 26));
    return column < 26 ? letters : columnLetters(column / 26 - 1) + letters;
}

struct ColumnLook {
    std::size_t text = 0, number = 0, date = 0, dateAndTime = 0, timeAlone = 0;  // styles
    bool hasLongNumbers = false;
    bool hasFractions = false;  // of seconds, in dates without a format of their own
};

class Sheet {
public:
    Sheet(platform::ZipArchive& file, const ExportTable& rows) : archive(file), table(rows) {}

    void Write(ColumnNames names);
    std::string StylesText() const { return styles.Text(); }

private:
    ColumnLook LookOf(std::size_t column);
    void WriteColumns(const PageLayout& page);
    void WriteNames();
    void Add(std::size_t column, std::size_t source);
    void AddText(std::size_t column, const std::string& value, std::size_t style);
    void AddNumber(std::size_t column, const std::string& number, std::size_t style) {
        BeginCell(column, style);
        cells += "><v>" + number + "</v></c>";
    }
    void BeginCell(std::size_t column, std::size_t style) {
        cells += "<c r=\"" + letters[column] + std::to_string(row) + "\" s=\"" + std::to_string(style) + '"';
    }
    // Not every program makes a row as high as its texts.
    void EndRow() {
        constexpr double lineHeight = 13, highest = 409;
        archive.Write("<row r=\"" + std::to_string(row++) + "\" ht=\"" +
                      toText(std::min(lines * lineHeight, highest)) + "\">" + cells + "</row>");
        cells.clear();
        lines = 1;
    }

    platform::ZipArchive& archive;
    const ExportTable& table;
    Styles styles;
    std::vector<ColumnLook> looks;
    std::vector<double> rooms;         // of lines, in letters' heights
    std::vector<std::string> letters;  // names of columns in places
    std::string cells;                 // of a row
    std::size_t row = 1;
    double lines = 1;  // of its highest cell
};

ColumnLook Sheet::LookOf(std::size_t column) {
    const ValueType type = table.columns[column]->Type();
    ColumnLook look{.text = styles.NumberOf({.isText = true}),
                    .hasLongNumbers = table.HasLongNumbers(column)};
    if (type == ValueType::text || look.hasLongNumbers) return look;
    const std::string format = workbookFormat(table.FormatOf(column)).value_or("");
    auto styleFor = [&](const char* usual) {
        return styles.NumberOf({.format = format.empty() ? usual : format});
    };
    look.number = styleFor("");
    if (type != ValueType::date) return look;
    look.date = styleFor("yyyy\\-mm\\-dd");
    look.hasFractions = format.empty() && hasFractions(*table.columns[column]);
    look.dateAndTime =
        styleFor(look.hasFractions ? "yyyy\\-mm\\-dd\\ hh:mm:ss.000" : "yyyy\\-mm\\-dd\\ hh:mm:ss");
    look.timeAlone = styleFor(look.hasFractions ? "hh:mm:ss.000" : "hh:mm:ss");
    return look;
}

// Spreadsheets read _x0041_ as A, and _x005F_x0041_ as it was.
std::string cellText(std::string text) {
    constexpr std::string_view escape = "x005F_";
    for (std::size_t place = text.find("_x"); place != text.npos; place = text.find("_x", place + 1)) {
        if (text.find('_', place + 1) != place + escape.size()) continue;
        text.insert(place + 1, escape);
        place += escape.size();
    }
    return escapedMarkup(text);
}

// With lines of this width, in letters' heights. They end at blanks.
double linesOf(std::string_view text, double width) {
    const double blank = textWidth(" ");
    double lines = 0;
    for (const auto& paragraph : text | std::views::split('\n')) {
        double used = 0;
        lines++;
        for (const auto& letters : paragraph | std::views::split(' ')) {
            const double word = textWidth(std::string_view(letters.begin(), letters.end()));
            if (used > 0 && used + word > width) {
                lines++;
                used = 0;
            }
            lines += std::floor(word / width);  // which breaks, if it is longer than a line
            used += word + blank;
        }
    }
    return lines;
}

void Sheet::AddText(std::size_t column, const std::string& value, std::size_t style) {
    lines = std::max(lines, linesOf(value, rooms[column]));
    BeginCell(column, style);
    cells += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + cellText(value) + "</t></is></c>";
}

void Sheet::Add(std::size_t column, std::size_t source) {
    Value value = table.columns[column]->At(source);
    if (isMissing(value)) return;
    const ColumnLook& look = looks[column];
    if (look.hasLongNumbers) return AddText(column, writtenValue(*table.columns[column], source), look.text);
    if (std::holds_alternative<std::string>(value)) {
        constexpr std::size_t longest = 32767;  // with more, the file counts as damaged
        const std::string shown = table.ShownText(column, source);
        if (letterCount(shown) > longest)
            throw std::length_error("A workbook can't have texts of more than 32767 letters, as " +
                                    table.columns[column]->Name() + " has.");
        return AddText(column, shown, look.text);
    }
    const auto* number = std::get_if<double>(&value);
    if (number && !std::isfinite(*number)) return AddText(column, toText(*number), look.text);
    const auto* moment = std::get_if<DateTime>(&value);
    if (!moment) return AddNumber(column, toText(value), look.number);
    std::optional<double> days = spreadsheetDays(*moment);
    if (!days) return AddText(column, table.ShownText(column, source), look.text);
    constexpr double microsecondsOfDay = 86400e6;
    if (look.hasFractions) *days += moment->microsecond / microsecondsOfDay;
    AddNumber(column, toText(*days),
              moment->IsTimeAlone() ? look.timeAlone
              : moment->HasTime()   ? look.dateAndTime
                                    : look.date);
}

constexpr double cellMargins = 10;  // with the indent of texts

void Sheet::WriteColumns(const PageLayout& page) {
    constexpr double digit = 0.556 * usualLetterSize;
    std::string text;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        looks.push_back(LookOf(column));
        letters.push_back(columnLetters(column));
        rooms.push_back((page.columns[column] / page.zoom - cellMargins) / usualLetterSize);
        const std::string number = std::to_string(column + 1);
        text += "<col min=\"" + number + "\" max=\"" + number + "\" width=\"" +
                toText(std::ceil(page.columns[column] / page.zoom / digit)) + "\" customWidth=\"1\"/>";
    }
    if (!text.empty()) archive.Write("<cols>" + text + "</cols>\n");
}

void Sheet::WriteNames() {
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const bool isAtRight = table.columns[column]->Type() != ValueType::text;
        AddText(column, table.columns[column]->Name(),
                styles.NumberOf({.isText = true, .isName = true, .isAtRight = isAtRight}));
    }
    EndRow();
}

void Sheet::Write(ColumnNames names) {
    constexpr int a4 = 9, a3 = 8, a2 = 66;  // as workbooks number them
    constexpr double a4Side = 842, a3Side = 1191, a2Side = 1684;
    const PageLayout page = pageFor(estimatedNeeds(table, cellMargins), a2Side);
    archive.Write(sheetStart);
    if (names == ColumnNames::first) archive.Write(frozenNames);
    WriteColumns(page);
    archive.Write("<sheetData>");
    if (names == ColumnNames::first) WriteNames();
    for (const std::size_t source : table.rows) {
        for (std::size_t column = 0; column < table.columns.size(); column++) Add(column, source);
        EndRow();
    }
    const double side = std::max(page.width, page.height);
    const int paper = side > a3Side ? a2 : side > a4Side ? a3 : a4;
    archive.Write(
        "</sheetData>\n<printOptions gridLines=\"1\"/>\n"
        "<pageMargins left=\"0.6\" right=\"0.6\" top=\"0.6\" bottom=\"0.6\" header=\"0.3\" footer=\"0.3\"/>\n"
        "<pageSetup paperSize=\"" +
        std::to_string(paper) + "\" fitToHeight=\"0\" orientation=\"" +
        (page.IsLying() ? "landscape" : "portrait") +
        "\"/>\n"
        "<headerFooter><oddFooter>&amp;CPage &amp;P</oddFooter></headerFooter>\n</worksheet>");
}

}  // namespace

void exportAsWorkbook(const std::string& path, const ExportTable& table, ColumnNames names) {
    constexpr std::size_t mostRows = 1048575;  // beside the names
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
    archive.BeginFile("xl/sheet.xml");
    Sheet sheet(archive, table);
    sheet.Write(names);
    add("xl/styles.xml", sheet.StylesText());
    archive.Finish();
}

}  // namespace reporting
