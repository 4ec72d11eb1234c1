#include "reporting/documents/exports/html_export.h"

#include "reporting/documents/exports/cell_css.h"
#include "reporting/documents/exports/markup.h"

namespace mavik {

namespace {

constexpr const char* pageStyle =
    "body { font-family: sans-serif; margin: 2em; }\n"
    "table { border-collapse: collapse; }\n"
    "th, td { border: 1px solid #bbb; padding: 0.25em 0.6em; text-align: left; }\n"
    "th { background: #eee; }\n"
    "td.number { text-align: right; }\n";

// How the universe wants the columns to look. The report's own style may differ.
std::string ColumnStyles(const ExportTable& table, const std::string& section) {
    std::string styles;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        std::string css = cellCss(table.columns[column]->format);
        if (!css.empty())
            styles += section + " :where(td:nth-child(" + std::to_string(column + 1) + ")) { " + css + "}\n";
    }
    return styles;
}

// A style belongs to its report alone, and nothing in it ends the element around it.
std::string StyleOf(const HtmlReport& report, std::size_t number) {
    std::string section = "#report" + std::to_string(number), columns = ColumnStyles(report.table, section);
    if (report.style.empty()) return columns;
    std::string style = columns + section + " {\n";
    for (char c : report.style) style += c == '<' ? "\\3c " : std::string(1, c);
    return style + "\n}\n";
}

std::string TableOf(const ExportTable& table) {
    std::string text = "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns) text += "<th>" + escapedMarkup(column->Name()) + "</th>";
    text += "</tr></thead>\n<tbody>\n";
    for (std::size_t row : table.rows) {
        text += "<tr>";
        for (std::size_t column = 0; column < table.columns.size(); column++) {
            bool isNumber = table.columns[column]->Type() == ValueType::number;
            text += isNumber ? "<td class=\"number\">" : "<td>";
            text += escapedMarkup(table.ShownText(column, row)) + "</td>";
        }
        text += "</tr>\n";
    }
    return text + "</tbody>\n</table>\n";
}

}  // namespace

std::string exportAsHtml(const std::string& title, const std::vector<HtmlReport>& reports) {
    std::string styles, sections;
    std::size_t number = 0;
    for (const HtmlReport& report : reports) {
        styles += StyleOf(report, ++number);
        sections += "<section id=\"report" + std::to_string(number) + "\">\n<h1>" +
                    escapedMarkup(report.table.title) + "</h1>\n" + TableOf(report.table) + "</section>\n";
    }
    return "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\">\n<title>" + escapedMarkup(title) +
           "</title>\n<style>\n" + pageStyle + styles + "</style>\n</head>\n<body>\n" + sections +
           "</body>\n</html>\n";
}

}  // namespace mavik
