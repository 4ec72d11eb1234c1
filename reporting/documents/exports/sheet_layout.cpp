#include "reporting/documents/exports/sheet_layout.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <numeric>
#include <utility>

#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/page_count.h"
#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/upright_names.h"
#include "reporting/documents/exports/wrapped_text.h"

namespace reporting {

namespace {

constexpr double digit = digitWidth * CellText::usualSize;
constexpr double indentWidth = 1.5 * digit, borders = 2;  // the indent is at one side of a cell
constexpr double besideText = borders + indentWidth;
constexpr double onScreen = 1.02;  // where letters are a little wider than on paper
constexpr double highestRow = 409, widestColumn = 250 * digit;
constexpr double shortSide = 510, longSide = 755;  // of what is printed on the smallest sheet

double marginsOf(const ExportTable& table, std::size_t column) {
    constexpr double unsure = 4, fraction = 4 * digit;  // which a sheet shows as .250
    const ResultColumn& values = *table.columns[column];
    const bool hasFraction = values.Type() != ValueType::text && hasFractions(values);
    return besideText + unsure + (hasFraction ? fraction : 0);
}

// Letters on the screen take a little more than on paper, mainly the small ones.
constexpr double lineHeight(int letterSize) {
    return letterSize + 1.8;
}

constexpr double rowMargin = SheetLayout::lowestRow - lineHeight(CellText::usualSize);

double heightOf(double lines, int letterSize) {
    return std::round(10 * (lines * lineHeight(letterSize) + rowMargin)) / 10;
}

// With which the longest text fits into the highest row.
double narrowestFor(const ColumnNeed& need) {
    constexpr double wrapping = 1.15;
    constexpr int size = CellText::smallestSize;
    const double lines = std::floor((highestRow - rowMargin) / lineHeight(size));
    return std::min(need.whole * size / CellText::usualSize * wrapping / lines + need.margins, widestColumn);
}

constexpr double letterSize = onScreen * CellText::usualSize;

// A long name over short values takes up to three lines.
double wholeWithName(const ColumnNeed& need) {
    constexpr double shortName = 14 * digit, lines = 2.5;
    return std::max({need.widestText, need.least, std::min(need.name, shortName), need.name / lines});
}

// Names above numbers end where these do: the widest line keeps away from the name before.
double widthForName(const ResultColumn& column, double width) {
    constexpr double step = digit / 2, narrowerFont = 0.9;  // which has one word more in a line
    constexpr double gap = digit / 2;
    if (column.Type() == ValueType::text) return std::min(width, widestColumn);
    auto isFilled = [&] {
        const double room = width - besideText;
        const WrappedText name = wrapped(column.Name(), room / letterSize / narrowerFont, true, endOfWord);
        return name.widestLine * letterSize >= room - gap;
    };
    while (isFilled() && width < widestColumn) width += step;
    return std::min(width, widestColumn);
}

// Of rows all over the table. Very long texts would take long, and nobody sees their last line beside the
// others.
std::vector<std::string> someTexts(const ExportTable& table, std::size_t column) {
    constexpr std::size_t most = 100, longest = 2000;
    const std::size_t count = std::min(table.rows.size(), most);
    std::vector<std::string> texts;
    for (std::size_t i = 0; i < count; i++) {
        std::string text = table.ShownText(column, table.rows[i * table.rows.size() / count]);
        if (text.size() <= longest) texts.push_back(std::move(text));
    }
    return texts;
}

// Programs differ in how wide a column is for its letters: where there is more room, a text that just fills
// its lines has a blank one below it. In a column that is a little wider, fewer texts do.
double widthForTexts(const std::vector<std::string>& texts, double width) {
    constexpr int mostSteps = 5;
    constexpr double narrower = 0.92, step = 0.01, costOfStep = 0.003;  // in blank lines
    double best = width, least = std::numeric_limits<double>::infinity();
    for (double steps = 0; steps <= mostSteps && steps * costOfStep < least; steps++) {
        const double wider = width * (1 + steps * step), room = (wider - besideText) / letterSize;
        const auto filled = std::ranges::count_if(texts, [&](const std::string& text) {
            return linesOf(text, room, false) > linesOf(text, room / narrower, false);
        });
        const double cost =
            double(filled) / double(std::max<std::size_t>(texts.size(), 1)) + steps * costOfStep;
        if (cost < least) best = wider;
        least = std::min(cost, least);
    }
    return std::min(best, widestColumn);
}

// Programs differ in where lines end: one that just fills the row would lose its last letter.
bool mayCutName(std::string_view name, double length) {
    constexpr double unsure = 0.03, margins = 0.4;
    return std::ranges::any_of(std::array{endOfWord, endOfPart, endOfOtherPart}, [&](auto endOf) {
        return wrapped(name, (1 + unsure) * length, true, endOf).widestLine > (1 - unsure) * length - margins;
    });
}

double heightOfUprightNames(const std::vector<std::string_view>& names, double line) {
    constexpr double step = 0.1;
    const double longest = 1.5 * line;  // longer words break
    double length = 0;
    for (const std::string_view name : names) length = std::max(length, lengthOfUprightName(name, line));
    while (length < longest &&
           std::ranges::any_of(names, [&](std::string_view name) { return mayCutName(name, length); }))
        length += step;
    return std::round(10 * std::min(length, longest) * letterSize) / 10;
}

// What columns of texts give up, one after the other, before printed letters are too small.
struct Squeeze {
    double share = 1;  // of the room for a few words that long texts usually have
    bool areShortTextsWhole = true, areWordsWhole = true;

