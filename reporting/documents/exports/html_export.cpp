#include "reporting/documents/exports/html_export.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/contained_style.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/text_direction.h"

namespace reporting {

namespace {

// A page shows what it holds, and never asks a server for anything.
constexpr const char* pageRules =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; style-src "
    "'unsafe-inline'\">\n";

constexpr const char* pageStyle =
    "body { font-family: Arial, 'Liberation Sans', 'Nimbus Sans', sans-serif; margin: min(2em, 4vw); }\n"
    "table { border-collapse: collapse; }\n"
    "th, td { border: 1px solid #bbb; padding: 0.25em 0.6em; text-align: start; vertical-align: top; "
    "box-sizing: border-box; }\n"
    "th { background: #eee; }\n"
    "td { white-space: pre-wrap; }\n"
    "td.number, td.date { white-space: nowrap; }\n"
    "th.number, td.number { text-align: right; }\n"
    "@media screen and (max-width: 40em) {\n"
    "    table { font-size: 0.8em; }\n"
    "}\n"
    "@media print {\n"
    "    body { margin: 0; }\n"
    "    h1 { font-size: 14pt; break-after: avoid; }\n"
    "    tr { break-inside: avoid; }\n"
    "}\n";

// How the universe wants the columns to look. The report's own style may differ.
std::string columnStyles(const ExportTable& table, const std::string& section) {
    std::string styles;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        std::string css = cellCss(table.columns[column]->format);
        if (!css.empty())
            styles += section + " :where(td:nth-child(" + std::to_string(column + 1) + ")) { " + css + "}\n";
    }
    return styles;
}

std::string inMillimetres(double points) {
    constexpr double perMillimetre = 72 / 25.4;
    return std::to_string(std::lround(points / perMillimetre)) + "mm";
}

std::string withFraction(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 1).ptr};
}

constexpr double letterSize = 10, cellMargins = 1.4;  // on paper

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
double widestText(const ColumnNeed& need) {
    if (need.whole > need.name + need.margins) return need.whole;
    double widest = 0;
    for (const TextSize& text : need.texts) widest = std::max(widest, text.width);
    return widest + need.margins;
}

// In letters' heights, so that a usual text takes a few lines. Where readers move the page aside anyway, long
// texts get more room, and rows are lower.
double roomOnScreen(const ColumnNeed& need, bool movesAside) {
    constexpr double narrowest = 16, widest = 24, widestAside = 40;
    constexpr double lines = 5, linesAside = 2, mostLinesAside = 8, linesOfName = 4;
    const double whole = widestText(need) / letterSize, usual = need.UsualText() / letterSize;
    const double name = std::max(need.name / linesOfName + need.margins, need.least) / letterSize;
    const double room =
        movesAside ? std::clamp(std::max(usual / linesAside, whole / mostLinesAside), narrowest, widestAside)
                   : std::clamp(usual / lines, narrowest, widest);
    return std::max(std::min(whole, room), std::min(name, narrowest));
}

// On a narrow screen, long texts keep some room, but never more than readers see at once.
std::string screenStyle(const std::vector<ColumnNeed>& needs, const std::string& section) {
    constexpr double margins = 4;  // of the page
    double width = margins;
    std::string rules, rulesAside;
    for (std::size_t column = 0; column < needs.size(); column++) {
        const double room = roomOnScreen(needs[column], false), aside = roomOnScreen(needs[column], true);
        width += room;
        rules += widthRule(section, column, "min-width: min(" + withFraction(room) + "em, 92vw)");
        rulesAside += widthRule(section, column, "min-width: min(" + withFraction(aside) + "em, 92vw)");
    }
    return "@media screen {\n" + rules + "}\n@media screen and (max-width: " + withFraction(width) +
           "em) {\n" + rulesAside + "}\n";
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

std::string styleOf(const HtmlReport& report, std::size_t number) {
    const std::string name = "report" + std::to_string(number), section = '#' + name;
    const std::vector<ColumnNeed> needs = needsOf(report.table);
    const std::string columns =
        columnStyles(report.table, section) + screenStyle(needs, section) + paperStyle(needs, name);
    if (report.style.empty()) return columns;
    return columns + section + " {\n" + containedStyle(report.style) + "\n}\n";
}

// Numbers and dates stay on one line. Where a text is read from the right, its stops stand on the left.
void writeCell(std::ostream& output, const char* element, const ResultColumn& column,
               const std::string& text) {
    const ValueType type = column.Type();
    output << '<' << element
           << (type == ValueType::number ? " class=\"number\""
               : type == ValueType::date ? " class=\"date\""
                                         : "")
           << (isRightToLeft(text) ? " dir=\"auto\">" : ">") << escapedMarkup(text) << "</" << element << '>';
}

void writeTable(std::ostream& output, const ExportTable& table) {
    output << "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns) writeCell(output, "th", *column, column->Name());
    output << "</tr></thead>\n<tbody>\n";
    for (std::size_t row : table.rows) {
        output << "<tr>";
        for (std::size_t column = 0; column < table.columns.size(); column++)
            writeCell(output, "td", *table.columns[column], table.ShownText(column, row));
        output << "</tr>\n";
    }
    output << "</tbody>\n</table>\n";
}

}  // namespace

void exportAsHtml(std::ostream& output, const std::string& title, const std::vector<HtmlReport>& reports) {
    output << "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\">\n"
              "<meta name=\"viewport\" content=\"width=device-width, initial-scale=1\">\n"
           << pageRules << "<title>" << escapedMarkup(title) << "</title>\n<style>\n"
           << pageStyle;
    for (std::size_t i = 0; i < reports.size(); i++) output << styleOf(reports[i], i + 1);
    output << "</style>\n</head>\n<body>\n";
    for (std::size_t i = 0; i < reports.size(); i++) {
        const std::string& heading = reports[i].table.title;
        output << "<section id=\"report" << i + 1 << "\">\n"
               << (isRightToLeft(heading) ? "<h1 dir=\"auto\">" : "<h1>") << escapedMarkup(heading)
               << "</h1>\n";
        writeTable(output, reports[i].table);
        output << "</section>\n";
    }
    output << "</body>\n</html>\n";
}

}  // namespace reporting
