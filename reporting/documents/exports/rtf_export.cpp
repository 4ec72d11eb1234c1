#include "reporting/documents/exports/rtf_export.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "reporting/documents/exports/last_page.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/page_count.h"
#include "reporting/documents/exports/rtf_styles.h"
#include "reporting/documents/exports/rtf_text.h"
#include "reporting/documents/exports/text_direction.h"
#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/upright_names.h"
#include "reporting/documents/exports/word_breaks.h"

namespace reporting {

namespace {

// Lengths are in twentieths of a point; the page is A4.
constexpr int shortSide = 11906, longSide = 16838, margin = 850, cellMargin = 80, marginAbove = 20,
              perPoint = 20;
constexpr double letterSize = 9, titleSize = 16, footSize = 8, gapBelowTitle = 80;
constexpr double aroundUprightName = 1.4 * letterSize;
constexpr double longestSide = 31680;  // which word processors know: A2 has narrower margins

std::string inTwips(double length) {
    return std::to_string(std::lround(length));
}

// How a table looks. It is made for all tables first, since fonts and colours stand at the start of the file.
struct TableLook {
    std::string headingCells, rowCells, letters;
    std::vector<std::string> letterStarts = {}, cellEnds = {};
    std::vector<double> letterSizes = {}, rooms = {};  // before the zoom, as the height below
    std::vector<bool> areWordsWhole = {}, areNamesUpright = {}, haveTicks = {};
    double uprightLine = 0;      // of names, in letters' heights
    double highestTogether = 0;  // of rows that stay on one page
};

// Word processors don't know how high a row gets by names that stand upright.
double heightOfUprightNames(const ExportTable& table, const PageColumns& page) {
    double longest = 0;
    for (std::size_t column = 0; column < table.columns.size(); ++column)
        if (page.areNamesUpright[column])
            longest = std::max(longest, lengthOfUprightName(table.columns[column]->Name(), page.uprightLine));
    return longest > 0 ? longest * letterSize + aroundUprightName : 0;
}

// The look of the cells of a row, and the place where each ends.
std::string cellsOfRow(const ExportTable& table, const PageColumns& page, bool isHeading, RtfStyles& styles) {
    const std::string above = inTwips(marginAbove * page.marginAbove * page.zoom);
    std::string text = "\\trgaph" + inTwips(cellMargin * page.zoom) + "\\trpaddt" + above +
                       "\\trpaddft3\\trpaddb" + above + "\\trpaddfb3";
    const double names = isHeading ? heightOfUprightNames(table, page) : 0;
    if (names > 0) text += "\\trrh" + inTwips(names * page.zoom * perPoint);
    double end = 0;
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        end += std::ceil(page.widths[column] * page.zoom * perPoint) + 1;  // margins may be rounded up
        text += styles.CellWords(isHeading ? ObjectFormat() : table.columns[column]->format, page.zoom);
        if (names > 0) text += page.areNamesUpright[column] ? "\\clvertalc\\cltxbtlr" : "\\clvertalb";
        text += "\\cellx" + inTwips(end);
    }
    return text + "\r\n";
}

// Scripts such as Arabic have a size of their own.
std::string lettersOf(double size) {
    const std::string halfPoints = inHalfPoints(size);
    return "\\plain\\rtlch\\af0\\afs" + halfPoints + "\\ltrch\\f0\\fs" + halfPoints + ' ';
}

TableLook lookOf(const ExportTable& table, const PageColumns& page, RtfStyles& styles) {
    TableLook look{cellsOfRow(table, page, true, styles), cellsOfRow(table, page, false, styles),
                   lettersOf(letterSize * page.zoom)};
    for (const ResultColumn* column : table.columns) {
        std::string letters = styles.LetterWords(column->format, page.zoom);
        look.letterStarts.push_back(letters.empty() ? "" : '{' + letters + ' ');
        look.cellEnds.push_back(letters.empty() ? "\\cell " : "}\\cell ");
        look.letterSizes.push_back(double(column->format.fontSize.value_or(letterSize)));
        look.rooms.push_back(page.widths[look.rooms.size()] - 2.0 * cellMargin / perPoint);
    }
    look.areWordsWhole = page.areWordsWhole;
    look.areNamesUpright = page.areNamesUpright;
    look.uprightLine = page.uprightLine;
    for (std::size_t column = 0; column < table.columns.size(); column++)
        look.haveTicks.push_back(table.HasTicks(column));
    const int side = page.isUpright ? longSide : shortSide;
    look.highestTogether = mostEmpty * (side - 2 * margin) / perPoint * page.sheet / page.zoom;
    return look;
}

// Whoever copies or searches for an address finds it as it is where it fits on a line.
std::string cellText(const ExportTable& table, const TableLook& look, std::size_t column,
                     const std::string& text) {
    if (look.areWordsWhole[column]) return escapedRtf(text);
    const bool isBold = table.columns[column]->format.isBold == true;
    return escapedRtf(textWithBreaks(text, look.rooms[column] / look.letterSizes[column], isBold));
}

double heightOf(const std::string& text, double size, double room) {
    constexpr double lineHeight = 1.15;
    return (std::ceil(textWidth(text) * size / room) + double(std::ranges::count(text, '\n'))) * size *
           lineHeight;
}

void writeRow(std::ostream& output, const ExportTable& table, const TableLook& look, std::size_t row) {
    std::string cells;
    double height = 0;
    for (std::size_t i = 0; i < table.columns.size(); ++i) {
        const ResultColumn& column = *table.columns[i];
        const std::string text = table.ShownText(i, row);
        if (column.Type() == ValueType::text)
            height = std::max(height, heightOf(text, look.letterSizes[i], look.rooms[i]));
        cells += RtfStyles::ParagraphWords(column, text, look.haveTicks[i]) + look.letterStarts[i] +
                 cellText(table, look, i, text) + look.cellEnds[i];
    }
    output << (height > look.highestTogether ? "\\trowd" : "\\trowd\\trkeep") << look.rowCells << cells
           << "\\row\r\n";
}

// Whoever copies or searches for a name finds it as it is, unless lines may have to end within it.
std::string headingText(const std::string& name, double room) {
    constexpr double rounding = 0.5;
    const bool fits = textWidth(name, true) * letterSize <= room + rounding;
    return escapedRtf(fits ? name : nameWithBreaks(name, zeroWidthBlank));
}

std::string headingRow(const ExportTable& table, const TableLook& look) {
    if (table.columns.empty()) return "";
    std::string row = look.letters + "\\trowd\\trkeep" + look.headingCells;
    for (std::size_t i = 0; i < table.columns.size(); ++i) {
        const ResultColumn& column = *table.columns[i];
        const bool isUpright = look.areNamesUpright[i];
        row += RtfStyles::ParagraphWords(column, column.Name(), look.haveTicks[i]) +
               (isUpright ? "\\ql " : "") + "{\\b " +
               headingText(column.Name(), isUpright ? look.uprightLine * letterSize : look.rooms[i]) +
               "}\\cell ";
    }
    return row + "\\row\r\n";
}

constexpr const char* thinLine = "{\\pard\\sl-20\\slmult0\\fs2\\par}\r\n";  // which ends a table

// The names of columns stand on all pages. Where the row itself says that it is to be repeated, some word
// processors don't do it.
std::string headingOfNextPages(const ExportTable& table, const TableLook& look) {
    return "\\titlepg{\\header " + headingRow(table, look) + thinLine + "}\r\n";
}

// Its number, and which report it belongs to if that doesn't stand above.
std::string feetOfPages(const ExportTable& table, const PageColumns& page) {
    const int side = page.isUpright ? shortSide : longSide;
    const std::string start = "\\pard\\tqc\\tx" + inTwips((side - 2 * margin) / 2.0 * page.sheet) +
                              lettersOf(footSize * page.sheet),
                      number = "\\tab Page \\chpgn\\par}\r\n";
    return "\\footery" + inTwips(margin / 2.0 * page.sheet) + "{\\footerf " + start + number + "{\\footer " +
           start + escapedRtf(table.title) + number;
}

void writeTable(std::ostream& output, const ExportTable& table, const TableLook& look, double sheet) {
    output << (isRightToLeft(table.title) ? "\\pard\\rtlpar\\qr" : "\\pard") << "\\sa"
           << inTwips(gapBelowTitle * sheet) << "{\\b\\fs" << inHalfPoints(titleSize * sheet) << ' '
           << escapedRtf(table.title) << "\\par}\r\n";
    if (table.columns.empty()) return;
    output << headingRow(table, look);
    constexpr std::size_t mostRows = 500;  // of one table: for longer ones, word processors need many minutes
    for (std::size_t i = 0; i < table.rows.size(); ++i) {
        if (i > 0 && i % mostRows == 0) output << thinLine;
        writeRow(output, table, look, table.rows[i]);
    }
    output << "\\pard\\sl-20\\slmult0\\fs2\\par\r\n";  // else a full page would have a blank one behind it
}

PageCount pageCount(const ExportTable& table) {
    constexpr double unsure = 0.015, titleHeight = 1.15 * titleSize + double(gapBelowTitle) / perPoint,
                     border = 0.5;
    return PageCount(table, {.shortSide = double(shortSide - 2 * margin) / perPoint,
                             .longSide = double(longSide - 2 * margin) / perPoint,
                             .title = titleHeight,
                             .letters = letterSize,
                             .besideText = double(cellMargin) / perPoint,
                             .aboveText = double(marginAbove) / perPoint,
                             .border = border,
                             .aroundUprightName = aroundUprightName,
                             .unsure = unsure,
                             .lineMayTake = 1,
                             .lineMayEnd = endOfOtherPart,
                             .printedLetters = [](double size) { return halfPointsOf(size) / 2.0; }});
}

PageColumns layOut(const ExportTable& table) {
    constexpr double estimate = 1.02;  // fonts differ
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        ColumnNeed need = estimatedNeed(table, column, letterSize * estimate, table.columns[column]->format);
        need.AddMargins(2.0 * cellMargin / perPoint);
        needs.push_back(need);
    }
    const PageCount count = pageCount(table);
    auto pagesWith = [&](const PageColumns& page) { return count.With(page); };
    const PageColumns page = columnsOnPages(needs, {.upright = double(shortSide - 2 * margin) / perPoint,
                                                    .lying = double(longSide - 2 * margin) / perPoint,
                                                    .rows = table.rows.size(),
                                                    .mayBreakAddresses = true,
                                                    .turnedLetters = letterSize,
                                                    .pagesWith = pagesWith});
    auto lower = [&](int step) { return withLowerRows(page, step, letterSize); };
    return lower(stepWithoutNearlyEmptyPage(table.rows.size(), mostLowerRows,
                                            [&](int step) { return pagesWith(lower(step)); }));
}

