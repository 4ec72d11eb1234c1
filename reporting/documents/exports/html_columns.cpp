#include "reporting/documents/exports/html_columns.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/screen_columns.h"
#include "reporting/documents/exports/upright_names.h"

namespace reporting {

namespace {

std::string inMillimetres(double points) {
    constexpr double perMillimetre = 72 / 25.4;
    return std::to_string(std::lround(points / perMillimetre)) + "mm";
}

std::string withFraction(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 1).ptr};
}

// Of usual letters, in points. Widths are measured on paper.
constexpr int sizeOnPaper = 9, sizeOnScreen = 12;
constexpr double letterSize = sizeOnPaper, cellMargins = 1.4;
constexpr double narrowMargin = 0.3, savedMargins = 0.6;  // in windows without much room

std::string sizeRule(int size) {
    return "--letters: " + std::to_string(size) + "; ";
}

ColumnNeed needOf(const ExportTable& table, std::size_t column, const ObjectFormat& format) {
    constexpr double estimate = 1.05;  // letters on screens are a little wider
    ColumnNeed need = estimatedNeed(table, column, letterSize * estimate, format);
    need.AddMargins(cellMargins * letterSize);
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
        format.fontSize = static_cast<std::int16_t>(std::ceil(*format.fontSize * letterSize / sizeOnScreen));
        needs[column] = needOf(table, column, format);
    }
    return needs;
}

std::string child(std::size_t column) {
    return ":nth-child(" + std::to_string(column + 1) + ')';
}

// Long words break, or the table leaves the page.
std::string breakRule(const std::string& section, std::size_t column) {
    return section + " :where(" + child(column) + ":is(th, td)) { overflow-wrap: anywhere; }\n";
}

std::string widthRule(const std::string& section, std::size_t column, const std::string& width) {
    return section + " :where(th" + child(column) + ") { " + width + "; }\n";
}

std::string uprightNameRule(const std::string& cells, double line = longestUprightLine) {
    return cells +
           " span { display: inline-block; writing-mode: vertical-rl; transform: rotate(180deg); text-align: "
           "start; overflow-wrap: anywhere; max-height: " +
           withFraction(line) + "em; }\n";
}

std::vector<ScreenColumn> columnsOf(const ExportTable& table, const std::vector<ColumnNeed>& needs) {
    std::vector<ScreenColumn> columns;
    for (std::size_t column = 0; column < needs.size(); column++) {
        columns.push_back({needs[column], table.columns[column]->Type() == ValueType::text});
        columns.back().need.AddMargins(-savedMargins * letterSize);
    }
    return columns;
}

// What a table needs in windows that are too narrow for each text on one line. Widths of windows are in
// usual letters, as browsers measure them.
class ScreenStyle {
public:
    ScreenStyle(const ExportTable& ofTable, const std::vector<ColumnNeed>& needs, std::string ofSection)
        : table(ofTable), columns(columnsOf(ofTable, needs)), section(std::move(ofSection)) {}

    std::string Rules() const;

private:
    std::string RulesFor(double window) const;
    std::string Widths(const ScreenColumns& layout) const;
    std::string UprightNames() const;
    std::string RowsInSight() const;
    std::string RowsWithRoomBelow(const ScreenColumns& layout, double room) const;
    std::string CellsBelow(const ScreenColumns& layout, double room) const;
    std::string PlacesBelow(const std::vector<std::size_t>& placed, double room) const;
    std::string NamesBelow() const;

    const ExportTable& table;
    const ScreenTable columns;
    const std::string section;
};

// With the margins of the page, and the bar that moves it: on telephones it lies above the page.
double roomIn(double window) {
    constexpr double widestMargin = 2, ofTelephone = 0.03, widestTelephone = 30;
    const double bar = window < widestTelephone ? 0 : 1;
    return window - bar - 2 * std::min(widestMargin, ofTelephone * window);
}

std::string inPercent(double part, double whole) {
    return withFraction(std::floor(1000 * part / whole) / 10) + '%';
}

// Long words break, or the table would leave the window.
std::string ScreenStyle::Widths(const ScreenColumns& layout) const {
    const double whole = std::accumulate(layout.widths.begin(), layout.widths.end(), 0.0);
    std::string rules = section + " :where(table) { width: 100%; }\n";
    for (std::size_t column = 0; column < layout.widths.size(); column++) {
        rules += widthRule(section, column, "width: " + inPercent(layout.widths[column], whole));
        if (layout.widths[column] < columns.Usual()[column].need.least) rules += breakRule(section, column);
    }
    return rules;
}

std::string ScreenStyle::UprightNames() const {
    std::string names;
    for (std::size_t column = 0; column < table.columns.size(); column++)
        if (columns.WithUprightNames()[column].hasUprightName)
            names += (names.empty() ? "" : ", ") + child(column);
    return uprightNameRule(section + " th:is(" + names + ')');
}

