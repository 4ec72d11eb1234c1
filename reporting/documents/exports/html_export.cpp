/*
 * Writes several reports as one HTML page that needs no other files: styles in the head, then a
 * section with a heading and a table for each report. A report's position gives the id that ties
 * its section to its CSS rules. Optional format values become declarations in cellCss and fontCss,
 * and columnStyles binds them to cells by their position in the row. The general rules come first,
 * then those of layout and columns, then the report's own style sheet, so that the later ones can
 * override the earlier ones.
 */
#include "reporting/documents/exports/html_export.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <iterator>

#include "platform/character_kinds.h"
#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/markup.h"

namespace reporting {

namespace {

// The head stays open here, as exportAsHtml adds the title and styles. The policy lets only styles
// within the page apply: scripts don't run, and images or fonts that a report's style sheet asks
// for aren't loaded.
constexpr const char* pageStart = R"(<!DOCTYPE html>
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
)";

// The names of the columns stay in sight while the page scrolls, and stand on each printed page.
constexpr const char* pageStyle = R"(body { font-family: Arial, 'Liberation Sans', sans-serif; margin: 1em; }
h1 { position: sticky; left: 1rem; width: fit-content; font-size: 1.5em; }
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

// The numeric values of the format's codes are the indexes of these three lists, so the order of
// the entries matters. An empty horizontal name means that cellCss writes no alignment.
constexpr std::array horizontalNames = {"", "", "left", "center", "right", "justify"};
constexpr std::array verticalNames = {"", "top", "middle", "bottom", "top"};
constexpr std::array borderLines = {"none",       "1px solid",  "2px solid", "3px solid",
                                    "3px double", "1px dashed", "1px dotted"};

// A code beyond the list gives an empty name. A negative one does too, as the cast makes it a huge
// index.
template <class Names, class Code>
std::string nameFor(const Names& names, Code code) {
    return std::size_t(code) < names.size() ? names[std::size_t(code)] : "";
}

// std::to_chars ignores the locale, so the decimal separator is a point, as CSS needs: 1.5 becomes
// 1.50. The text must fit into 32 characters.
std::string cssNumber(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 2).ptr};
}

std::string cssColour(const Colour& colour) {
    // An automatic colour is shown as a default Colour, whatever its own parts are.
    const Colour shown = colour.isAutomatic ? Colour() : colour;
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", shown.red, shown.green, shown.blue);
    return text;
}

// Escapes all that could end the string or the style element.
std::string cssString(std::string_view text) {
    std::string quoted = "\"";
    for (char c : text) {
        char code[8];
        bool isSafe = static_cast<signed char>(c) < 0 || platform::isLetterOrDigit(c);
        // The space ends the escape and belongs to it. A font named Arial Bold becomes Arial\20
        // Bold; without the space, browsers would take the B for another hexadecimal digit. Bytes
        // above 127 pass unchanged, which keeps UTF-8 characters whole.
        std::snprintf(code, sizeof code, "\\%x ", static_cast<unsigned char>(c));
        quoted += isSafe ? std::string(1, c) : code;
    }
    return quoted + '"';
}

// Only values that are set give a declaration, so the others still come from more general rules.
// Sizes are in em, relative to the table's font size, and so shrink with it on paper.
std::string fontCss(const ObjectFormat& format) {
    std::string css;
    if (format.fontName) css += "font-family: " + cssString(*format.fontName) + ", sans-serif; ";
    if (format.fontSize) css += "font-size: " + cssNumber(*format.fontSize / defaultFontSize) + "em; ";
    if (format.isBold) css += *format.isBold ? "font-weight: bold; " : "font-weight: normal; ";
    if (format.isItalic) css += *format.isItalic ? "font-style: italic; " : "font-style: normal; ";
    // Both lines share one CSS property, and a second declaration would replace the first, so they
    // are joined. If one is set to false and the other is false or unset, the result is none,
    // which differs from writing nothing.
    if (format.isUnderlined || format.isStruckOut) {
        std::string lines = format.isUnderlined == true ? " underline" : "";
        if (format.isStruckOut == true) lines += " line-through";
        css += "text-decoration:" + (lines.empty() ? " none" : lines) + "; ";
    }
    if (format.textColour) css += "color: " + cssColour(*format.textColour) + "; ";
    return css;
}

std::string cellCss(const ObjectFormat& format) {
    std::string css;
    // Without a name, the alignment of the cell's class stays, such as right for numbers.
    std::string horizontal = format.horizontal ? nameFor(horizontalNames, *format.horizontal) : "";
    if (!horizontal.empty()) css += "text-align: " + horizontal + "; ";
    if (format.vertical) css += "vertical-align: " + nameFor(verticalNames, *format.vertical) + "; ";
    if (format.wrapsWords) css += *format.wrapsWords ? "white-space: pre-wrap; " : "white-space: pre; ";
    css += fontCss(format);
    if (const std::optional<Colour> fill = format.Fill())
        css += "background-color: " + cssColour(*fill) + "; ";
    for (const auto& [name, style, colour] : borderSides) {
        std::string border = std::string("border-") + name;
        // The line must come before its colour, because the border shorthand also resets the
        // colour. With only a colour set, the line of the page's style stays and is recoloured.
        if (format.*style) css += border + ": " + nameFor(borderLines, *(format.*style)) + "; ";
        if (format.*colour) css += border + "-color: " + cssColour(*(format.*colour)) + "; ";
    }
    return css;
}

