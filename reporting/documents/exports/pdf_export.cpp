#include "reporting/documents/exports/pdf_export.h"

#include <algorithm>
#include <memory>

#include "platform/pdf/pdf_file.h"
#include "reporting/documents/exports/cell_fill.h"
#include "reporting/documents/exports/page_layout.h"

namespace reporting {

namespace {

using platform::PdfColour, platform::PdfFile, platform::PdfPen, platform::PdfText, platform::PdfTextStyle;

constexpr double besideText = 3, aboveText = 2;  // margins of a cell
constexpr double titleSize = 16, footSize = 8, gapBelowTitle = 8;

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

PdfTextStyle textStyle(const ObjectFormat& format, platform::PdfAlignment alignment, double zoom) {
    return {.font = format.fontName.value_or(PdfTextStyle().font),
            .size = format.fontSize.value_or(usualLetterSize) * zoom,
            .isBold = format.isBold == true,
            .isItalic = format.isItalic == true,
            .isUnderlined = format.isUnderlined == true,
            .isStruckOut = format.isStruckOut == true,
            .colour = colourOf(format.textColour.value_or(Colour())),
            .alignment = alignment};
}

PageLayout layOut(PdfFile& file, const ExportTable& table) {
    constexpr double longestSide = 14400;  // which readers know
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const ObjectFormat& format = table.columns[column]->format;
        const auto name = file.MakeText(textStyle(nameFormat, {}, 1)),
                   value = file.MakeText(textStyle(format, {}, 1));
        const ColumnNeed need = needOf(
            table, column, [&](std::string_view text) { return name->WidthOf(text); },
            [&](std::string_view text) { return value->WidthOf(text); });
        needs.push_back({need.narrowest + 2 * besideText, need.widest + 2 * besideText});
    }
    return pageFor(needs, longestSide);
}

// A cell whose text goes on on the next page where a page has no room for it.
struct Cell {
    std::unique_ptr<PdfText> text;
    double width, room;  // with the margins and without
    std::optional<Colour> fill;
    VerticalAlignment vertical;
    std::size_t lines = 0, shown = 0;

    void Set(const std::string& value) {
        lines = text->Set(value, room);
        shown = 0;
    }
    double HeightLeft() const { return double(lines - shown) * text->LineHeight(); }
    void Show(double left, double top, double height);
};

void Cell::Show(double left, double top, double height) {
    const double rest = std::max(height - HeightLeft(), 0.0), bottom = top + height;
    if (vertical == VerticalAlignment::middle) top += rest / 2;
    if (vertical == VerticalAlignment::bottom) top += rest;
    constexpr double rounding = 0.01;
    const std::size_t first = shown;
    while (shown < lines && (shown == first || top + text->LineHeight() < bottom + rounding)) {
        text->ShowLine(shown++, left, top);
        top += text->LineHeight();
    }
}

PdfPen penOf(const ObjectFormat& format, const BorderSide& side) {
    constexpr PdfPen pens[] = {{0}, {0.5}, {1.5}, {3}, {3}, {0.5, 4}, {0.5, 1}};  // as BorderStyle
    const std::size_t style = std::size_t((format.*side.style).value_or(BorderStyle::thin));
    PdfPen pen = pens[std::min(style, std::size(pens) - 1)];
    const std::optional<Colour>& colour = format.*side.colour;
    if (!(format.*side.style)) pen.colour = colourOf(usualLine);
    if (colour) pen.colour = colourOf(*colour);
    return pen;
}

// The lines between cells. Where two of them have different borders, the thicker one counts.
class Grid {
public:
    void AddColumn(double width, const ObjectFormat& format) {
        const auto& [above, before, below, behind] = borderSides;
        pens.back() = std::max(pens.back(), penOf(format, before));
        pens.push_back(penOf(format, behind));
        rowPens.push_back(std::max(penOf(format, above), penOf(format, below)));
        edges.push_back(edges.back() + width);
    }

    void Draw(PdfFile& file, const std::vector<double>& rowEdges, double bottom) const {
        for (std::size_t i = 0; i < edges.size(); i++)
            if (pens[i].width > 0) file.DrawLine(edges[i], rowEdges.front(), edges[i], bottom, pens[i]);
        for (std::size_t start = 0, end; start < rowPens.size(); start = end) {
            for (end = start + 1; end < rowPens.size() && rowPens[end] == rowPens[start];) end++;
            for (const double edge : rowEdges)
                if (rowPens[start].width > 0)
                    file.DrawLine(edges[start], edge, edges[end], edge, rowPens[start]);
        }
    }

private:
    std::vector<double> edges{PageLayout::margin};
    std::vector<PdfPen> pens{PdfPen{0}}, rowPens;  // the former of the edges
};

class TablePages {
public:
    TablePages(PdfFile& pdf, const ExportTable& shown, int& lastPage);
    void Write();
    bool HasAllLetters() const { return hasAllLetters; }

private:
    void BeginPage();
    void EndPage();
    Cell CellOf(const ResultColumn& column, const ObjectFormat& format, double width) const;
    void ShowNames();
    void ShowRow(std::size_t row);
    double HeightLeft(const std::vector<Cell>& cells) const;
    void ShowCells(std::vector<Cell>& cells, double height);
    double ShowText(PdfText& place, const std::string& text, double textTop);  // gives its height

