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

constexpr double letterSize = 9, cellMargins = 1.4;  // on paper

std::vector<ColumnNeed> needsOf(const ExportTable& table) {
    constexpr double estimate = 1.1;  // fonts differ
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        needs.push_back(estimatedNeed(table, column, letterSize * estimate, table.columns[column]->format));
        needs.back().AddMargins(cellMargins * letterSize);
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
    constexpr double most = 0.95, widestPhrase = 22, widestWord = 40;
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
    constexpr double lines = 5, linesOfName = 4;
    const double name = std::max(need.name / linesOfName + need.margins, need.least) / letterSize,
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
std::string gridRules(const std::string& section, const std::string& columns, double width) {
    return section + " :is(table, thead, tbody) { display: block; }\n" + section +
           " table { min-width: " + withFraction(width) + "em; }\n" + section +
           " tr { display: grid; grid: auto-flow dense / " + columns +
           "1fr; border-bottom: 1px solid #bbb; }\n" + section + " thead tr { background: #eee; }\n" +
           section + " th { width: 0; min-width: 100%; }\n:where(" + section +
           ") :is(th, td) { border: none; }\n";
}

// Where the columns don't fit beside each other, long texts stand below.
std::string narrowStyle(const ExportTable& table, const std::vector<ColumnNeed>& needs,
                        const std::string& section) {
    double width = 0;
    std::string columns, rulesBelow;
    for (std::size_t column = 0; column < needs.size(); column++) {
        const ColumnNeed& need = needs[column];
        if (standsBelow(table, column, need)) {
            rulesBelow += ruleBelow(section, column, table.columns[column]->Name());
            continue;
        }
        const double room = roomOnScreen(need);
        columns += "minmax(" + withFraction(room) + "em, min-content) ";
        width += room;
    }
    return rulesBelow.empty() ? "" : gridRules(section, columns, width) + rulesBelow;
}

std::string screenStyle(const ExportTable& table, const std::vector<ColumnNeed>& needs,
                        const std::string& section) {
    double width = 4;  // margins of the page
    std::string rules;
    for (std::size_t column = 0; column < needs.size(); column++) {
        const double room = roomOnScreen(needs[column]);
        const std::string letters = withFraction(room) + "em";
        const bool staysWhole = needs.size() > 1 && isOfWords(needs[column]);  // the page moves all the same
        width += room;
        rules +=
            widthRule(section, column, "min-width: " + (staysWhole ? letters : "min(" + letters + ", 92vw)"));
    }
    return "@media screen {\n" + rules + "}\n@media screen and (max-width: " + withFraction(width) +
           "em) {\n" + narrowStyle(table, needs, section) + "}\n";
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
    std::string rules = section + " { page: " + name + "; }\n" + section +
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
    const std::vector<ColumnNeed> needs = needsOf(table);
    return screenStyle(table, needs, '#' + name) + paperStyle(needs, name);
}

}  // namespace reporting