// Programs lay out thousands of rows only as they come into sight: all at once, they take long.
std::string ScreenStyle::RowsInSight() const {
    constexpr std::size_t many = 2000;
    if (table.rows.size() < many) return "";
    return section + " tbody tr { content-visibility: auto; contain-intrinsic-height: auto 5em; }\n";
}

// Each row has lines of its own, and the first one has the columns.
std::string ScreenStyle::RowsWithRoomBelow(const ScreenColumns& layout, double room) const {
    const double whole = std::accumulate(layout.widths.begin(), layout.widths.end(), 0.0);
    std::string rules =
        section + " :is(table, thead, tbody) { display: block; }\n" + section +
        " tr { display: flex; flex-wrap: wrap; border-bottom: 1px solid #bbb; padding-block: 0.2em; }\n" +
        section + " tr::before { content: \"\"; order: 1; flex: 0 0 100%; }\n" + section +
        " thead tr { background: #eee; }\n" + section +
        " th { display: grid; align-content: end; }\n:where(" + section +
        ") :is(th, td) { border: none; padding-block: 0.05em; overflow-wrap: anywhere; }\n" + RowsInSight();
    for (std::size_t column = 0; column < layout.widths.size(); column++)
        if (layout.widths[column] > 0)
            rules += section + " :is(th, td)" + child(column) + " { flex: 0 0 " +
                     inPercent(layout.widths[column], whole) + "; min-width: 0; }\n";
    return rules + CellsBelow(layout, room);
}

// In lines with this many places, where wider ones take several. Widths are in those of places.
static std::size_t linesOfPlaces(const std::vector<double>& widths, double perLine) {
    std::size_t lines = 0;
    double used = perLine;
    for (const double width : widths) {
        const double taken = std::min(std::ceil(width), perLine);
        if (used + taken > perLine) {
            lines++;
            used = 0;
        }
        used += taken;
    }
    return lines;
}

// In as few lines as the window allows, with places below each other where there are several. The room is in
// letters' heights.
std::string ScreenStyle::PlacesBelow(const std::vector<std::size_t>& placed, double room) const {
    constexpr double asTheyNeed = 1000;  // where wide ones leave room in others' places
    constexpr double places[] = {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, asTheyNeed};
    std::vector<double> widths;
    for (std::size_t column : placed)
        widths.push_back(columns.Usual()[column].WidthOfPlaceBelow() / letterSize);
    auto inPlaces = [&](double perLine) {
        std::vector<double> taken;
        for (const double width : widths) taken.push_back(width * perLine / room);
        return taken;
    };
    auto lines = [&](double perLine) { return linesOfPlaces(inPlaces(perLine), perLine); };
    double best = lines(asTheyNeed) == 1 ? asTheyNeed : 1;
    for (const double perLine : places)
        if (lines(perLine) < lines(best)) best = perLine;
    std::vector<double> taken = inPlaces(best);
    double place = 0;
    for (std::size_t i = 0; i < placed.size(); i++) {
        taken[i] = std::min(std::ceil(taken[i]), best);
        place = std::max(place, std::min(widths[i] / taken[i], room / best));
    }
    std::string rules;
    for (std::size_t i = 0; i < placed.size(); i++)
        rules += section + " td" + child(placed[i]) +
                 " { order: 2; flex-basis: " + withFraction(place * taken[i]) + "em; }\n";
    return rules;
}

// Behind the names of their columns, long texts at last: those of many lines in shorter ones, where the eye
// finds the next one. What isn't shown keeps its place in the table: browsers copy no cell without one, and
// later values would get other names.
std::string ScreenStyle::CellsBelow(const ScreenColumns& layout, double room) const {
    constexpr double longText = 60 * letterSize, longLine = 80, manyLines = 3;
    std::vector<std::size_t> placed;
    std::string all, withPlace, others, longTexts, stories;
    for (std::size_t column = 0; column < layout.widths.size(); column++) {
        if (layout.widths[column] > 0) continue;
        const ScreenColumn& below = columns.Usual()[column];
        const bool isPlaced = below.HasPlaceBelow();
        if (isPlaced) placed.push_back(column);
        (isPlaced ? withPlace : others) += ", " + child(column);
        if (below.need.UsualText() >= longText) longTexts += ", " + child(column);
        if (below.need.UsualText() >= manyLines * longLine * letterSize) stories += ", " + child(column);
        all += ", " + child(column);
    }
    auto cells = [&](const std::string& children) {
        return section + " td:is(" + children.substr(children.empty() ? 0 : 2) + ')';
    };
    const std::string hidden =
        " { position: absolute; width: 1px; height: 1px; padding: 0; overflow: hidden; clip-path: "
        "inset(50%); }\n";
    // Behind the last value they would only leave a blank line.
    const std::string placesAtEnd = placed.empty() ? ""
                                                   : cells(withPlace) + ":empty:not(:has(~ :is(" +
                                                         withPlace.substr(2) + "):not(:empty)))" + hidden;
    return section + " th:is(" + all.substr(2) + "), " + cells(others) + ":empty" + hidden + placesAtEnd +
           cells(all) +
           " { order: 3; flex: 0 1 auto; max-width: 100%; text-align: start; white-space: "
           "pre-wrap; }\n" +
           cells(all) + "::before { content: var(--name); opacity: 0.65; }\n" + cells(withPlace) +
           ":empty::before { opacity: 0; }\n" + cells(longTexts) + " { order: 4; }\n" + cells(stories) +
           " { max-width: min(100%, " + withFraction(longLine) + "em); }\n" +
           (placed.empty() ? "" : PlacesBelow(placed, room));
}

