/*
 * Writes tables into one PDF file, each from a new page on. For each table, layOut measures the
 * texts in their fonts and chooses the page and the widths; a TablePages then shows the title, the
 * names of the columns and row after row, while top moves down the page. A row that doesn't fit
 * begins a new page, on which the names are repeated. The borders of the rows are drawn when a
 * page ends, since their edges are known only then. The page number goes on from table to table.
 */
#include "reporting/documents/exports/pdf_export.h"

#include <algorithm>
#include <memory>

#include "platform/pdf/pdf_file.h"
#include "reporting/documents/exports/column_widths.h"

namespace reporting {

namespace {

using platform::PdfColour, platform::PdfFile, platform::PdfPen, platform::PdfText, platform::PdfTextStyle;

constexpr double horizontalPadding = 3, verticalPadding = 2;  // of cells
// Unlike the cells, the title and the footer keep their size when a table is scaled down.
constexpr double titleSize = 16, footerSize = 8, gapBelowTitle = 8;

PdfColour colourOf(const Colour& colour) {
    return colour.isAutomatic ? PdfColour{} : PdfColour{colour.red, colour.green, colour.blue};
}

platform::PdfAlignment alignmentOf(const ResultColumn& column) {
    using enum platform::PdfAlignment;
    switch (column.format.horizontal.value_or(HorizontalAlignment::general)) {
        case HorizontalAlignment::left: return left;
        case HorizontalAlignment::centre: return centre;
        case HorizontalAlignment::right: return right;
        case HorizontalAlignment::justified: return justified;
        default: return column.Type() == ValueType::number ? right : left;
    }
}

PdfTextStyle textStyle(const ObjectFormat& format, platform::PdfAlignment alignment, double scale) {
    return {.font = format.fontName.value_or(PdfTextStyle().font),
            .size = format.fontSize.value_or(defaultFontSize) * scale,
            .isBold = format.isBold == true,
            .isItalic = format.isItalic == true,
            .isUnderlined = format.isUnderlined == true,
            .isStruckOut = format.isStruckOut == true,
            .colour = colourOf(format.textColour.value_or(Colour())),
            .alignment = alignment};
}

// The page and the widths of columns for a table. Texts are measured here in their fonts; contentWidth and
// pageFor decide for all formats.
PageLayout layOut(PdfFile& file, const ExportTable& table) {
    constexpr double longestSide = 14400;  // the limit of PDF readers
    std::vector<ContentWidth> widths;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const ObjectFormat& format = table.columns[column]->format;
        // Only widths are measured here, so the alignment doesn't matter, and the scale is 1
        // because the page that decides it isn't chosen yet.
        const auto header = file.MakeText(textStyle(headerFormat, {}, 1)),
                   value = file.MakeText(textStyle(format, {}, 1));
        const ContentWidth width = contentWidth(
            table, column, [&](std::string_view line) { return header->WidthOf(line); },
            [&](std::string_view line) { return value->WidthOf(line); });
        widths.push_back({width.min + 2 * horizontalPadding, width.max + 2 * horizontalPadding});
    }
    return pageFor(widths, longestSide);
}

// A cell of the current row. Lines that have no room on a page are shown on the next one.
struct Cell {
    std::unique_ptr<PdfText> text;
    double width, textWidth;  // with the padding and without
    std::optional<Colour> fill;
    VerticalAlignment vertical;
    // The number of lines into which the text wraps, and how many of them are done; shown never
    // exceeds lines.
    std::size_t lines = 0, shown = 0;