    bool IsUsual() const { return share == 1; }
};

double roomForWords(const ColumnNeed& need, const Squeeze& squeeze) {
    constexpr double usualRoom = 20 * digit, widestWord = 45 * digit, lines = 6, linesOfAddress = 3;
    double leastRoom = squeeze.share * usualRoom, word = need.least;
    if (!squeeze.IsUsual()) {
        const double wholeText = squeeze.areShortTextsWhole ? need.widestText + need.margins : 0;
        leastRoom = std::min(leastRoom, std::max(need.narrowest, wholeText));
        word = std::min(word, std::max(need.withBrokenAddresses, need.margins + word / linesOfAddress));
    }
    const double mostRoom = std::max(squeeze.share * squeeze.share * widestWord, leastRoom);
    return std::min(need.whole, std::clamp(std::max(need.whole / lines, word), leastRoom, mostRoom));
}

// Short texts stay on one line, and usually their names do, too.
ColumnNeed needOfTexts(ColumnNeed need, const Squeeze& squeeze) {
    constexpr double shortText = 24 * digit, usualWord = 16 * digit;
    if (squeeze.areShortTextsWhole && need.whole <= shortText + need.margins)
        need.least = squeeze.IsUsual() ? need.whole : std::max(need.least, need.widestText + need.margins);
    const double word =
        squeeze.areWordsWhole ? std::min(need.withBrokenAddresses, usualWord + need.margins) : 0;
    need.narrowest = std::max({need.narrowest, word, roomForWords(need, squeeze)});
    return need;
}

// All cells of a sheet have the same font.
ColumnNeed needOf(const ExportTable& table, std::size_t column) {
    constexpr double usualWord = 16 * digit;
    ColumnNeed need = estimatedNeed(table, column, letterSize, ObjectFormat());
    const double wordOfName = widestWord(table.columns[column]->Name()) * letterSize;
    need.least = std::max(need.least, wordOfName);
    need.whole = wholeWithName(need);
    const bool isText = table.columns[column]->Type() == ValueType::text;
    need.narrowest = std::min(wordOfName, usualWord);
    need.AddMargins(marginsOf(table, column));
    need.narrowest = std::max(isText ? need.narrowest : need.least, narrowestFor(need));
    need.whole = widthForName(*table.columns[column], need.whole);
    return need;
}

// With rows as low as they get while people can read the letters.
PageColumns lowestRows(const std::vector<ColumnNeed>& needs,
                       const std::function<PageColumns(const Squeeze&)>& pageWith, double smallestZoom) {
    constexpr double worth = 0.97;  // of giving up more
    constexpr Squeeze kinds[] = {{.areShortTextsWhole = true},
                                 {.areShortTextsWhole = false},
                                 {.areShortTextsWhole = false, .areWordsWhole = false}};
    constexpr double shares[] = {0.9, 0.8, 0.7, 0.6, 0.5};
    Squeeze last = *std::rbegin(kinds);
    last.share = *std::rbegin(shares);
    PageColumns best = pageWith(last);
    if (best.zoom < smallestZoom) return best;
    double leastLines = std::numeric_limits<double>::infinity();
    for (Squeeze squeeze : kinds) {
        for (const double share : shares) {
            squeeze.share = share;
            PageColumns page = pageWith(squeeze);
            const double lines = linesOfRows(needs, page.widths);
            if (page.zoom < smallestZoom || lines > worth * leastLines) continue;
            best = std::move(page);
            leastLines = lines;
        }
    }
    return best;
}

constexpr double printedSize = 9;                             // of letters, where there is room for them
constexpr double readableSize = 5.5, sizeOnLargestSheet = 5;  // smaller ones take a larger sheet or one more
constexpr double larger = CellText::usualSize / printedSize;
constexpr double smallLetters = 7.4 / printedSize;  // which seldom get smaller to save a sheet
constexpr double largestSheet = 2;                  // A2

PageCount sheetCount(const ExportTable& table) {
    return PageCount(table, {.shortSide = shortSide * larger,
                             .longSide = longSide * larger,
                             .letters = letterSize,
                             .besideText = besideText / 2,
                             .aboveText = rowMargin / 2});
}

// Longer lines would leave windows, and are hard to follow.
constexpr double longestLine = 72 * digit;

std::vector<double> widthsOnScreen(const std::vector<ColumnNeed>& needs, std::vector<double> widths) {
    constexpr double largerLetters = 1.35;  // than the smallest ones, with which a text fills the highest row
    for (std::size_t column = 0; column < needs.size(); column++)
        widths[column] =
            std::min(widths[column], std::max(longestLine, largerLetters * needs[column].narrowest));
    return widths;
}

// Programs fit the table to the width of its pages, which gives letters the size that was chosen for them.
PageColumns columnsBelowNames(const ExportTable& table, const std::vector<ColumnNeed>& needs,
                              double turnedLetters, const PageCount& count) {
    constexpr double smallest = 1.04 * readableSize / printedSize;  // columns get a little wider for lines
    constexpr double usualRoom = 20 * digit;
    // Their letters are smaller, which no count of sheets knows.
    const bool hasHighestRows = std::ranges::any_of(needs, [](const ColumnNeed& need) {
        return need.widestText > highestRow / lineHeight(CellText::usualSize) * usualRoom;
    });
    auto sheetsWith = [&](PageColumns page) {
        page.widths = widthsOnScreen(needs, std::move(page.widths));
        const double side = (page.isUpright ? shortSide : longSide) * larger * page.sheet;
        page.zoom = std::min(larger, side / std::accumulate(page.widths.begin(), page.widths.end(), 0.0));
        return count.With(page);
    };
    auto pageWith = [&](const Squeeze& squeeze) {
        std::vector<ColumnNeed> squeezed = needs;
        for (std::size_t column = 0; column < needs.size(); column++)
            if (table.columns[column]->Type() == ValueType::text)
                squeezed[column] = needOfTexts(needs[column], squeeze);
        return columnsOnPages(squeezed, {.upright = shortSide * larger,
                                         .lying = longSide * larger,
                                         .rows = squeeze.IsUsual() && !hasHighestRows ? table.rows.size() : 0,
                                         .smallestZoom = smallest,
                                         .largestLying = 0.85,  // wider columns would leave screens
                                         .smallLetters = smallLetters,
                                         .mayLargerSheetsSavePages = false,
                                         .isTableFitted = true,
                                         .mayRowsBeLower = false,
                                         .turnedLetters = turnedLetters,
                                         .pagesWith = sheetsWith});
    };
    PageColumns page = pageWith({});
    if (page.zoom < smallest) page = lowestRows(needs, pageWith, sizeOnLargestSheet / printedSize);
    page.widths = widthsOnScreen(needs, std::move(page.widths));
    return page;
}

// Programs break no name such as "retry_count", which takes the room of long texts above a few digits. Where
// no sheet is larger, all such names stand upright, also apart from each other.
PageColumns columnsOfSheet(const ExportTable& table, const std::vector<ColumnNeed>& needs,
                           const PageCount& count) {
    constexpr UprightNeighbours anywhere{.leastGain = 3, .longestLine = 14, .shortestSeries = 1};
    constexpr double worth = 0.8;
    PageColumns page = columnsBelowNames(table, needs, letterSize, count);
    std::vector<bool> areUpright = columnsOfUprightNames(needs, letterSize, anywhere);
    for (std::size_t column = 0; column < needs.size(); column++)
        if (page.areNamesUpright[column]) areUpright[column] = true;
    if (page.sheet < largestSheet || areUpright == page.areNamesUpright ||
        std::ranges::count(areUpright, true) < std::ptrdiff_t(uprightNeighboursOnPaper.shortestSeries))
        return page;
    const double line = lineOfUprightNames(needs, areUpright, letterSize);
    std::vector<ColumnNeed> turned = needs;
    for (std::size_t column = 0; column < needs.size(); column++)
        if (areUpright[column]) turned[column] = withUprightName(needs[column], letterSize, line);
    PageColumns upright = columnsBelowNames(table, turned, 0, count);
    upright.areNamesUpright = areUpright;
    upright.uprightLine = line;
    auto costOf = [&](const PageColumns& columns) {
        return linesOfRows(turned, columns.widths) / std::pow(columns.zoom, 1.5);
    };
    return upright.sheet == page.sheet && costOf(upright) < worth * costOf(page) ? upright : page;
}

double widthOf(const std::vector<double>& columns) {
    return std::accumulate(columns.begin(), columns.end(), 0.0);
}

// A little more than the page gives them, where their lines end better.
std::vector<double> widthsForLines(const ExportTable& table, const PageColumns& page) {
    std::vector<double> widths = page.widths;
    for (std::size_t column = 0; column < widths.size(); column++) {
        double& width = widths[column];
        if (table.columns[column]->Type() == ValueType::text)
            width = widthForTexts(someTexts(table, column), width);
        else if (!page.areNamesUpright[column])
            width = widthForName(*table.columns[column], width);
    }
    return widths;
}

}  // namespace

SheetLayout::SheetLayout(const ExportTable& table) {
    constexpr double largerSheet = 1.42, muchWider = 1.1;
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); column++)
        needs.push_back(needOf(table, column));
    const PageCount count = sheetCount(table);
    PageColumns page = columnsOfSheet(table, needs, count);
    widths = widthsForLines(table, page);
    if (widthOf(widths) > muchWider * widthOf(page.widths)) {  // names above numbers count as they are
        for (std::size_t column = 0; column < needs.size(); column++)
            if (table.columns[column]->Type() != ValueType::text && !page.areNamesUpright[column])
                needs[column].least = needs[column].narrowest = widths[column];
        page = columnsOfSheet(table, needs, count);
        widths = widthsForLines(table, page);
    }
    areNamesUpright = page.areNamesUpright;
    std::vector<std::string_view> uprightNames;
    for (std::size_t column = 0; column < needs.size(); column++) {
        rooms.push_back((widths[column] - besideText) / onScreen);
        areWrapped.push_back(table.columns[column]->Type() == ValueType::text &&
                             widths[column] < needs[column].whole);
        if (areNamesUpright[column]) uprightNames.push_back(table.columns[column]->Name());
    }
    heightOfNames = heightOfUprightNames(uprightNames, page.uprightLine);
    isUpright = page.isUpright;
    constexpr int a2 = 66, a3 = 8, a4 = 9;
    paper = page.sheet > largerSheet ? a2 : page.sheet > 1 ? a3 : a4;
    sheet = page.sheet;
    SaveSheets(table);
}

