/*
 * Builds the CSS that lays out one table of a report, for windows of many widths and for A4 paper.
 * Widths are estimated once for paper, and again for screens where a column has its own font size.
 * On screens, each range of window widths in which the table doesn't fit gets rules from
 * NarrowTable. On paper, columns beside each other compete with NarrowTable's layout, in which
 * some stand below the rows, and the one that costs a reader less wins. Page counts and rules
 * share the same constants, so the counted page is the printed one.
 */
#include "reporting/documents/exports/html_columns.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numeric>
#include <string_view>
#include <utility>

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/html_rows.h"
#include "reporting/documents/exports/last_page.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/page_count.h"
#include "reporting/documents/exports/screen_columns.h"
#include "reporting/documents/exports/upright_names.h"

namespace reporting {

namespace {

std::string inMillimetres(double points) {
    // Points in a millimetre: 34 points are 11.99 mm, written as "12mm".
    constexpr double perMillimetre = 72 / 25.4;
    return std::to_string(std::lround(points / perMillimetre)) + "mm";
}

// Of usual letters, in points. Widths are measured on paper.
constexpr int sizeOnPaper = 9, sizeOnScreen = 12;
// In letters' heights, for both sides of a cell together. With savedMargins taken off, 0.8 remain,
// of which two narrow margins use 0.6.
constexpr double cellMargins = 1.4;
constexpr double narrowMargin = 0.3, savedMargins = 0.6;  // in windows without much room

std::string sizeRule(int size) {
    return "--letters: " + std::to_string(size) + "; ";
}

// The format is a parameter of its own so that needsOnScreen can measure the same column with
// another font size.
ColumnNeed needOf(const ExportTable& table, std::size_t column, const ObjectFormat& format) {
    constexpr double estimate = 1.05;  // letters on screens are a little wider
    ColumnNeed need = estimatedNeed(table, column, usualLetter * estimate, format);
    need.AddMargins(cellMargins * usualLetter);
    return need;
}

std::vector<ColumnNeed> needsOnPaper(const ExportTable& table) {
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); ++column)
        needs.push_back(needOf(table, column, table.columns[column]->format));
    return needs;
}

// Where usual letters are larger, those of formats differ less from them.
std::vector<ColumnNeed> needsOnScreen(const ExportTable& table, std::vector<ColumnNeed> needs) {
    for (std::size_t column = 0; column < needs.size(); ++column) {
        ObjectFormat format = table.columns[column]->format;
        if (!format.fontSize) continue;
        // Turns a size on screen into the scale of the measurements: a format of 12 points, as
        // large as usual letters there, is measured like usualLetter. Sizes are whole numbers and
        // are rounded up, so that no text gets too little room.
        format.fontSize = static_cast<std::int16_t>(std::ceil(*format.fontSize * usualLetter / sizeOnScreen));
        needs[column] = needOf(table, column, format);
    }
    return needs;
}

// Long words break, or the table leaves the page.
std::string breakRule(const std::string& section, std::size_t column) {
    // :where() adds no weight to a selector, so rules of the report for cells of the section
    // override these.
    return section + " :where(" + cssColumn(column) + ":is(th, td)) { overflow-wrap: anywhere; }\n";
}

std::string widthRule(const std::string& section, std::size_t column, const std::string& width) {
    return section + " :where(th" + cssColumn(column) + ") { " + width + "; }\n";
}

std::string uprightNameRule(const std::string& cells, double line) {
    // The letters run downwards and are then turned by 180 degrees, so that names read from bottom
    // to top. A name longer than the maximal height goes on in another line beside the first.
    return cells +
           " span { display: inline-block; writing-mode: vertical-rl; transform: rotate(180deg); text-align: "
           "start; overflow-wrap: anywhere; max-height: " +
           cssNumber(line) + "em; }\n";
}

bool endsAtRight(const ResultColumn& column) {
    // A column without an alignment counts as general, which puts numbers at the right and other
    // values at the left.
    const HorizontalAlignment alignment = column.format.horizontal.value_or(HorizontalAlignment::general);
    return alignment == HorizontalAlignment::right ||
           (alignment == HorizontalAlignment::general && column.Type() == ValueType::number);
}

// As in "Heavy oil €" and "Water €".
bool haveSameUnit(std::string_view name, std::string_view other) {
    const std::size_t blank = name.find_last_of(' ');
    // Compares the last word with the blank before it, here " €". The other name has to be longer
    // than that, so "€" alone isn't a match.
    return blank != name.npos && other.size() > name.size() - blank && other.ends_with(name.substr(blank));
}

