#include "reporting/documents/exports/rtf_export.h"

#include <algorithm>

#include "reporting/documents/exports/rtf_styles.h"
#include "reporting/documents/exports/rtf_text.h"

namespace mavik {

namespace {

// Lengths are in twentieths of a point; the page is A4.
constexpr int shortSide = 11906, longSide = 16838, margin = 1134;
constexpr std::size_t mostColumnsUpright = 6;

// How a row begins: the look of its cells, and the place where each ends.
std::string RowStart(const ExportTable& table, int width, bool isHeading, RtfStyles& styles) {
    std::string text = isHeading ? "\\trowd\\trhdr\\trgaph80" : "\\trowd\\trgaph80";
    std::size_t count = table.columns.size();
    for (std::size_t column = 1; column <= count; ++column) {
        text += styles.CellWords(isHeading ? ObjectFormat() : table.columns[column - 1]->format) + "\\cellx" +
                std::to_string(static_cast<std::size_t>(width) * column / count);
    }
    return text + "\r\n";
}

std::string TableText(const ExportTable& table, int width, RtfStyles& styles) {
    std::string text = "\\pard{\\b\\fs32 " + escapedRtf(table.title) + "\\par}\r\n";
    if (table.columns.empty()) return text;
    text += RowStart(table, width, true, styles);
    for (const ResultColumn* column : table.columns)
        text += "\\intbl{\\b " + escapedRtf(column->Name()) + "}\\cell ";
    text += "\\row\r\n";
    std::string rowStart = RowStart(table, width, false, styles);
    std::vector<std::string> cellStarts, cellEnds;
    for (const ResultColumn* column : table.columns) {
        std::string letters = styles.LetterWords(column->format);
        cellStarts.push_back("\\intbl" + styles.ParagraphWords(*column) +
                             (letters.empty() ? "" : '{' + letters + ' '));
        cellEnds.push_back(letters.empty() ? "\\cell " : "}\\cell ");
    }
    for (std::size_t row : table.rows) {
        text += rowStart;
        for (std::size_t column = 0; column < table.columns.size(); ++column)
            text += cellStarts[column] + escapedRtf(table.ShownText(column, row)) + cellEnds[column];
        text += "\\row\r\n";
    }
    return text + "\\pard\\par\r\n";
}

}  // namespace

std::string exportAsRtf(const std::vector<ExportTable>& tables) {
    auto fits = [](const ExportTable& table) { return table.columns.size() <= mostColumnsUpright; };
    bool isUpright = std::ranges::all_of(tables, fits);
    int pageWidth = isUpright ? shortSide : longSide;
    RtfStyles styles;
    std::string text;
    for (const ExportTable& table : tables) {
        if (&table != tables.data()) text += "\\page\r\n";
        text += TableText(table, pageWidth - 2 * margin, styles);
    }
    return "{\\rtf1\\ansi\\ansicpg1252\\deff0" + styles.Tables() + "\r\n\\paperw" +
           std::to_string(pageWidth) + "\\paperh" + std::to_string(isUpright ? longSide : shortSide) +
           (isUpright ? "" : "\\landscape") + "\\margl" + std::to_string(margin) + "\\margr" +
           std::to_string(margin) + "\\f0\\fs20\r\n" + text + "}\r\n";
}

}  // namespace mavik