// Programs fit the table to the width of its pages: letters get smaller as columns get wider. Those whose
// texts take several lines gain by it.
void SheetLayout::Widen(double share) {
    std::vector<double> gaining = widths;
    for (std::size_t column = 0; column < widths.size(); column++)
        if (!areWrapped[column]) gaining[column] = 0;
    if (widthOf(gaining) == 0) gaining = widths;
    const double more = (share - 1) * widthOf(widths) / widthOf(gaining);
    for (std::size_t column = 0; column < widths.size(); column++) {
        const double wider = std::min(more * gaining[column], std::max(longestLine - widths[column], 0.0));
        widths[column] += wider;
        rooms[column] += wider / onScreen;
    }
}

// Margins are as wide on each sheet.
double SheetLayout::PrintedSide(double ofSmallestSheet) const {
    constexpr double margins = 86.4;
    return (ofSmallestSheet + margins) * sheet - margins;
}

double SheetLayout::PrintedZoom() const {
    return std::min(1.0, PrintedSide(isUpright ? shortSide : longSide) / widthOf(widths));
}

double SheetLayout::PrintedSheets(const ExportTable& table) const {
    const double sheetHeight = PrintedSide(isUpright ? longSide : shortSide) / PrintedZoom();
    double names = lowestRow;
    for (std::size_t column = 0; column < widths.size(); column++)
        names = std::max(names, PlaceName(table.columns[column]->Name(), column).height);
    double sheets = 0, used = names;
    for (const std::size_t row : table.rows) {
        double height = lowestRow;
        for (std::size_t column = 0; column < widths.size(); column++)
            if (table.columns[column]->Type() == ValueType::text)
                height = std::max(height, Place(table.ShownText(column, row), column).height);
        if (used + height > sheetHeight) {
            sheets++;
            used = names;
        }
        used += height;
    }
    return sheets + (used - names) / (sheetHeight - names);
}