// All words of their names but one are the same, as in "kg 2016" and "kg 2017", or the last one is. Numbers
// may also have short names, such as "Jan" and "Feb".
bool isSeries(const ResultColumn& column, const ResultColumn& next) {
    // Texts get no such allowance: "Jan" and "Feb" as names of text columns are no series.
    const std::size_t abbreviation = column.Type() == ValueType::text ? 0 : 4;
    std::string_view name = column.Name(), other = next.Name();
    if (column.Type() == next.Type() && haveSameUnit(name, other)) return true;
    // Goes back from the first difference to the start of its word: "kg 2016" and "kg 2017" differ
    // at the last digit, and the word begins at 3. Without a blank, npos + 1 wraps to 0, the start
    // of the name.
    const auto same = std::size_t(std::ranges::mismatch(name, other).in1 - name.begin()),
               word = name.substr(0, same).find_last_of(' ') + 1;
    name.remove_prefix(word);
    other.remove_prefix(word);
    const std::size_t end = std::min(name.find(' '), name.size()),
                      endOfOther = std::min(other.find(' '), other.size());
    // What follows the differing words has to be equal. Then either the name has other words, as
    // in "Heavy oil" and "Light oil", or both are at most four characters long. So "Sales" and
    // "Costs" are no series.
    return column.Type() == next.Type() && name.substr(end) == other.substr(endOfOther) &&
           (end < column.Name().size() || std::max(end, endOfOther) <= abbreviation);
}

// Short ones without letters, such as times and results, are compared as numbers are.
bool hasTexts(const ExportTable& table, std::size_t column, const ColumnNeed& need) {
    constexpr double shortText = 5 * usualLetter;
    constexpr std::size_t enough = 100;
    if (table.columns[column]->Type() != ValueType::text) return false;
    if (need.widestText > shortText) return true;
    // Reads at most 100 rows, so that a large table doesn't take long. Empty texts don't make a
    // column one of texts.
    for (std::size_t i = 0; i < std::min(table.rows.size(), enough); i++)
        if (table.ShownText(column, table.rows[i]).find_first_not_of("0123456789.,:/+- ") !=
            std::string::npos)
            return true;
    return false;
}

std::vector<ScreenColumn> columnsOf(const ExportTable& table, const std::vector<ColumnNeed>& needs) {
    std::vector<ScreenColumn> columns;
    for (std::size_t column = 0; column < needs.size(); column++) {
        columns.push_back(
            {.need = needs[column],
             .isText = hasTexts(table, column, needs[column]),
             .endsAtRight = endsAtRight(*table.columns[column]),
             .continuesSeries = column > 0 && isSeries(*table.columns[column - 1], *table.columns[column])});
        // NarrowTable works with the narrow margins, so it has to get needs that still have the
        // usual ones; otherwise they would be taken off twice.
        columns.back().need.AddMargins(-savedMargins * usualLetter);
    }
    return columns;
}

struct PrintedColumns {
    bool isPageUpright;
    double cost;  // to a reader
    std::string rules;
};

// What a table needs where there is no room for each text on one line. Widths of windows are in usual
// letters, as browsers measure them.
class NarrowTable {
public:
    NarrowTable(const ExportTable& ofTable, const std::vector<ColumnNeed>& needs, std::string ofSection)
        : table(ofTable), columns(columnsOf(ofTable, needs)), section(std::move(ofSection)) {}

    std::string InWindows() const;
    PrintedColumns OnPaper(const PageCount& count) const;

private:
    std::string InWindow(double window) const;
    std::string Columns(const ScreenColumns& layout, double room) const;
    std::string Gaps(const ScreenColumns& layout) const;
    std::string Widths(const ScreenColumns& layout) const;
    std::string UprightNames() const;
    std::string RowsInSight() const;
    std::string NamesBelow() const;
    PageColumns PageWith(const ScreenColumns& layout, bool isUpright) const;
    PageColumns WithoutFewRows(const PageColumns& usual, const PageCount& count) const;
    double PagesWith(const PageColumns& page, const PageCount& count) const;

    // Not copied: the table has to outlive this object.
    const ExportTable& table;
    const ScreenTable columns;
    const std::string section;
};

// With the margins of the page, and the bar that moves it: on telephones it lies above the page.
double roomIn(double window) {
    constexpr double widestMargin = 2, ofTelephone = 0.03, widestTelephone = 30;
    // A window of 100 letters loses 1 for the bar and 2 on each side, which leaves 95. One of 20
    // has no bar and margins of 0.6, which leaves 18.8.
    const double bar = window < widestTelephone ? 0 : 1;
    return window - bar - 2 * std::min(widestMargin, ofTelephone * window);
}

