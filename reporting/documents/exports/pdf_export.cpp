#include "reporting/documents/exports/pdf_export.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <sstream>
#include <stdexcept>

#include "platform/pdf/pdf_file.h"
#include "reporting/documents/exports/last_page.h"
#include "reporting/documents/exports/page_count.h"
#include "reporting/documents/exports/pdf_column.h"

namespace reporting {

namespace {

// Lengths are in points; the pages are A4.
constexpr double shortSide = 595.28, longSide = 841.89;
constexpr double usualMargin = 40;
constexpr double titleLetters = 16, gapBelowTitle = 8;
constexpr double leastPiece = 40;  // of a row that goes on on the next page
constexpr platform::PdfColour headingFill{238, 238, 238};

class TablePages {
public:
    TablePages(platform::PdfFile& pdf, const ExportTable& shown, const PageColumns& layout, int& lastPage);
    void Write();
    double Count();  // the last page as far as it is filled; what they show is of no use then
    bool HasAllLetters() const { return hasAllLetters; }

private:
    void BeginPage();
    void EndPage();
    void ShowFoot();
    void ShowTitle();
    void ShowHeading();
    void ShowRow(std::size_t row);

    double Bottom() const { return height - margin; }

    platform::PdfFile& file;
    const ExportTable& table;
    int& pageNumber;
    std::vector<PdfColumn> columns;
    double zoom;  // of letters on their sheet
    double width = shortSide, height = longSide, margin = usualMargin, titleSize = titleLetters,
           titleGap = gapBelowTitle,
           footSize = 8;  // before the zoom, so that they are alike on all pages
    double top = 0, firstRowTop = 0;
    bool isFirstPage = true;
    bool areCounted = false;
    bool hasAllLetters = true;
};

TablePages::TablePages(platform::PdfFile& pdf, const ExportTable& shown, const PageColumns& layout,
                       int& lastPage)
    : file(pdf), table(shown), pageNumber(lastPage), zoom(layout.zoom) {
    if (!layout.isUpright) std::swap(width, height);
    for (double* length : {&width, &height, &margin, &titleSize, &titleGap, &footSize})
        *length *= layout.sheet / zoom;
    for (std::size_t column = 0; column < table.columns.size(); ++column) {
        PdfColumn& added = columns.emplace_back(file, table, column);
        added.marginAbove = PdfColumn::usualMarginAbove * layout.marginAbove;
        added.TakeWidth(layout.widths[column], layout.areWordsWhole[column]);
        if (layout.areNamesUpright[column]) added.TurnName(layout.uprightLine);
    }
}

void TablePages::Write() {
    BeginPage();
    ShowTitle();
    ShowHeading();
    for (std::size_t row : table.rows) ShowRow(row);
    EndPage();
}

double TablePages::Count() {
    areCounted = true;
    Write();
    return pageNumber - 1 + (top - firstRowTop) / (Bottom() - firstRowTop);
}

void TablePages::BeginPage() {
    file.BeginPage(width * zoom, height * zoom, zoom);
    top = margin;
}

void TablePages::EndPage() {
    ShowFoot();
    file.EndPage();
    isFirstPage = false;
}

// The number, and which report the page belongs to if that doesn't stand above.
void TablePages::ShowFoot() {
    constexpr double roomForTitle = 0.4;
    const double footTop = height - margin / 2 - footSize;
    auto number = file.MakeText({.size = footSize, .alignment = platform::PdfAlignment::centre});
    number->Wrap(width - 2 * margin);
    number->Set("Page " + std::to_string(++pageNumber));
    number->Show(margin, footTop, footSize);
    if (isFirstPage) return;
    auto title = file.MakeText({.size = footSize});
    title->Wrap(roomForTitle * (width - 2 * margin));
    title->Set(table.title);
    title->Show(margin, footTop, footSize);
}

void TablePages::ShowTitle() {
    auto title = file.MakeText({.size = titleSize, .isBold = true});
    title->Wrap(width - 2 * margin);
    title->Set(table.title);
    hasAllLetters = hasAllLetters && !title->HasUnknownLetters();
    double room = (Bottom() - top) / 2;
    title->Show(margin, top, room);
    top += std::min(title->Height(), room) + titleGap;
}

void TablePages::ShowHeading() {
    double left = margin, needed = 0;
    for (PdfColumn& column : columns) {
        needed = std::max(needed, column.NameHeight());
        hasAllLetters = hasAllLetters && !column.heading->HasUnknownLetters();
    }
    needed = std::min(needed, (Bottom() - top) / 2);
    const bool hasUprightNames = std::ranges::any_of(columns, &PdfColumn::HasUprightName);
    for (PdfColumn& column : columns) {
        platform::PdfBox box{left, top, column.width, needed};
        file.Fill(box, headingFill);
        column.ShowName(box, hasUprightNames);
        PdfColumn::ShowBorders(file, box, ObjectFormat());
        left += column.width;
    }
    top += needed;
    firstRowTop = top;
}

void TablePages::ShowRow(std::size_t row) {
    for (PdfColumn& column : columns) {
        column.Take(row);
        hasAllLetters = hasAllLetters && !column.value->HasUnknownLetters();
    }
    bool isWhole = false;
    while (!isWhole) {
        double needed = 0;
        for (const PdfColumn& column : columns) needed = std::max(needed, column.HeightLeft());
        const double rest = Bottom() - top;
        if (needed > rest && rest < mostEmpty * (Bottom() - firstRowTop)) {
            EndPage();
            BeginPage();
            ShowHeading();
        }
        if (areCounted && top + needed <= Bottom()) {  // drawing takes the most time
            top += needed;
            return;
        }
        double shown = needed, left = margin;
        if (top + needed > Bottom()) shown = std::min(Bottom() - top, needed - leastPiece);
        isWhole = true;
        for (PdfColumn& column : columns) {
            isWhole = column.Show({left, top, column.width, shown}) && isWhole;
            left += column.width;
        }
        top += shown;
    }
}

PageCount pageCount(const ExportTable& table) {
    constexpr double lineHeight = 1.15;
    return PageCount(table, {.shortSide = shortSide - 2 * usualMargin,
                             .longSide = longSide - 2 * usualMargin,
                             .title = lineHeight * titleLetters + gapBelowTitle,
                             .letters = PdfColumn::usualSize,
                             .besideText = PdfColumn::padding,
                             .aboveText = PdfColumn::usualMarginAbove});
}

// An estimate tells which steps are worth a try, as it takes long to lay out all texts.
PageColumns withoutNearlyEmptyPage(const ExportTable& table, const PageColumns& layout,
                                   const PageCount& estimate) {
    if (table.rows.size() > mostRowsToCount) return layout;
    auto lower = [&](int step) { return withLowerRows(layout, step, PdfColumn::usualSize); };
    auto pagesWith = [&](int step) {
        std::ostringstream nowhere;
        const std::unique_ptr<platform::PdfFile> file = platform::PdfFile::Create(nowhere, "");
        int count = 0;
        return TablePages(*file, table, lower(step), count).Count();
    };
    const double usual = pagesWith(0), full = std::floor(usual), share = usual / estimate.With(layout);
    if (!isLastPageNearlyEmpty(usual)) return layout;
    for (int step = 1; step <= mostLowerRows; step++) {
        if (share * estimate.With(lower(step)) > full) continue;
        const double pages = pagesWith(step);
        if (pages <= full && (step == mostLowerRows || !isLastPageNearlyEmpty(pages))) return lower(step);
    }
    return layout;
}

PageColumns layOut(platform::PdfFile& file, const ExportTable& table) {
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); ++column)
        needs.push_back(PdfColumn(file, table, column).Need());
    const PageCount count = pageCount(table);
    const PageColumns layout =
        columnsOnPages(needs, {.upright = shortSide - 2 * usualMargin,
                               .lying = longSide - 2 * usualMargin,
                               .rows = table.rows.size(),
                               .mayBreakAddresses = true,
                               .turnedLetters = PdfColumn::usualSize,
                               .pagesWith = [&](const PageColumns& page) { return count.With(page); }});
    return withoutNearlyEmptyPage(table, layout, count);
}

}  // namespace

bool exportAsPdf(std::ostream& output, const std::string& title, const std::vector<ExportTable>& tables) {
    std::unique_ptr<platform::PdfFile> file = platform::PdfFile::Create(output, title);
    if (!file)
        throw std::runtime_error(
            "PDF files need Pango, which isn't there. Install the package libpangocairo-1.0-0.");
    int lastPage = 0;
    bool hasAllLetters = true;
    for (const ExportTable& table : tables) {
        TablePages pages(*file, table, layOut(*file, table), lastPage);
        pages.Write();
        hasAllLetters = hasAllLetters && pages.HasAllLetters();
    }
    file->Finish();
    return hasAllLetters;
}

}  // namespace reporting