    void Set(const std::string& value) {
        lines = text->Set(value, textWidth);
        shown = 0;
    }
    double RemainingHeight() const { return double(lines - shown) * text->LineHeight(); }
    void Show(double left, double top, double height);
};

void Cell::Show(double left, double top, double height) {
    // The vertical alignment matters only where all lines fit; else rest is 0 and they start at
    // the top.
    const double rest = std::max(height - RemainingHeight(), 0.0), bottom = top + height;
    if (vertical == VerticalAlignment::middle) top += rest / 2;
    if (vertical == VerticalAlignment::bottom) top += rest;
    // Sums of fractions can end a little beyond the bottom, and the last line that fits would then
    // move to the next page.
    constexpr double tolerance = 0.01;
    const std::size_t first = shown;
    // With lines of 11 points and a height of 33, three of five lines are shown, and the next call
    // goes on with the fourth. One line is shown even if the height is too small for it, so that
    // each call gets further and the loop in ShowRow ends.
    while (shown < lines && (shown == first || top + text->LineHeight() < bottom + tolerance)) {
        text->ShowLine(shown++, left, top);
        top += text->LineHeight();
    }
}

PdfPen penOf(const ObjectFormat& format, const BorderSide& side) {
    constexpr PdfPen pens[] = {{0}, {0.5}, {1.5}, {3}, {3}, {0.5, 4}, {0.5, 1}};  // as BorderStyle
    const std::size_t style = std::size_t((format.*side.style).value_or(BorderStyle::thin));
    PdfPen pen = pens[std::min(style, std::size(pens) - 1)];
    const std::optional<Colour>& colour = format.*side.colour;
    // A colour of the format wins; the default one is only for sides without a style.
    if (!(format.*side.style)) pen.colour = colourOf(defaultBorderColour);
    if (colour) pen.colour = colourOf(*colour);
    return pen;
}

// The borders of all cells. Neighbours share one border, the thicker of both, as in web pages.
class Grid {
public:
    void AddColumn(double width, const ObjectFormat& format) {
        const auto& [top, left, bottom, right] = borderSides;
        // The left side of this column and the right side of the one before are the same line. For
        // this, verticalPens starts with an empty pen and has, like columnEdges, one entry more
        // than there are columns: widths of 100 and 50 make the edges 40, 140 and 190.
        verticalPens.back() = std::max(verticalPens.back(), penOf(format, left));
        verticalPens.push_back(penOf(format, right));
        // A line between two rows is the bottom of one and the top of the next, and both have the
        // same format.
        horizontalPens.push_back(std::max(penOf(format, top), penOf(format, bottom)));
        columnEdges.push_back(columnEdges.back() + width);
    }

    // Needs at least one row edge, where the vertical lines begin; ShowHeader provides it on each
    // page.
    void Draw(PdfFile& file, const std::vector<double>& rowEdges, double bottom) const {
        for (std::size_t i = 0; i < columnEdges.size(); i++) {
            const double x = columnEdges[i];
            if (verticalPens[i].width > 0) file.DrawLine(x, rowEdges.front(), x, bottom, verticalPens[i]);
        }
        for (std::size_t start = 0, end; start < horizontalPens.size(); start = end) {
            const PdfPen& pen = horizontalPens[start];
            // Neighbouring columns with equal pens get one line from end to end rather than a line
            // each.
            for (end = start + 1; end < horizontalPens.size() && horizontalPens[end] == pen;) end++;
            if (pen.width <= 0) continue;
            for (const double y : rowEdges) file.DrawLine(columnEdges[start], y, columnEdges[end], y, pen);
        }
    }

private:
    std::vector<double> columnEdges{PageLayout::margin};
    std::vector<PdfPen> verticalPens{PdfPen{0}};  // of each edge
    std::vector<PdfPen> horizontalPens;           // of each column
};

class TablePages {
public:
    TablePages(PdfFile& pdf, const ExportTable& shown, int& lastPage);
    void Write();
    bool HasAllGlyphs() const { return hasAllGlyphs; }

private:
    void BeginPage();
    void EndPage();
    Cell CellOf(const ResultColumn& column, const ObjectFormat& format, double width) const;
    void ShowHeader();
    void ShowRow(std::size_t row);
    double RemainingHeight(const std::vector<Cell>& cells) const;
    void ShowCells(std::vector<Cell>& cells, double height);
    double ShowText(PdfText& place, const std::string& text, double textTop);  // returns its height

    double Bottom() const { return page.height - PageLayout::margin; }