// Long words break, or the table would leave the window.
std::string NarrowTable::Widths(const ScreenColumns& layout) const {
    const double whole = std::accumulate(layout.widths.begin(), layout.widths.end(), 0.0);
    std::string rules = section + " :where(table) { width: 100%; }\n";
    for (std::size_t column = 0; column < layout.widths.size(); column++) {
        // Shares of the whole instead of lengths, so that the columns fill a window that is wider
        // than the one they were computed for.
        rules += widthRule(section, column, "width: " + cssShare(layout.widths[column], whole));
        if (layout.widths[column] < columns.Usual()[column].need.least) rules += breakRule(section, column);
    }
    return rules;
}

// Needs at least one upright name, as the selector lists them. Columns calls it for such layouts
// only.
std::string NarrowTable::UprightNames() const {
    std::string names;
    for (std::size_t column = 0; column < table.columns.size(); column++)
        if (columns.WithUprightNames()[column].HasUprightName())
            names += (names.empty() ? "" : ", ") + cssColumn(column);
    return uprightNameRule(section + " th:is(" + names + ')', columns.UprightLine());
}

std::string NarrowTable::Gaps(const ScreenColumns& layout) const {
    std::string rules;
    for (std::size_t column = 0; column < layout.gaps.size(); column++)
        if (layout.gaps[column] > 0)
            rules += section + " :is(th, td)" + cssColumn(column) +
                     " { padding-left: " + cssNumber(narrowMargin + layout.gaps[column] / usualLetter) +
                     "em !important; }\n";
    return rules;
}

std::string NarrowTable::Columns(const ScreenColumns& layout, double room) const {
    // A layout with lines below the rows places its cells by rules of its own; otherwise the
    // browser's table gets shares of the width. Dividing by the zoom gives the room in letters of
    // the actual size: 100 usual letters at a zoom of 0.8 are 125 smaller ones.
    return (layout.hasUprightNames ? UprightNames() : "") +
           (layout.HasRoomBelow() ? htmlRowsWithLinesBelow(layout.widths,
                                                           columnsBelow(columns.Usual(), layout.widths,
                                                                        room / usualLetter / layout.zoom),
                                                           section) +
                                        Gaps(layout)
                                  : Widths(layout));
}

// Programs lay out thousands of rows only as they come into sight: all at once, they take long.
std::string NarrowTable::RowsInSight() const {
    constexpr std::size_t many = 2000;
    const std::string blocks = section + " :is(table, thead, tbody) { display: block; }\n";
    if (table.rows.size() < many) return blocks;
    // The 5em are a guess at the height of a row that wasn't laid out yet, for the scroll bar.
    // With "auto" the browser then remembers the real height.
    return blocks + section + " tbody tr { content-visibility: auto; contain-intrinsic-height: auto 5em; }\n";
}

std::string NarrowTable::NamesBelow() const {
    std::string rules;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const std::string& name = table.columns[column]->Name();
        // A column "Town" gets "Town: ", and "Paid?" just a blank after it.
        rules += section + " td" + cssColumn(column) +
                 " { --name: " + cssText(name + (name.ends_with('?') ? " " : ": ")) + "; }\n";
    }
    return rules;
}

// Between this width and the next one letters grow with the window, on telephones only a little.
std::string NarrowTable::InWindow(double window) const {
    constexpr double ofTelephones = 40;
    const double room = roomIn(window) * usualLetter;
    const ScreenColumns layout = columns.ColumnsFor(room);
    // At the window's own width a letter has the size of the zoom: with 80 letters and a zoom of
    // 0.8 it is a hundredth of the width, or 0.8em. It grows in proportion up to the upper limit,
    // and doesn't fall below 0.75rem even if the zoom is smaller.
    return section + " { --letter: clamp(0.75rem, 100vw / " + cssNumber(window / layout.zoom) + ", " +
           (window < ofTelephones ? "0.8rem" : "1rem") + "); }\n" +
           // A report's own style gives way to them: wider ones would break words and dates.
           section + " :is(th, td) { padding-inline: " + cssNumber(narrowMargin) + "em !important; }\n" +
           (layout.HasRoomBelow() ? RowsInSight() : "") + Columns(layout, room);
}

