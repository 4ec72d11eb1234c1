#include "reporting/documents/exports/workbook_export.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/sheet_layout.h"
#include "reporting/documents/exports/spreadsheet_days.h"
#include "reporting/documents/exports/workbook_format.h"
#include "reporting/documents/exports/zip_archive.h"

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
constexpr const char* fillsAndBorders = R"(<fills count="2">
    <fill><patternFill patternType="none"/></fill>
    <fill><patternFill patternType="gray125"/></fill>
</fills>
<borders count="1"><border/></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
)";

enum class Side { usual, left, right };

struct Style {
    std::string format = {};  // empty: as the program shows values
    Side side = Side::usual;
    bool isBold = false, wraps = false, isTurned = false;
    int letterSize = CellText::usualSize;

    bool operator==(const Style&) const = default;
};

// Names, which are bold, stand just above the values.
std::string alignment(const Style& style) {
    constexpr std::string_view sides[] = {"", " horizontal=\"left\"", " horizontal=\"right\""};
    return std::string("<alignment vertical=") + (style.isBold ? "\"bottom\"" : "\"top\"") +
           std::string(style.wraps ? " wrapText=\"1\"" : "") +
           (style.isTurned ? " textRotation=\"90\"" : "") + std::string(sides[std::size_t(style.side)]) +
           (style.side == Side::usual ? "/>" : " indent=\"1\"/>");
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

// LibreOffice forgets the indent of a number that only its format tells from the one before, and not its
// font: each style says that Arial belongs to another family, which no program looks at.
std::string Styles::Text() const {
    constexpr std::size_t firstOwnFormat = 164, families = 6;
    std::string formats, fonts, cells;
    for (std::size_t number = 0; number < all.size(); number++) {
        const Style& style = all[number];
        std::string id = std::to_string(style.format.empty() ? 0 : firstOwnFormat + number);
        if (!style.format.empty())
            formats +=
                "<numFmt numFmtId=\"" + id + "\" formatCode=\"" + escapedMarkup(style.format) + "\"/>\n";
        fonts += std::string("<font>") + (style.isBold ? "<b/>" : "") + "<sz val=\"" +
                 std::to_string(style.letterSize) + "\"/><name val=\"Arial\"/><family val=\"" +
                 std::to_string(number % families) + "\"/></font>\n";
        cells += "<xf numFmtId=\"" + id + "\" fontId=\"" + std::to_string(number) +
                 "\" applyNumberFormat=\"1\" applyFont=\"1\" applyAlignment=\"1\">" + alignment(style) +
                 "</xf>\n";
    }
    if (!formats.empty()) formats = "<numFmts>\n" + formats + "</numFmts>\n";
    const std::string count = " count=\"" + std::to_string(all.size()) + "\">\n";
    return stylesStart + formats + "<fonts" + count + fonts + "</fonts>\n" + fillsAndBorders + "<cellXfs" +
           count + cells + "</cellXfs>\n</styleSheet>";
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

// What stays in sight as one scrolls.
std::string frozenNames(bool isFirstColumnFrozen) {
    return std::string("<sheetViews><sheetView workbookViewId=\"0\"><pane ") +
           (isFirstColumnFrozen ? R"(xSplit="1" ySplit="1" topLeftCell="B2" activePane="bottomRight")"
                                : R"(ySplit="1" topLeftCell="A2" activePane="bottomLeft")") +
           " state=\"frozen\"/></sheetView></sheetViews>\n";
}

std::string sheetName(const std::string& title) {
    constexpr std::size_t longestName = 31;
    std::string name;
    std::size_t letters = 0;  // in UTF-16
    for (char c : title) {
        if (std::string_view("[]:*?/\\'").find(c) != std::string_view::npos) c = ' ';
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xc0) != 0x80) letters += byte < 0xf0 ? 1 : 2;
        if (letters > longestName) break;
        name += c;
    }
    name = escapedMarkup(name);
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
    Style text = {};
    std::size_t number = 0, date = 0, dateAndTime = 0, timeAlone = 0;  // styles
    bool hasLongNumbers = false;
    bool hasFractions = false;  // of seconds, in dates without a format of their own
};

// As spreadsheets count them: some need two places.
std::size_t letterCount(std::string_view text) {
    std::size_t count = 0;
    for (char c : text) {
        auto byte = static_cast<unsigned char>(c);
        if (byte < 0x80 || byte >= 0xc0) count += byte >= 0xf0 ? 2 : 1;
    }
    return count;
}

class Sheet {
public:
    Sheet(ZipArchive& file, const ExportTable& rows) : archive(file), table(rows), layout(rows) {}

    void Write(ColumnNames names);
    std::string StylesText() const { return styles.Text(); }

private:
    ColumnLook LookOf(std::size_t column);
    void WriteColumns();
    void WriteNames();
    void WriteRow(std::size_t source);
    void Add(std::size_t column, std::size_t source);
    void AddText(std::size_t column, const std::string& value, const Style& style) {
        AddText(column, value, style, layout.Place(value, column));
    }
    void AddText(std::size_t column, const std::string& value, Style style, const CellText& place);
    void AddNumber(std::size_t column, const std::string& number, std::size_t style) {
        BeginCell(column, style);
        cells += "><v>" + number + "</v></c>";
    }
    void BeginCell(std::size_t column, std::size_t style) {
        cells += "<c r=\"" + letters[column] + std::to_string(row) + "\" s=\"" + std::to_string(style) + '"';
    }
    void BeginRow() {
        row++;
        height = SheetLayout::lowestRow;
        cells.clear();
    }
    // Not every program makes a row as high as its texts. Those that do go on with it as texts change.
    void EndRow() {
        archive.Write("<row r=\"" + std::to_string(row) + "\" ht=\"" + toText(height) + "\">" + cells +
                      "</row>");
    }