std::string ScreenStyle::NamesBelow() const {
    std::string rules;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const std::string& name = table.columns[column]->Name();
        rules += section + " td" + child(column) +
                 " { --name: " + cssText(name + (name.ends_with('?') ? " " : ": ")) + "; }\n";
    }
    return rules;
}

// Between this width and the next one letters grow with the window, on telephones only a little.
std::string ScreenStyle::RulesFor(double window) const {
    constexpr double ofTelephones = 40;
    const ScreenColumns layout = columns.ColumnsFor(roomIn(window) * letterSize);
    return section + " { --letter: clamp(0.75rem, 100vw / " + withFraction(window / layout.zoom) + ", " +
           (window < ofTelephones ? "0.8rem" : "1rem") + "); }\n" +
           // A report's own style gives way to them: wider ones would break words and dates.
           section + " :is(th, td) { padding-inline: " + withFraction(narrowMargin) + "em !important; }\n" +
           (layout.hasUprightNames ? UprightNames() : "") +
           (layout.HasRoomBelow() ? RowsWithRoomBelow(layout, roomIn(window) / layout.zoom) : Widths(layout));
}

std::string ScreenStyle::Rules() const {
    constexpr double windows[] = {160, 120, 100, 80, 64, 50, 40, 30, 25, 22.5, 20};
    const double whole = columns.Width() / letterSize + savedMargins * double(table.columns.size());
    std::string rules = section + " { " + sizeRule(sizeOnScreen) + "}\n" + NamesBelow(), narrower;
    for (const double window : windows) {
        const std::string width = withFraction(window) + "em)";
        if (whole > roomIn(window))
            rules += "@media (width > 0)" + narrower +
                     (window == *std::rbegin(windows) ? "" : " and (width >= " + width) + " {\n" +
                     RulesFor(window) + "}\n";
        narrower = " and (width < " + width;
    }
    return "@media screen {\n" + rules + "}\n";
}

// On paper all columns stand beside each other: on a page that lies, with smaller letters, and at last on a
// larger page, which printers make smaller. Cells have the margins of other files for printers.
std::string paperStyle(std::vector<ColumnNeed> needs, std::size_t rows, const std::string& name) {
    constexpr double shortSide = 595, longSide = 842, margin = 34;
    for (ColumnNeed& need : needs) need.AddMargins(-savedMargins * letterSize);
    const PageColumns page = columnsOnPages(needs, {.upright = shortSide - 2 * margin,
                                                    .lying = longSide - 2 * margin,
                                                    .rows = rows,
                                                    .turnedLetters = letterSize});
    const double width = page.isUpright ? shortSide : longSide,
                 height = page.isUpright ? longSide : shortSide;
    const std::string section = '#' + name;
    std::string rules = section + " { " + sizeRule(sizeOnPaper) + "page: " + name + "; }\n" + section +
                        " table { font-size: " + withFraction(letterSize * page.zoom) + "pt; }\n" + section +
                        " :where(th, td) { padding-inline: " + withFraction(narrowMargin) + "em; }\n";
    for (std::size_t column = 0; column < needs.size(); column++) {
        rules += widthRule(section, column, "width: " + withFraction(page.widths[column] * page.zoom) + "pt");
        if (page.areNamesUpright[column])
            rules += uprightNameRule(section + " th" + child(column), page.uprightLine);
        if (!page.areWordsWhole[column]) rules += breakRule(section, column);
    }
    return "@page " + name + " { size: " + inMillimetres(width * page.sheet) + ' ' +
           inMillimetres(height * page.sheet) + "; margin: " + inMillimetres(margin * page.sheet) +
           "; }\n@media print {\n" + rules + "}\n";
}

}  // namespace

std::string htmlColumnStyle(const ExportTable& table, const std::string& name) {
    const std::vector<ColumnNeed> needs = needsOnPaper(table);
    return ScreenStyle(table, needsOnScreen(table, needs), '#' + name).Rules() +
           paperStyle(needs, table.rows.size(), name);
}

}  // namespace reporting