std::string NarrowTable::InWindows() const {
    constexpr double windows[] = {160, 120, 100, 90, 85, 80, 64, 50, 40, 30, 25, 22.5, 20};
    // Adds the margins that columnsOf took off, since windows in which the table fits keep the
    // wider ones.
    const double whole = columns.Width() / usualLetter + savedMargins * double(table.columns.size());
    std::string rules = section + " { " + sizeRule(sizeOnScreen) + "}\n" + NamesBelow(), narrower;
    // From wide to narrow, as each range ends where the one before it began. The layout is
    // computed for the lower end of a range, so it also fits the rest of it.
    for (const double window : windows) {
        const std::string width = cssNumber(window) + "em)";
        if (whole > roomIn(window))
            rules += "@media (width > 0)" + narrower +
                     (window == *std::rbegin(windows) ? "" : " and (width >= " + width) + " {\n" +
                     InWindow(window) + "}\n";
        // Also set when the table fits and no rules are written, so that the next range still ends
        // here.
        narrower = " and (width < " + width;
    }
    return "@media screen {\n" + rules + "}\n";
}

constexpr double shortSide = 595, longSide = 842, pageMargin = 34;  // of A4, in points
// 527 points on an upright page and 774 on one that lies.
constexpr double uprightRoom = shortSide - 2 * pageMargin, lyingRoom = longSide - 2 * pageMargin;
constexpr double smallestOnPaper = 7 / usualLetter;  // zoom of letters
constexpr double marginAbove = 2.25;                 // of texts, if rows aren't lower
constexpr double lineHeight = 1.1;                   // in letters' heights
constexpr double titleLetters = 14, titleOnPaper = 1.15 * titleLetters + 6;

// None larger than counted, with which texts that just fit would take one line more.
std::string lettersOnPaper(const std::string& section, double zoom) {
    constexpr double rounding = 0.01;
    // Rounds down to tenths of a point: 8.37 becomes 8.3. The small addition keeps an exact 8.3,
    // which may be stored as slightly less, from becoming 8.2.
    return section + " table { font-size: " + cssNumber(std::floor(10 * usualLetter * zoom + rounding) / 10) +
           "pt; }\n";
}

// Browsers would round the height of lines, and a page have some rows more or less.
std::string heightsOnPaper(const std::string& elements, const PageColumns& page, double marginInside = 0) {
    // `marginInside` is what the lines in a row already have above and below them. It is taken off
    // here so that the sum stays what the page count assumed.
    return elements + " { line-height: " + cssNumber(lineHeight) + "; padding-block: " +
           cssNumber((marginAbove * page.marginAbove - marginInside * usualLetter) * page.zoom) + "pt; }\n";
}

PageColumns NarrowTable::PageWith(const ScreenColumns& layout, bool isUpright) const {
    PageColumns page{.widths = layout.widths,
                     .uprightLine = layout.hasUprightNames ? columns.UprightLine() : 0,
                     .isUpright = isUpright,
                     .zoom = layout.zoom};
    // Gaps become padding, so they don't count as room for text.
    std::ranges::transform(page.widths, layout.gaps, page.widths.begin(), std::minus());
    for (std::size_t column = 0; column < page.widths.size(); column++)
        page.areNamesUpright.push_back(layout.hasUprightNames && layout.widths[column] > 0 &&
                                       columns.WithUprightNames()[column].HasUprightName());
    return page;
}

double NarrowTable::PagesWith(const PageColumns& page, const PageCount& count) const {
    const double room = page.isUpright ? uprightRoom : lyingRoom;
    // The room is turned into letters in the same way as in Columns, so that the count sees the
    // lines that the rules produce.
    return count.With(page, columnsBelow(columns.Usual(), page.widths, room / usualLetter / page.zoom));
}

PageColumns NarrowTable::WithoutFewRows(const PageColumns& usual, const PageCount& count) const {
    // Each step starts from the usual page, so steps don't add up while they are tried.
    auto lower = [&](int step) { return withLowerRows(usual, step, usualLetter); };
    return lower(stepWithoutNearlyEmptyPage(table.rows.size(), mostLowerRows,
                                            [&](int step) { return PagesWith(lower(step), count); }));
}

// In the largest letters that take no more pages than the smallest do.
PrintedColumns NarrowTable::OnPaper(const PageCount& count) const {
    constexpr double step = 0.04, harderToCompare = 1.25;
    ScreenColumns best;
    PageColumns bestPage;
    double fewest = HUGE_VAL;
    // Starts with the smallest letters, which set the number of pages that larger ones have to
    // keep to.
    for (double zoom = smallestOnPaper; zoom <= 1; zoom += step)
        for (const bool isUpright : {true, false}) {
            ScreenColumns layout = columns.ColumnsFor(isUpright ? uprightRoom : lyingRoom, zoom);
            PageColumns page = PageWith(layout, isUpright);
            if (layout.HasRoomBelow()) page = WithoutFewRows(page, count);
            const double pages = std::ceil(PagesWith(page, count));
            // With as many pages, larger letters win. With the same letters, the upright page
            // stays, as it is tried first.
            if (pages > fewest || (pages == fewest && page.zoom <= bestPage.zoom)) continue;
            best = std::move(layout);
            bestPage = std::move(page);
            fewest = pages;
        }
    // The rules have to use the zoom of the page that was counted.
    best.zoom = bestPage.zoom;
    // Columns below the rows cost a quarter more, so they are chosen only where they save clearly
    // more than that.
    return {bestPage.isUpright, harderToCompare * costOfPages(fewest, best.zoom),
            section + " table { width: 100%; table-layout: fixed; }\n" + lettersOnPaper(section, best.zoom) +
                NamesBelow() + Columns(best, bestPage.isUpright ? uprightRoom : lyingRoom) +
                heightsOnPaper(section + " tr", bestPage, marginOfLineBelow)};
}