    double Bottom() const { return page.height - PageLayout::margin; }

    PdfFile& file;
    const ExportTable& table;
    int& pageNumber;
    const PageLayout page;
    const std::unique_ptr<PdfText> footNumber, footTitle;
    std::vector<Cell> names, values;
    Grid gridOfNames, gridOfRows;
    std::vector<double> rowEdges = {};  // on this page
    double top = 0;
    bool isFirstPage = true, hasAllLetters = true;
};

TablePages::TablePages(PdfFile& pdf, const ExportTable& shown, int& lastPage)
    : file(pdf),
      table(shown),
      pageNumber(lastPage),
      page(layOut(pdf, shown)),
      footNumber(pdf.MakeText({.size = footSize, .alignment = platform::PdfAlignment::centre})),
      footTitle(pdf.MakeText({.size = footSize})) {
    for (std::size_t i = 0; i < table.columns.size(); i++) {
        const ResultColumn& column = *table.columns[i];
        const double width = page.columns[i];
        names.push_back(CellOf(column, nameFormat, width));
        values.push_back(CellOf(column, column.format, width));
        gridOfNames.AddColumn(width, nameFormat);
        gridOfRows.AddColumn(width, column.format);
    }
}

Cell TablePages::CellOf(const ResultColumn& column, const ObjectFormat& format, double width) const {
    return {file.MakeText(textStyle(format, alignmentOf(column), page.zoom)), width,
            width - 2 * besideText * page.zoom, cellFill(format),
            format.vertical.value_or(VerticalAlignment::top)};
}

void TablePages::Write() {
    BeginPage();
    top += ShowText(*file.MakeText({.size = titleSize, .isBold = true}), table.title, top) + gapBelowTitle;
    ShowNames();
    for (const std::size_t row : table.rows) ShowRow(row);
    EndPage();
}

void TablePages::BeginPage() {
    file.BeginPage(page.width, page.height);
    top = PageLayout::margin;
}

// With its number, and which report it belongs to if that doesn't stand above.
void TablePages::EndPage() {
    const double footTop = page.height - PageLayout::margin / 2 - footSize;
    gridOfRows.Draw(file, rowEdges, top);
    ShowText(*footNumber, "Page " + std::to_string(++pageNumber), footTop);
    if (!isFirstPage) ShowText(*footTitle, table.title, footTop);
    isFirstPage = false;
    file.EndPage();
}

void TablePages::ShowNames() {
    for (std::size_t i = 0; i < names.size(); i++) names[i].Set(table.columns[i]->Name());
    const double start = top;
    ShowCells(names, std::min(HeightLeft(names), (Bottom() - top) / 2));  // so that rows have room
    gridOfNames.Draw(file, {start}, top);  // the line below belongs to the first row
    rowEdges = {top};
}

// Where little room is left, a row begins the next page instead of going on there.
void TablePages::ShowRow(std::size_t row) {
    constexpr double little = 0.25;  // of a page
    for (std::size_t i = 0; i < values.size(); i++) values[i].Set(table.ShownText(i, row));
    for (double height; (height = HeightLeft(values)) > 0;) {
        if (top + height > Bottom() && Bottom() - top < little * page.height && rowEdges.size() > 1) {
            EndPage();
            BeginPage();
            ShowNames();
        }
        ShowCells(values, std::min(height, Bottom() - top));
        rowEdges.push_back(top);
    }
}

double TablePages::HeightLeft(const std::vector<Cell>& cells) const {
    double height = 0;
    for (const Cell& cell : cells) height = std::max(height, cell.HeightLeft());
    return height > 0 ? height + 2 * aboveText * page.zoom : 0;
}

void TablePages::ShowCells(std::vector<Cell>& cells, double height) {
    const double above = aboveText * page.zoom;
    double left = PageLayout::margin;
    for (Cell& cell : cells) {
        if (cell.fill) file.Fill(left, top, cell.width, height, colourOf(*cell.fill));
        cell.Show(left + besideText * page.zoom, top + above, height - 2 * above);
        hasAllLetters = hasAllLetters && !cell.text->HasUnknownLetters();
        left += cell.width;
    }
    top += height;
}

double TablePages::ShowText(PdfText& place, const std::string& text, double textTop) {
    const std::size_t lines = place.Set(text, page.Room());
    for (std::size_t line = 0; line < lines; line++)
        place.ShowLine(line, PageLayout::margin, textTop + double(line) * place.LineHeight());
    hasAllLetters = hasAllLetters && !place.HasUnknownLetters();
    return double(lines) * place.LineHeight();
}

}  // namespace

bool exportAsPdf(std::ostream& output, const std::string& title, const std::vector<ExportTable>& tables) {
    const std::unique_ptr<PdfFile> file = PdfFile::Create(output, title);
    int lastPage = 0;
    bool hasAllLetters = true;
    for (const ExportTable& table : tables) {
        TablePages pages(*file, table, lastPage);
        pages.Write();
        hasAllLetters = hasAllLetters && pages.HasAllLetters();
    }
    file->Finish();
    return hasAllLetters;
}

}  // namespace reporting