std::string sizeOfPages(const PageColumns& page) {
    const double wide = (page.isUpright ? shortSide : longSide) * page.sheet,
                 high = (page.isUpright ? longSide : shortSide) * page.sheet;
    const std::string side = inTwips(margin * page.sheet - std::max(wide - longestSide, 0.0) / 2),
                      end = inTwips(margin * page.sheet);
    return "\\sectd\\pgwsxn" + inTwips(std::min(wide, longestSide)) + "\\pghsxn" +
           inTwips(std::min(high, longestSide)) + (page.isUpright ? "" : "\\lndscpsxn") + "\\marglsxn" +
           side + "\\margrsxn" + side + "\\margtsxn" + end + "\\margbsxn" + end + "\\headery" + end + "\r\n";
}

}  // namespace

void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables) {
    RtfStyles styles;
    std::vector<PageColumns> pages;
    std::vector<TableLook> looks;
    for (const ExportTable& table : tables) {
        pages.push_back(layOut(table));
        looks.push_back(lookOf(table, pages.back(), styles));
    }
    const std::string side = std::to_string(margin);
    output << "{\\rtf1\\ansi\\ansicpg1252\\deff0" + styles.Tables() + "\r\n\\margl" + side + "\\margr" +
                  side + "\\margt" + side + "\\margb" + side + "\\f0\\fs18\r\n";
    for (std::size_t i = 0; i < tables.size(); ++i) {
        output << (i > 0 ? "\\sect" : "") << sizeOfPages(pages[i]) << headingOfNextPages(tables[i], looks[i])
               << feetOfPages(tables[i], pages[i]);
        writeTable(output, tables[i], looks[i], pages[i].sheet);
    }
    output << "}\r\n";
}

}  // namespace reporting