PrintedColumns besideEachOther(const ExportTable& table, const PageColumns& page, double pages,
                               const std::string& section) {
    constexpr double fontsDiffer = 1.03;
    std::string rules =
        lettersOnPaper(section, page.zoom) + heightsOnPaper(section + " :where(th, td)", page);
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        // Widths are kept for usual letters and shrink with the zoom, as the letters do.
        rules += widthRule(section, column, "width: " + cssNumber(page.widths[column] * page.zoom) + "pt");
        if (page.areNamesUpright[column])
            rules += uprightNameRule(
                section + " th" + cssColumn(column),
                fontsDiffer * lengthOfUprightName(table.columns[column]->Name(), page.uprightLine));
        if (!page.areWordsWhole[column]) rules += breakRule(section, column);
    }
    return {page.isUpright, costOfPages(pages, page.zoom), rules};
}

// As programs print them.
PageCount pageCount(const ExportTable& table) {
    constexpr double unsure = 0.03, border = 0.75;
    // These values have to match the padding, line height and page size in the rules; otherwise
    // the counted pages wouldn't be the printed ones. Half a border belongs to each side of a
    // cell, as neighbours share it.
    return PageCount(table, {.shortSide = uprightRoom,
                             .longSide = lyingRoom,
                             .title = titleOnPaper,
                             .letters = usualLetter,
                             .besideText = narrowMargin * usualLetter + border / 2,
                             .aboveText = marginAbove,
                             .border = border,
                             .lineHeight = lineHeight,
                             .unsure = unsure});
}

// On paper columns stand beside each other as long as people can read the letters: on a page that lies, with
// smaller ones, and then, as on screens, some below the rows. Cells have the margins of other files for
// printers.
std::string paperStyle(const ExportTable& table, const std::vector<ColumnNeed>& wholeNeeds,
                       const std::string& name) {
    const std::string section = '#' + name;
    std::vector<ColumnNeed> needs = wholeNeeds;
    // For columns beside each other alone. NarrowTable below gets the whole needs, because it
    // takes the margins off itself.
    for (ColumnNeed& need : needs) need.AddMargins(-savedMargins * usualLetter);
    const PageCount count = pageCount(table);
    const PageColumns page =
        columnsOnPages(needs, {.upright = uprightRoom,
                               .lying = lyingRoom,
                               .rows = table.rows.size(),
                               .mayLargerSheetsSavePages = false,
                               .turnedLetters = usualLetter,
                               .pagesWith = [&](const PageColumns& tried) { return count.With(tried); }});
    const PrintedColumns beside = besideEachOther(table, page, count.With(page), section),
                         below = NarrowTable(table, wholeNeeds, section).OnPaper(count),
                         &columns = page.sheet > 1 || below.cost < beside.cost ? below : beside;
    // The page rule has the name of the section, which refers to it by "page". So each table in a
    // document can have its own orientation.
    return "@page " + name + " { size: A4" + (columns.isPageUpright ? "" : " landscape") +
           "; margin: " + inMillimetres(pageMargin) + "; }\n@media print {\n" + section + " { " +
           sizeRule(sizeOnPaper) + "page: " + name + "; }\n" + section +
           " :where(th, td) { padding-inline: " + cssNumber(narrowMargin) + "em; }\n" + columns.rules + "}\n";
}

}  // namespace

std::string htmlColumnStyle(const ExportTable& table, const std::string& name) {
    if (table.columns.empty()) return "";  // of a report that was never refreshed
    const std::vector<ColumnNeed> needs = needsOnPaper(table);
    // One part is for screens and the other for print, so their rules don't meet, and their order
    // doesn't matter.
    return NarrowTable(table, needsOnScreen(table, needs), '#' + name).InWindows() +
           paperStyle(table, needs, name);
}

}  // namespace reporting
