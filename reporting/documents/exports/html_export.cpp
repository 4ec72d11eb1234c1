#include "reporting/documents/exports/html_export.h"

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/contained_style.h"
#include "reporting/documents/exports/markup.h"

namespace reporting {

namespace {

// A page shows what it holds, and never asks a server for anything.
constexpr const char* pageRules =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; style-src "
    "'unsafe-inline'\">\n";

constexpr const char* pageStyle =
    "body { font-family: sans-serif; margin: 2em; }\n"
    "table { border-collapse: collapse; }\n"
    "th, td { border: 1px solid #bbb; padding: 0.25em 0.6em; text-align: left; }\n"
    "th { background: #eee; }\n"
    "td.number { text-align: right; }\n";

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
    std::string section = "#report" + std::to_string(number), columns = columnStyles(report.table, section);
    if (report.style.empty()) return columns;
    return columns + section + " {\n" + containedStyle(report.style) + "\n}\n";
}

void writeTable(std::ostream& output, const ExportTable& table) {
    output << "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns)
        output << "<th>" << escapedMarkup(column->Name()) << "</th>";
    output << "</tr></thead>\n<tbody>\n";
    for (std::size_t row : table.rows) {
        output << "<tr>";
        for (std::size_t column = 0; column < table.columns.size(); column++) {
            bool isNumber = table.columns[column]->Type() == ValueType::number;
            output << (isNumber ? "<td class=\"number\">" : "<td>")
                   << escapedMarkup(table.ShownText(column, row)) << "</td>";
        }
        output << "</tr>\n";
    }
    output << "</tbody>\n</table>\n";
}

}  // namespace

void exportAsHtml(std::ostream& output, const std::string& title, const std::vector<HtmlReport>& reports) {
    output << "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\">\n"
           << pageRules << "<title>" << escapedMarkup(title) << "</title>\n<style>\n"
           << pageStyle;
    for (std::size_t i = 0; i < reports.size(); i++) output << styleOf(reports[i], i + 1);
    output << "</style>\n</head>\n<body>\n";
    for (std::size_t i = 0; i < reports.size(); i++) {
        output << "<section id=\"report" + std::to_string(i + 1) + "\">\n<h1>"
               << escapedMarkup(reports[i].table.title) << "</h1>\n";
        writeTable(output, reports[i].table);
        output << "</section>\n";
    }
    output << "</body>\n</html>\n";
}

}  // namespace reporting
