#include "reporting/documents/exports/html_export.h"

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/contained_style.h"
#include "reporting/documents/exports/html_columns.h"
#include "reporting/documents/exports/markup.h"
#include "reporting/documents/exports/text_direction.h"
#include "reporting/documents/exports/word_breaks.h"

namespace reporting {

namespace {

// A page shows what it holds, and never asks a server for anything.
constexpr const char* pageRules =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; style-src "
    "'unsafe-inline'\">\n";

constexpr const char* pageStyle =
    "body { font-family: Arial, 'Liberation Sans', 'Nimbus Sans', sans-serif; margin: min(2em, 3vw); }\n"
    "table { border-collapse: collapse; }\n"
    "th, td { border: 1px solid #bbb; padding: 0.25em 0.6em; text-align: start; vertical-align: top; "
    "box-sizing: border-box; }\n"
    "th { background: #eee; vertical-align: bottom; }\n"
    "td { white-space: pre-wrap; }\n"
    "td.number, td.date { white-space: nowrap; }\n"
    "th.number, td.number { text-align: right; }\n"
    "@media screen {\n"
    "    table { font-size: var(--letter, 1rem); }\n"
    "    thead { position: sticky; top: -1px; z-index: 1; box-shadow: 0 1px #bbb; }\n"
    "}\n"
    "@media print {\n"
    "    body { margin: 0; }\n"
    "    h1 { font-size: 14pt; margin: 0 0 6pt; break-after: avoid; }\n"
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

std::string styleOf(const HtmlReport& report, std::size_t number) {
    const std::string name = "report" + std::to_string(number), section = '#' + name;
    const std::string columns = columnStyles(report.table, section) + htmlColumnStyle(report.table, name);
    if (report.style.empty()) return columns;
    return columns + section + " {\n" + containedStyle(report.style) + "\n}\n";
}

// Numbers and dates stay on one line. Where a text is read from the right, its stops stand on the left.
void beginCell(std::ostream& output, const char* element, const ResultColumn& column,
               const std::string& text) {
    const ValueType type = column.Type();
    output << '<' << element
           << (type == ValueType::number ? " class=\"number\""
               : type == ValueType::date ? " class=\"date\""
                                         : "")
           << (isRightToLeft(text) ? " dir=\"auto\">" : ">");
}

// In one element, which stands upright where there is little room.
std::string nameAsMarkup(const std::string& name) {
    return "<span>" + nameWithBreaks(escapedMarkup(name), "<wbr>") + "</span>";
}

// An e-mail address that is wider than its column breaks before its domain instead of within a name.
std::string valueAsMarkup(const std::string& text) {
    std::string markup = escapedMarkup(text);
    const std::size_t domain = markup.find('@') + 1;
    if (domain > 0 && isLongAddress(text) && text.find_first_of(" \n") == text.npos)
        markup.insert(domain, "<wbr>");
    return markup;
}

void writeTable(std::ostream& output, const ExportTable& table) {
    output << "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns) {
        beginCell(output, "th", *column, column->Name());
        output << nameAsMarkup(column->Name()) << "</th>";
    }
    output << "</tr></thead>\n<tbody>\n";
    for (std::size_t row : table.rows) {
        output << "<tr>";
        for (std::size_t column = 0; column < table.columns.size(); column++) {
            const std::string text = table.ShownText(column, row);
            beginCell(output, "td", *table.columns[column], text);
            output << valueAsMarkup(text) << "</td>";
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