    PdfFile& file;
    const ExportTable& table;
    int& pageNumber;
    const PageLayout page;
    const std::unique_ptr<PdfText> footerNumber, footerTitle;
    std::vector<Cell> header, values;
    Grid headerGrid, valueGrid;
    std::vector<double> rowEdges = {};  // on this page
    double top = 0;
    bool isFirstPage = true, hasAllGlyphs = true;
};

TablePages::TablePages(PdfFile& pdf, const ExportTable& shown, int& lastPage)
    : file(pdf),
      table(shown),
      pageNumber(lastPage),
      page(layOut(pdf, shown)),
      footerNumber(pdf.MakeText({.size = footerSize, .alignment = platform::PdfAlignment::centre})),
      footerTitle(pdf.MakeText({.size = footerSize})) {
    for (std::size_t i = 0; i < table.columns.size(); i++) {
        const ResultColumn& column = *table.columns[i];
        const double width = page.columns[i];
        header.push_back(CellOf(column, headerFormat, width));
        values.push_back(CellOf(column, column.format, width));
        headerGrid.AddColumn(width, headerFormat);
        valueGrid.AddColumn(width, column.format);
    }
}

Cell TablePages::CellOf(const ResultColumn& column, const ObjectFormat& format, double width) const {
    // The widths from the layout are scaled already; the padding and the letters are scaled here.
    // Names are aligned like the values below them.
    return {file.MakeText(textStyle(format, alignmentOf(column), page.scale)), width,
            width - 2 * horizontalPadding * page.scale, format.Fill(),
            format.vertical.value_or(VerticalAlignment::top)};
}

void TablePages::Write() {
    BeginPage();
    top += ShowText(*file.MakeText({.size = titleSize, .isBold = true}), table.title, top) + gapBelowTitle;
    ShowHeader();
    for (const std::size_t row : table.rows) ShowRow(row);
    EndPage();
}

void TablePages::BeginPage() {
    file.BeginPage(page.width, page.height);
    top = PageLayout::margin;
}

// The footer has the number of the page and, from the second one on, the title of the table.
void TablePages::EndPage() {
    // With a margin of 40 points the footer starts 28 above the edge of the page, and so below the
    // rows, which end at Bottom.
    const double footerTop = page.height - PageLayout::margin / 2 - footerSize;
    // At this point top is the end of the last row. The lines come after the fills, which would
    // otherwise cover them.
    valueGrid.Draw(file, rowEdges, top);
    ShowText(*footerNumber, "Page " + std::to_string(++pageNumber), footerTop);
    if (!isFirstPage) ShowText(*footerTitle, table.title, footerTop);
    isFirstPage = false;
    file.EndPage();
}

void TablePages::ShowHeader() {
    // The names are set anew on each page, as a cell counts the lines it has shown.
    for (std::size_t i = 0; i < header.size(); i++) header[i].Set(table.columns[i]->Name());
    const double start = top;
    // Names take at most half of what is left of the page, so that rows find room below them.
    ShowCells(header, std::min(RemainingHeight(header), (Bottom() - top) / 2));
    headerGrid.Draw(file, {start}, top);  // the line below it is drawn with the rows
    // Drops the edges of the page before. A single edge means that no row is on this page yet.
    rowEdges = {top};
}

// A row that doesn't fit begins a new page. Only a row higher than a page is divided.
void TablePages::ShowRow(std::size_t row) {
    for (std::size_t i = 0; i < values.size(); i++) values[i].Set(table.ShownText(i, row));
    for (double height = RemainingHeight(values); height > 0; height = RemainingHeight(values)) {
        // On a page that has no rows yet, a new page wouldn't help and would be followed by others
        // without end. So the row is shown there as far as it fits, and the next round takes the
        // rest to a new page.
        if (top + height > Bottom() && rowEdges.size() > 1) {
            EndPage();
            BeginPage();
            ShowHeader();
        }
        ShowCells(values, std::min(height, Bottom() - top));
        rowEdges.push_back(top);
    }
}

double TablePages::RemainingHeight(const std::vector<Cell>& cells) const {
    double height = 0;
    for (const Cell& cell : cells) height = std::max(height, cell.RemainingHeight());
    // Padding alone doesn't count, as a height of 0 tells ShowRow that the row is done.
    return height > 0 ? height + 2 * verticalPadding * page.scale : 0;
}

void TablePages::ShowCells(std::vector<Cell>& cells, double height) {
    const double padding = verticalPadding * page.scale;
    double left = PageLayout::margin;
    for (Cell& cell : cells) {
        // The fill covers the whole height of the row, even if the text of this cell is shorter or
        // has already ended.
        if (cell.fill) file.Fill(left, top, cell.width, height, colourOf(*cell.fill));
        cell.Show(left + horizontalPadding * page.scale, top + padding, height - 2 * padding);
        hasAllGlyphs = hasAllGlyphs && !cell.text->HasMissingGlyphs();
        left += cell.width;
    }
    top += height;
}

double TablePages::ShowText(PdfText& place, const std::string& text, double textTop) {
    const std::size_t lines = place.Set(text, page.PrintableWidth());
    for (std::size_t line = 0; line < lines; line++)
        place.ShowLine(line, PageLayout::margin, textTop + double(line) * place.LineHeight());
    hasAllGlyphs = hasAllGlyphs && !place.HasMissingGlyphs();
    return double(lines) * place.LineHeight();
}

}  // namespace

bool exportAsPdf(std::ostream& output, const std::string& title, const std::vector<ExportTable>& tables) {
    const std::unique_ptr<PdfFile> file = PdfFile::Create(output, title);
    int lastPage = 0;
    bool hasAllGlyphs = true;
    for (const ExportTable& table : tables) {
        TablePages pages(*file, table, lastPage);
        // Has to come before HasAllGlyphs, which knows only about texts that were shown.
        pages.Write();
        hasAllGlyphs = hasAllGlyphs && pages.HasAllGlyphs();
    }
    file->Finish();
    return hasAllGlyphs;
}

}  // namespace reporting