// CSS counts children from 1, so column 0 is nth-child(1). The :where adds no weight: the
// section's id alone outweighs td.number in pageStyle, while a plain td rule in the report's own
// style sheet outweighs this one.
std::string columnStyles(const ExportTable& table, const std::string& id) {
    std::string styles;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const std::string css = cellCss(table.columns[column]->format);
        if (!css.empty())
            styles += '#' + id + " :where(td:nth-child(" + std::to_string(column + 1) + ")) { " + css + "}\n";
    }
    return styles;
}

// The style sheet of a report as a rule for its section. Braces that would end the rule are left out, and so
// is "<", which could end the style element. Browsers close what is still open at the end of the element.
std::string reportStyle(const std::string& css, const std::string& id) {
    std::string rule;
    int open = 0;
    for (const char c : css) {
        if (c == '<' || (c == '}' && open == 0)) continue;
        // Counted only after the check above, so the depth can't fall below 0. In "a{}}b{}" the
        // second closing brace comes at depth 0 and is dropped, and the rule for b stays inside
        // the section.
        open += int(c == '{') - int(c == '}');
        rule += c;
    }
    return "<style>\n#" + id + " {\n" + rule + "\n}\n</style>\n";
}

// The smallest widths of the columns, and the size of printed pages.
std::string layoutStyle(const ExportTable& table, const std::string& id) {
    // In points, like the page size below. The padding includes the 0.35em that pageStyle puts on
    // each side of a cell, so the two must change together.
    constexpr double cellPadding = 0.85 * defaultFontSize, longestSide = 14400;
    const std::vector<ContentWidth> widths = estimatedWidths(table, cellPadding);
    const PageLayout page = pageFor(widths, longestSide);
    const std::string section = '#' + id;
    std::string styles;
    // The estimates include the padding, but min-width doesn't, so it is taken off. A minimum of
    // 3.85 times the default font size gives 3.00em.
    for (std::size_t column = 0; column < widths.size(); column++)
        styles += section + " :where(th:nth-child(" + std::to_string(column + 1) +
                  ")) { min-width: " + cssNumber((widths[column].min - cellPadding) / defaultFontSize) +
                  "em; }\n";
    // A named page for each section lets reports of different widths have different paper sizes in
    // one print. The table's font size carries the scale, and the column widths follow, as they
    // are in em.
    return styles + "@page " + id + " { size: " + cssNumber(page.width) + "pt " + cssNumber(page.height) +
           "pt; margin: " + cssNumber(PageLayout::margin) + "pt; }\n@media print { " + section +
           " { page: " + id + "; } " + section +
           " table { font-size: " + cssNumber(defaultFontSize * page.scale) + "pt; } }\n";
}

// The class picks the alignment and wrapping in pageStyle. The caller writes the content and the
// closing tag.
void beginCell(std::ostream& output, const char* element, const ResultColumn& column) {
    output << '<' << element;
    if (column.Type() == ValueType::number) output << " class=\"number\"";
    if (column.Type() == ValueType::date) output << " class=\"date\"";
    output << '>';
}

void writeTable(std::ostream& output, const ExportTable& table) {
    output << "<table>\n<thead><tr>";
    for (const ResultColumn* column : table.columns) {
        beginCell(output, "th", *column);
        output << escapedMarkup(column->Name()) << "</th>";
    }
    output << "</tr></thead>\n<tbody>\n";
    // Each entry is a row number for ShownText, not a position in the list. Every column gets a
    // cell, even if its text is empty, or the nth-child rules would hit the wrong columns.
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
    output << pageStart << "<title>" << escapedMarkup(title) << "</title>\n<style>\n" << pageStyle;
    // The first report is report1. The letters in front matter, as a CSS id selector can't start
    // with a plain digit.
    auto idOf = [](std::size_t index) { return "report" + std::to_string(index + 1); };
    for (std::size_t i = 0; i < reports.size(); i++)
        output << layoutStyle(reports[i].table, idOf(i)) << columnStyles(reports[i].table, idOf(i));
    output << "</style>\n";
    // Each style sheet has an element of its own, so a brace left open in one can't take in the
    // rules of the next report.
    for (std::size_t i = 0; i < reports.size(); i++)
        if (!reports[i].style.empty()) output << reportStyle(reports[i].style, idOf(i));
    output << "</head>\n<body>\n";
    for (std::size_t i = 0; i < reports.size(); i++) {
        output << "<section id=\"" << idOf(i) << "\">\n<h1>" << escapedMarkup(reports[i].table.title)
               << "</h1>\n";
        writeTable(output, reports[i].table);
        output << "</section>\n";
    }
    output << "</body>\n</html>\n";
}

}  // namespace reporting
