#include "reporting/documents/exports/rtf_export.h"

#include <algorithm>

#include "reporting/documents/exports/rtf_styles.h"
#include "reporting/documents/exports/rtf_text.h"

namespace reporting {

namespace {

// Lengths are in twentieths of a point; the page is A4.
constexpr int shortSide = 11906, longSide = 16838, margin = 1134;
constexpr std::size_t mostColumnsUpright = 6;

// How a row begins: the look of its cells, and the place where each ends.
std::string startOfRow(const ExportTable& table, int width, bool isHeading, RtfStyles& styles) {
    std::string text = isHeading ? "\\trowd\\trhdr\\trgaph80" : "\\trowd\\trgaph80";
    std::size_t count = table.columns.size();
    for (std::size_t column = 1; column <= count; ++column) {
        text += styles.CellWords(isHeading ? ObjectFormat() : table.columns[column - 1]->format) + "\\cellx" +
                std::to_string(static_cast<std::size_t>(width) * column / count);
    }
    return text + "\r\n";
}

// How a table looks. It is made for all tables first, since fonts and colours stand at the start of the file.
struct TableLook {
    std::string headingStart, rowStart;
    std::vector<std::string> cellStarts, cellEnds;
};

TableLook lookOf(const ExportTable& table, int width, RtfStyles& styles) {
    TableLook look{startOfRow(table, width, true, styles), startOfRow(table, width, false, styles), {}, {}};
    for (const ResultColumn* column : table.columns) {
        std::string letters = styles.LetterWords(column->format);
        look.cellStarts.push_back("\\intbl" + styles.ParagraphWords(*column) +
                                  (letters.empty() ? "" : '{' + letters + ' '));
        look.cellEnds.push_back(letters.empty() ? "\\cell " : "}\\cell ");
    }
    return look;
}

void writeTable(std::ostream& output, const ExportTable& table, const TableLook& look) {
    output << "\\pard{\\b\\fs32 " << escapedRtf(table.title) << "\\par}\r\n";
    if (table.columns.empty()) return;
    output << look.headingStart;
    for (const ResultColumn* column : table.columns)
        output << "\\intbl{\\b " << escapedRtf(column->Name()) << "}\\cell ";
    output << "\\row\r\n";
    for (std::size_t row : table.rows) {
        output << look.rowStart;
        for (std::size_t column = 0; column < table.columns.size(); ++column)
            output << look.cellStarts[column] << escapedRtf(table.ShownText(column, row))
                   << look.cellEnds[column];
        output << "\\row\r\n";
    }
    output << "\\pard\\par\r\n";
}

}  // namespace

void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables) {
    auto fits = [](const ExportTable& table) { return table.columns.size() <= mostColumnsUpright; };
    bool isUpright = std::ranges::all_of(tables, fits);
    int pageWidth = isUpright ? shortSide : longSide;
    RtfStyles styles;
    std::vector<TableLook> looks;
    for (const ExportTable& table : tables) looks.push_back(lookOf(table, pageWidth - 2 * margin, styles));
    output << "{\\rtf1\\ansi\\ansicpg1252\\deff0" + styles.Tables() + "\r\n\\paperw" +
                  std::to_string(pageWidth) + "\\paperh" + std::to_string(isUpright ? longSide : shortSide) +
                  (isUpright ? "" : "\\landscape") + "\\margl" + std::to_string(margin) + "\\margr" +
                  std::to_string(margin) + "\\f0\\fs20\r\n";
    for (std::size_t i = 0; i < tables.size(); ++i) {
        if (i > 0) output << "\\page\r\n";
        writeTable(output, tables[i], looks[i]);
    }
    output << "}\r\n";
}

}  // namespace reporting
