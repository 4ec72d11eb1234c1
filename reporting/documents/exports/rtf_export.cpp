#include "reporting/documents/exports/rtf_export.h"

#include <algorithm>
#include <cmath>

#include "reporting/documents/exports/page_layout.h"
#include "reporting/documents/exports/rtf_styles.h"
#include "reporting/documents/exports/rtf_text.h"

namespace reporting {

namespace {

constexpr double besideText = 3, aboveText = 1;  // margins of a cell, in points

std::string inTwips(double points) {
    constexpr double perPoint = 20;
    return std::to_string(std::lround(points * perPoint));
}

// How a table looks. It is made for all tables first, since fonts and colours stand at the start of the file.
struct TableLook {
    PageLayout page;
    std::string nameCells, valueCells;                // of a row
    std::vector<std::string> letterStarts, cellEnds;  // of each column

    TableLook(const ExportTable& table, RtfStyles& styles);
};

PageLayout layOut(const ExportTable& table) {
    constexpr double longestSide = 1584;  // which word processors know
    return pageFor(estimatedNeeds(table, 2 * besideText), longestSide);
}

TableLook::TableLook(const ExportTable& table, RtfStyles& styles) : page(layOut(table)) {
    const std::string above = inTwips(aboveText * page.zoom);
    nameCells = valueCells = "\\trgaph" + inTwips(besideText * page.zoom) + "\\trpaddt" + above +
                             "\\trpaddft3\\trpaddb" + above + "\\trpaddfb3";
    double end = 0;
    for (std::size_t i = 0; i < table.columns.size(); i++) {
        const ObjectFormat& format = table.columns[i]->format;
        end += page.columns[i];
        nameCells += styles.CellWords(nameFormat, page.zoom) + "\\cellx" + inTwips(end);
        valueCells += styles.CellWords(format, page.zoom) + "\\cellx" + inTwips(end);
        const std::string letters = styles.LetterWords(format, page.zoom);
        letterStarts.push_back(letters.empty() ? "" : '{' + letters + ' ');
        cellEnds.push_back(letters.empty() ? "\\cell " : "}\\cell ");
    }
}

// Scripts such as Arabic have a size of their own.
std::string lettersOf(double size) {
    const std::string halfPoints = inHalfPoints(size);
    return "\\plain\\rtlch\\af0\\afs" + halfPoints + "\\ltrch\\f0\\fs" + halfPoints + ' ';
}

std::string rowOfNames(const ExportTable& table, const TableLook& look) {
    if (table.columns.empty()) return "";
    std::string row = lettersOf(usualLetterSize * look.page.zoom) + "\\trowd\\trkeep" + look.nameCells;
    for (const ResultColumn* column : table.columns)
        row += RtfStyles::ParagraphWords(*column, column->Name()) + "{\\b " + escapedRtf(column->Name()) +
               "}\\cell ";
    return row + "\\row\r\n";
}

constexpr const char* thinLine = "{\\pard\\sl-20\\slmult0\\fs2\\par}\r\n";  // which ends a table

// The names of columns stand in the heads of the next pages: where a row itself says that it is to be
// repeated, some word processors don't do it.
void beginPages(std::ostream& output, const ExportTable& table, const TableLook& look) {
    constexpr double footSize = 8;
    const PageLayout& page = look.page;
    const std::string margin = inTwips(PageLayout::margin),
                      foot = "\\pard\\tqc\\tx" + inTwips(page.Room() / 2) + lettersOf(footSize),
                      number = "\\tab Page \\chpgn\\par}\r\n";
    output << "\\sectd\\pgwsxn" << inTwips(page.width) << "\\pghsxn" << inTwips(page.height)
           << (page.IsLying() ? "\\lndscpsxn" : "") << "\\marglsxn" << margin << "\\margrsxn" << margin
           << "\\margtsxn" << margin << "\\margbsxn" << margin << "\\headery" << margin << "\\footery"
           << inTwips(PageLayout::margin / 2) << "\r\n\\titlepg{\\header " << rowOfNames(table, look)
           << thinLine << "}\r\n{\\footerf " << foot << number << "{\\footer " << foot
           << escapedRtf(table.title) << number;
}

void writeTable(std::ostream& output, const ExportTable& table, const TableLook& look) {
    constexpr double titleSize = 16, gapBelowTitle = 4;
    output << "\\pard\\sa" << inTwips(gapBelowTitle) << "{\\b\\fs" << inHalfPoints(titleSize) << ' '
           << escapedRtf(table.title) << "\\par}\r\n"
           << rowOfNames(table, look);
    constexpr std::size_t mostRows = 500;  // of one table: for longer ones, word processors need many minutes
    std::size_t written = 0;
    for (const std::size_t row : table.rows) {
        if (written > 0 && written % mostRows == 0) output << thinLine;
        written++;
        output << "\\trowd\\trkeep" << look.valueCells;
        for (std::size_t i = 0; i < table.columns.size(); i++) {
            const std::string text = table.ShownText(i, row);
            output << RtfStyles::ParagraphWords(*table.columns[i], text) << look.letterStarts[i]
                   << escapedRtf(text) << look.cellEnds[i];
        }
        output << "\\row\r\n";
    }
    output << thinLine;  // else a full page would have a blank one behind it
}

}  // namespace

void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables) {
    RtfStyles styles;
    std::vector<TableLook> looks;
    for (const ExportTable& table : tables) looks.emplace_back(table, styles);
    output << "{\\rtf1\\ansi\\ansicpg1252\\deff0" << styles.Tables() << "\r\n";
    for (std::size_t i = 0; i < tables.size(); i++) {
        output << (i > 0 ? "\\sect" : "");
        beginPages(output, tables[i], looks[i]);
        writeTable(output, tables[i], looks[i]);
    }
    output << "}\r\n";
}

}  // namespace reporting