    ZipArchive& archive;
    const ExportTable& table;
    SheetLayout layout;
    Styles styles;
    std::vector<ColumnLook> looks;
    std::vector<std::string> letters;  // names of columns in places
    std::string cells;                 // of a row
    std::size_t row = 0;
    double height = 0;
};

ColumnLook Sheet::LookOf(std::size_t column) {
    const ValueType type = table.columns[column]->Type();
    ColumnLook look{.hasLongNumbers = table.HasLongNumbers(column)};
    look.text.side = type == ValueType::text || look.hasLongNumbers ? Side::left : Side::right;
    if (look.text.side == Side::left) return look;
    const std::string format = workbookFormat(table.FormatOf(column)).value_or("");
    auto styleFor = [&](const char* usual) {
        return styles.NumberOf({.format = format.empty() ? usual : format, .side = Side::right});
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

// Spreadsheets keep what XML has no place for as _x0001_, and read _x0041_ as A.
std::string cellText(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEFabcdef";
    std::string kept;
    for (std::size_t place = 0; place < text.size(); ++place) {
        const std::string_view rest = text.substr(place);
        const char c = rest.front();
        if (const std::size_t unfit = unfitForXml(rest)) {
            char code[8];
            std::snprintf(code, sizeof code, "_x%04X_", unfit == 1 ? c : rest[2] == '\xbe' ? 0xfffe : 0xffff);
            kept += code;
            place += unfit - 1;
        } else if (rest.starts_with("_x") && rest.find_first_not_of(digits, 2) == 6 && rest[6] == '_') {
            kept += "_x005F_";
        } else {
            kept += c;
        }
    }
    return escapedMarkup(kept);
}

void Sheet::AddText(std::size_t column, const std::string& value, Style style, const CellText& place) {
    height = std::max(height, place.height);
    style.wraps = place.height > SheetLayout::lowestRow;
    style.letterSize = place.letterSize;
    BeginCell(column, styles.NumberOf(style));
    cells += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + cellText(value) + "</t></is></c>";
}

void Sheet::Add(std::size_t column, std::size_t source) {
    Value value = table.columns[column]->At(source);
    if (isMissing(value)) return;
    const ColumnLook& look = looks[column];
    if (look.hasLongNumbers) return AddText(column, writtenValue(*table.columns[column], source), look.text);
    if (std::holds_alternative<std::string>(value)) {
        constexpr std::size_t longest = 32767;  // with more, the file counts as damaged
        std::string shown = table.ShownText(column, source);
        if (shown.size() > longest && letterCount(shown) > longest)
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

void Sheet::WriteColumns() {
    std::string text;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        looks.push_back(LookOf(column));
        letters.push_back(columnLetters(column));
        const std::string number = std::to_string(column + 1);
        text += "<col min=\"" + number + "\" max=\"" + number + "\" width=\"" +
                toText(layout.WidthOf(column)) + "\" customWidth=\"1\"/>";
    }
    if (!text.empty()) archive.Write("<cols>" + text + "</cols>\n");
}

void Sheet::WriteNames() {
    BeginRow();
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        Style style = looks[column].text;
        style.isBold = true;
        style.isTurned = layout.IsNameUpright(column);
        const std::string& name = table.columns[column]->Name();
        AddText(column, name, style, layout.PlaceName(name, column));
    }
    EndRow();
}

void Sheet::WriteRow(std::size_t source) {
    BeginRow();
    for (std::size_t column = 0; column < table.columns.size(); column++) Add(column, source);
    EndRow();
}

void Sheet::Write(ColumnNames names) {
    archive.Write(sheetStart);
    if (names == ColumnNames::first) archive.Write(frozenNames(layout.NeedsFirstColumn()));
    WriteColumns();
    archive.Write("<sheetData>");
    if (names == ColumnNames::first) WriteNames();
    for (std::size_t source : table.rows) WriteRow(source);
    archive.Write(
        "</sheetData>\n<printOptions gridLines=\"1\"/>\n"
        "<pageMargins left=\"0.6\" right=\"0.6\" top=\"0.6\" bottom=\"0.6\" header=\"0.3\" footer=\"0.3\"/>\n"
        "<pageSetup paperSize=\"" +
        std::to_string(layout.Paper()) + "\" fitToHeight=\"" + std::to_string(layout.MostSheets()) +
        "\" orientation=\"" + (layout.IsUpright() ? "portrait" : "landscape") +
        "\"/>\n"
        "<headerFooter><oddFooter>&amp;CPage &amp;P</oddFooter></headerFooter>\n</worksheet>");
}

}  // namespace

void exportAsWorkbook(std::ostream& output, const ExportTable& table, ColumnNames names) {
    constexpr std::size_t mostRows = 1048575;  // beside the names
    if (table.rows.size() > mostRows) throw std::length_error("A sheet can't have more than 1048576 rows.");
    ZipArchive archive(output);
    archive.Add("[Content_Types].xml", contentTypes);
    archive.Add("_rels/.rels", packageLinks);
    archive.Add("xl/_rels/workbook.xml.rels", workbookLinks);
    archive.Add("xl/workbook.xml", workbook(table.title, names));
    archive.BeginFile("xl/sheet.xml");
    Sheet sheet(archive, table);
    sheet.Write(names);
    archive.EndFile();
    archive.Add("xl/styles.xml", sheet.StylesText());
    archive.Finish();
}

}  // namespace reporting