// Columns get wider by what letters lose, so that the table still fills the width of its sheets. The rest is
// up to programs, as each has rows of its own height.
void SheetLayout::SaveSheets(const ExportTable& table) {
    constexpr std::size_t mostRows = 500;  // longer tables take long, and one sheet more matters less
    constexpr double wider = 0.01, unsure = 0.07;
    if (table.rows.size() > mostRows) return;
    const double smallest = sheet < largestSheet ? readableSize : sizeOnLargestSheet,
                 widest = PrintedZoom() * CellText::usualSize / smallest;
    const SheetLayout usual = *this;
    double leastCost = std::numeric_limits<double>::infinity();
    for (double share = 1; share == 1 || share < widest; share += wider) {
        SheetLayout layout = usual;
        layout.Widen(share);
        const double sheets = layout.PrintedSheets(table),
                     cost = costOfPages(sheets, layout.PrintedZoom() * larger, smallLetters);
        if (cost >= leastCost) continue;
        leastCost = cost;
        *this = layout;
        mostSheets = std::ceil(sheets) - sheets < unsure ? int(std::ceil(sheets)) : 0;
    }
}

double SheetLayout::WidthOf(std::size_t column) const {
    return std::ceil(widths[column] / digit * 10) / 10;
}

bool SheetLayout::NeedsFirstColumn() const {
    constexpr double screen = 1200, mostOfScreen = 0.25;
    return widthOf(widths) > screen && widths.front() < mostOfScreen * screen;
}

CellText SheetLayout::Place(std::string_view text, std::size_t column, bool isBold) const {
    const double room = rooms[column];
    CellText place;
    for (int size = CellText::usualSize; size >= CellText::smallestSize; size--) {
        place = {size, heightOf(linesOf(text, room / size, isBold), size)};
        if (place.height <= highestRow) return place;
    }
    place.height = highestRow;
    return place;
}

CellText SheetLayout::PlaceName(const std::string& name, std::size_t column) const {
    return areNamesUpright[column] ? CellText{.height = heightOfNames} : Place(name, column, true);
}

}  // namespace reporting
