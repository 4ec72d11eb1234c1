#include "reporting/documents/exports/html_export.h"

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/contained_style.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/page_layout.h"

namespace reporting {

namespace {

// A page shows what it holds, and never asks a server for anything.
constexpr const char* pageRules =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; style-src "
    "'unsafe-inline'\">\n";

// Each text is read in its own direction. Names of columns stay in sight, and stand on each printed page.
constexpr const char* pageStyle = R"(body { font-family: Arial, 'Liberation Sans', sans-serif; margin: 1em; }
h1 { position: sticky; left: 1em; width: fit-content; font-size: 1.5em; }
table { border-collapse: collapse; font-size: 0.875em; }
th, td { border: 1px solid #bbb; padding: 0.2em 0.35em; text-align: start; vertical-align: top;
    unicode-bidi: plaintext; }
th { background: #eee; vertical-align: bottom; }
thead { position: sticky; top: -1px; box-shadow: 0 1px #bbb; }
td { white-space: pre-wrap; overflow-wrap: anywhere; }
td.number, td.date { white-space: nowrap; }
th.number, td.number { text-align: right; }
@media print {
    body { margin: 0; }
    tr { break-inside: avoid; }
}
)";

std::string styleOf(const HtmlReport& report, const std::string& name) {
    const std::string section = '#' + name;
    std::string styles;
    for (std::size_t column = 0; column < report.table.columns.size(); column++) {
        const std::string css = cellCss(report.table.columns[column]->format);
        if (!css.empty())
            styles += section + " :where(td:nth-child(" + std::to_string(column + 1) + ")) { " + css + "}\n";
    }
    if (!report.style.empty()) styles += section + " {\n" + containedStyle(report.style) + "\n}\n";
    return styles;
}

// Where there is little room, columns get no narrower than their words, and the page scrolls instead.
std::string columnStyles(const ExportTable& table, const std::string& name) {
    constexpr double cellMargins = 0.8 * usualLetterSize, longestSide = 14400;
    const std::vector<ColumnNeed> needs = estimatedNeeds(table, cellMargins);
    const PageLayout page = pageFor(needs, longestSide);
    const std::string section = '#' + name;
    std::string styles;
    for (std::size_t column = 0; column < needs.size(); column++)
        styles += section + " :where(th:nth-child(" + std::to_string(column + 1) +
                  ")) { min-width: " + cssNumber((needs[column].narrowest - cellMargins) / usualLetterSize) +
                  "em; }\n";
    return styles + "@page " + name + " { size: " + cssNumber(page.width) + "pt " + cssNumber(page.height) +
           "pt; margin: " + cssNumber(PageLayout::margin) + "pt; }\n@media print { " + section +
           " { page: " + name + "; } " + section +
           " table { font-size: " + cssNumber(usualLetterSize * page.zoom) + "pt; } }\n";
}

void beginCell(std::ostream& output, const char* element, const ResultColumn& column) {
    const ValueType type = column.Type();
    output << '<' << element
           << (type == ValueType::number ? " class=\"number\">"
               : type == ValueType::date ? " class=\"date\">"
                                         : ">");
}

void writeTable(std::ostream& output, const ExportTable& table) {
    output << "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns) {
        beginCell(output, "th", *column);
        output << escapedMarkup(column->Name()) << "</th>";
    }
    output << "</tr></thead>\n<tbody>\n";
    for (std::size_t row : table.rows) {
        output << "<tr>";
        for (std::size_t column = 0; column < table.columns.size(); column++) {
            beginCell(output, "td", *table.columns[column]);
            output << escapedMarkup(table.ShownText(column, row)) << "</td>";
        }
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
    auto nameOf = [](std::size_t place) { return "report" + std::to_string(place + 1); };
    for (std::size_t i = 0; i < reports.size(); i++)
        output << columnStyles(reports[i].table, nameOf(i)) << styleOf(reports[i], nameOf(i));
    output << "</style>\n</head>\n<body>\n";
    for (std::size_t i = 0; i < reports.size(); i++) {
        output << "<section id=\"" << nameOf(i) << "\">\n<h1>" << escapedMarkup(reports[i].table.title)
               << "</h1>\n";
        writeTable(output, reports[i].table);
        output << "</section>\n";
    }
    output << "</body>\n</html>\n";
}

}  // namespace reporting
