#include "reporting/documents/exports/html_columns.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/page_columns.h"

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

std::string widthRule(const std::string& section, std::size_t column, const std::string& width) {
    return section + " :where(th:nth-child(" + std::to_string(column + 1) + ")) { " + width + "; }\n";
}

// Without the name, which can be longer than all texts.
double wholeTexts(const ColumnNeed& need) {
    if (need.whole > need.name + need.margins) return need.whole;
    double widest = 0;
    for (const TextSize& text : need.texts) widest = std::max(widest, text.Width());
    return widest + need.margins;
}

// In letters' heights.
constexpr double narrowText = 16, widestText = 24;

bool isOfWords(const ColumnNeed& need) {
    return need.whole <= need.least;
}

// Most texts stay on one line if they aren't long: in a column that stands aside, nobody sees why the row is
// high. Addresses of mails and pages would break at their hyphens.
double roomForMost(const ColumnNeed& need) {
    constexpr double most = 0.95, widestPhrase = 2 * narrowText, widestWord = 40;
    if (need.texts.empty()) return 0;
    std::vector<double> widths;
    for (const TextSize& text : need.texts) widths.push_back(text.Width());
    const auto usual = widths.begin() + std::ptrdiff_t(most * double(widths.size() - 1));
    std::ranges::nth_element(widths, usual);
    const double room = (*usual + need.margins) / letterSize;
    if (isOfWords(need)) return std::min(room, widestWord);
    return room <= widestPhrase ? room : 0;
}

// So that a usual text takes a few lines.
double roomOnScreen(const ColumnNeed& need) {
    constexpr double lines = 5, linesOfName = 4, shortName = 6.5;
    const double wholeName = need.name <= shortName * letterSize ? need.name : need.name / linesOfName,
                 name = std::max(wholeName + need.margins, need.least) / letterSize,
                 room = std::clamp(need.UsualText() / letterSize / lines, narrowText, widestText);
    return std::max(
        {std::min(wholeTexts(need) / letterSize, room), std::min(name, narrowText), roomForMost(need)});
}

// Its texts would make rows high, and a reader who has moved the page aside wouldn't see why.
bool standsBelow(const ExportTable& table, std::size_t column, const ColumnNeed& need) {
    constexpr double usualLines = 2, mostLines = 3, room = narrowText * letterSize;
    constexpr int mostLineEnds = 1;
    if (table.columns[column]->Type() != ValueType::text) return false;
    return need.UsualText() > usualLines * room || wholeTexts(need) > mostLines * room ||
           std::ranges::any_of(table.rows, [&](std::size_t row) {
               return std::ranges::count(table.ShownText(column, row), '\n') > mostLineEnds;
           });
}

// A text below the other values of its row, behind the name of its column. It stays in sight when the page is
// moved aside.
std::string ruleBelow(const std::string& section, std::size_t column, const std::string& name) {
    const std::string child = ":nth-child(" + std::to_string(column + 1) + ')',
                      cell = section + " td" + child;
    return section + " th" + child + ", " + cell + ":empty { display: none; }\n" + cell +
           " { grid-column: 1 / -1; position: sticky; left: min(2em, 4vw); width: min(92vw, 50em); "
           "white-space: pre-wrap; overflow-wrap: anywhere; }\n" +
           cell + "::before { content: " + cssText(name + ": ") + "; font-weight: bold; }\n";
}

// Each row is a grid, whose columns are as wide as those of the others.
std::string gridRules(const std::string& section) {
    return section + " :is(table, thead, tbody) { display: block; }\n" + section +
           " tr { display: grid; border-bottom: 1px solid #bbb; }\n" + section +
           " thead tr { background: #eee; }\n" + section + " th { width: 0; min-width: 100%; }\n:where(" +
           section + ") :is(th, td) { border: none; }\n";
}

// The columns of a table on a screen, with their widths in letters' heights.
class ScreenColumns {
public:
    explicit ScreenColumns(const std::string& ofSection) : section(ofSection) {}

    void Add(std::size_t number, const ColumnNeed& need) {
        constexpr double twoLines = 0.6;
        const double room = roomOnScreen(need), word = need.least / letterSize;
        const bool mayWrap = !isOfWords(need);
        const double least = mayWrap ? std::min(std::max(word, twoLines * room), room) : room;
        columns.push_back({.number = number,
                           .room = room,
                           .least = least - 2 * (margin - narrowMargin),
                           .whole = std::max(wholeTexts(need) / letterSize, room),
                           .mayWrap = mayWrap});
        width += room;
        leastWidth += columns.back().least;
    }

    // Letters get smaller where the window is a little too narrow for them.
    std::string Letters() const {
        return section + " { " + sizeRule(sizeOnScreen) + "--width: " + withFraction(width) + "; }\n";
    }

    std::string Beside() const {
        std::string rules;
        for (const Column& column : columns) {
            const std::string letters = withFraction(column.room) + "em";
            const bool staysWhole = columns.size() > 1 && !column.mayWrap;  // the page moves all the same
            rules += widthRule(section, column.number,
                               "min-width: " + (staysWhole ? letters : "min(" + letters + ", 92vw)"));
        }
        return rules;
    }

