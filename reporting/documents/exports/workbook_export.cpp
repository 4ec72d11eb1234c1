#include "reporting/documents/exports/workbook_export.h"

#include <stdexcept>
#include <utility>

#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/zip_archive.h"

namespace mavik {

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

// How cells look, by their places in cellXfs.
enum Style { plain, date, dateAndTime, timeAlone, heading };
constexpr const char* styles = R"(<?xml version="1.0" encoding="UTF-8"?>
<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">
<numFmts count="3">
    <numFmt numFmtId="164" formatCode="yyyy\-mm\-dd"/>
    <numFmt numFmtId="165" formatCode="yyyy\-mm\-dd\ hh:mm:ss"/>
    <numFmt numFmtId="166" formatCode="hh:mm:ss"/>
</numFmts>
<fonts count="2">
    <font><sz val="11"/><name val="Arial"/></font>
    <font><b/><sz val="11"/><name val="Arial"/></font>
</fonts>
<fills count="2">
    <fill><patternFill patternType="none"/></fill>
    <fill><patternFill patternType="gray125"/></fill>
</fills>
<borders count="1"><border/></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
<cellXfs count="5">
    <xf/>
    <xf numFmtId="164" applyNumberFormat="1"/>
    <xf numFmtId="165" applyNumberFormat="1"/>
    <xf numFmtId="166" applyNumberFormat="1"/>
    <xf fontId="1" applyFont="1"/>
</cellXfs>
</styleSheet>)";

constexpr const char* workbookStart = R"(<?xml version="1.0" encoding="UTF-8"?>
<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"
    xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">
<sheets><sheet sheetId="1" r:id="rId1" name=")";
constexpr const char* workbookEnd = "\"/></sheets>\n</workbook>";

constexpr const char* sheetStart = R"(<?xml version="1.0" encoding="UTF-8"?>
<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">
<sheetFormatPr defaultRowHeight="15" defaultColWidth="16"/>
<sheetData>)";
constexpr const char* sheetEnd = "</sheetData>\n</worksheet>";

std::string Workbook(const std::string& title) {
    constexpr std::size_t longestName = 31;
    std::string name;
    std::size_t letters = 0;
    for (char c : title) {
        if (std::string_view("[]:*?/\\'").find(c) != std::string_view::npos) c = ' ';
        if ((c & 0xc0) != 0x80 && ++letters > longestName) break;
        name += c;
    }
    return workbookStart + escapedMarkup(name.empty() ? "Data" : name) + workbookEnd;
}

// "A" to "Z", then "AA".
std::string ColumnLetters(std::size_t column) {
    std::string letters(1, static_cast<char>('A' + column % 26));
    return column < 26 ? letters : ColumnLetters(column / 26 - 1) + letters;
}

class Sheet {
public:
    void BeginRow() {
        text += "<row r=\"" + std::to_string(++row) + "\">";
        column = 0;
    }
    void EndRow() { text += "</row>"; }

    void AddText(const std::string& value, Style style) {
        BeginCell(style);
        text += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + escapedMarkup(value) + "</t></is></c>";
    }
    void AddNumber(const std::string& number, Style style) {
        BeginCell(style);
        text += "><v>" + number + "</v></c>";
    }
    void Add(const Value& value);

    std::string Text() && { return std::move(text) + sheetEnd; }

private:
    void BeginCell(Style style) {
        text += "<c r=\"" + ColumnLetters(column++) + std::to_string(row) + "\" s=\"" +
                std::to_string(style) + '"';
    }

    std::string text = sheetStart;
    std::size_t row = 0, column = 0;
};

void Sheet::Add(const Value& value) {
    if (isMissing(value)) {
        column++;
        return;
    }
    if (const auto* words = std::get_if<std::string>(&value)) return AddText(*words, plain);
    const auto* moment = std::get_if<DateTime>(&value);
    if (!moment) return AddNumber(toText(value), plain);
    constexpr DateTime firstDay{1900, 3, 1};  // spreadsheets disagree about those before
    if (*moment < firstDay && !moment->IsTimeAlone()) return AddText(toText(value), plain);
    AddNumber(toText(toSerial(*moment)), moment->IsTimeAlone() ? timeAlone
                                         : moment->HasTime()   ? dateAndTime
                                                               : date);
}

std::string SheetOf(const ExportTable& table, ColumnNames names) {
    Sheet sheet;
    if (names == ColumnNames::first) {
        sheet.BeginRow();
        for (const ResultColumn* column : table.columns) sheet.AddText(column->Name(), heading);
        sheet.EndRow();
    }
    for (std::size_t row : table.rows) {
        sheet.BeginRow();
        for (const ResultColumn* column : table.columns) sheet.Add(column->At(row));
        sheet.EndRow();
    }
    return std::move(sheet).Text();
}

}  // namespace

std::string exportAsWorkbook(const ExportTable& table, ColumnNames names) {
    constexpr std::size_t mostRows = 1048575;  // beside the names
    if (table.rows.size() > mostRows) throw std::length_error("A sheet can't have more than 1048576 rows.");
    ZipArchive archive;
    archive.Add("[Content_Types].xml", contentTypes);
    archive.Add("_rels/.rels", packageLinks);
    archive.Add("xl/_rels/workbook.xml.rels", workbookLinks);
    archive.Add("xl/workbook.xml", Workbook(table.title));
    archive.Add("xl/styles.xml", styles);
    archive.Add("xl/sheet.xml", SheetOf(table, names));
    return archive.Finish();
}

}  // namespace mavik