    std::string BesideWithMoreLines() const {
        std::string rules;
        for (const Column& column : columns)
            rules += widthRule(section, column.number, "min-width: " + withFraction(column.least) + "em");
        return rules;
    }

    std::string InGrid() const { return Grid(width, &Column::room, &Column::whole); }
    std::string InGridWithMoreLines() const { return Grid(leastWidth, &Column::least, &Column::room); }

    double Window() const { return windowFor(width); }

    // Where these rules and those for more lines keep the last column in sight.
    std::string InNarrowWindows(const std::string& rules) const {
        constexpr int small = 80, smallest = 75;  // letters, in percent of usual ones
        return "@media screen and (min-width: " + withFraction(windowFor(leastWidth * smallest / 100)) +
               "em) and (max-width: " + withFraction(windowFor(width * small / 100)) + "em) {\n" + section +
               " { --width: " + withFraction(leastWidth) + "; --smallest: " + std::to_string(smallest) +
               "%; --largest: " + std::to_string(small) + "%; }\n" + section +
               " :where(th, td) { padding-inline: " + withFraction(narrowMargin) + "em; }\n" + rules + "}\n";
    }

private:
    static constexpr double margin = 0.6, narrowMargin = 0.4;  // on each side of a cell

    // With the margins of the page, and the bar that moves it.
    static double windowFor(double tableWidth) {
        constexpr double bar = 1, margins = 4, ofTelephone = 0.08;
        return std::min(tableWidth + bar + margins, (tableWidth + bar) / (1 - ofTelephone));
    }

    struct Column {
        std::size_t number;
        double room, least, whole;  // with most texts on one line, on two, and with all on one
        bool mayWrap;
    };

    // All rows share their width out alike, as it doesn't depend on their texts.
    std::string Grid(double tableWidth, double Column::*from, double Column::*to) const {
        std::string tracks;
        for (const Column& column : columns)
            tracks += "minmax(" + withFraction(column.*from) + "em, " +
                      (column.mayWrap ? withFraction(column.*to) + "em) " : "min-content) ");
        return section + " table { min-width: " + withFraction(tableWidth) + "em; }\n" + section +
               " tr { grid: auto-flow dense / " + tracks + "1fr; }\n";
    }

    const std::string section;
    std::vector<Column> columns;
    double width = 0, leastWidth = 0;
};

// Where the columns don't fit beside each other, long texts stand below. The others get smaller letters, then
// more lines, and at last the page moves.
std::string screenStyle(const ExportTable& table, const std::vector<ColumnNeed>& needs,
                        const std::string& section) {
    ScreenColumns all(section), others(section);
    std::string rulesBelow;
    for (std::size_t column = 0; column < needs.size(); column++) {
        all.Add(column, needs[column]);
        if (standsBelow(table, column, needs[column]))
            rulesBelow += ruleBelow(section, column, table.columns[column]->Name());
        else
            others.Add(column, needs[column]);
    }
    const std::string beside = "@media screen {\n" + all.Letters() + all.Beside() + "}\n";
    if (rulesBelow.empty()) return beside + all.InNarrowWindows(all.BesideWithMoreLines());
    return beside + "@media screen and (max-width: " + withFraction(all.Window()) + "em) {\n" +
           others.Letters() + gridRules(section) + others.InGrid() + rulesBelow + "}\n" +
           others.InNarrowWindows(others.InGridWithMoreLines());
}

// On paper all columns stand beside each other: on a page that lies, with smaller letters, and at last on a
// larger page, which printers make smaller.
std::string paperStyle(const std::vector<ColumnNeed>& needs, const std::string& name) {
    constexpr double shortSide = 595, longSide = 842, margin = 34, smallestSize = 5;
    const PageColumns page = columnsOnPages(needs, {.upright = shortSide - 2 * margin,
                                                    .lying = longSide - 2 * margin,
                                                    .smallestZoom = smallestSize / letterSize});
    const double width = page.isUpright ? shortSide : longSide,
                 height = page.isUpright ? longSide : shortSide;
    const std::string section = '#' + name;
    std::string rules = section + " { " + sizeRule(sizeOnPaper) + "page: " + name + "; }\n" + section +
                        " table { font-size: " + withFraction(letterSize * page.zoom) + "pt; }\n";
    for (std::size_t column = 0; column < needs.size(); column++) {
        rules += widthRule(section, column, "width: " + withFraction(page.widths[column] * page.zoom) + "pt");
        if (page.widths[column] < needs[column].least)  // long words break, or the table leaves the page
            rules += section + " :where(:nth-child(" + std::to_string(column + 1) +
                     "):is(th, td)) { overflow-wrap: anywhere; }\n";
    }
    return "@page " + name + " { size: " + inMillimetres(width * page.sheet) + ' ' +
           inMillimetres(height * page.sheet) + "; margin: " + inMillimetres(margin * page.sheet) +
           "; }\n@media print {\n" + rules + "}\n";
}

}  // namespace

std::string htmlColumnStyle(const ExportTable& table, const std::string& name) {
    const std::vector<ColumnNeed> needs = needsOnPaper(table);
    return screenStyle(table, needsOnScreen(table, needs), '#' + name) + paperStyle(needs, name);
}

}  // namespace reporting
