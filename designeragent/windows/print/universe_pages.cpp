/*
 * Lays out a universe as numbered pages and paints them on a paged device. The description comes
 * first, as a list of items for each page, and the parts of the structure drawing follow. Both
 * depend on the paper, so they are made in the constructor and again when UsePaper brings another
 * one. Positions are in PageSetup units, and Print scales the painter to the resolution of the
 * device. The PDF writer runs such a print into memory before it touches the file.
 */
#include "designeragent/windows/print/universe_pages.h"

#include <QBuffer>
#include <QDate>
#include <QFontMetrics>
#include <QLocale>
#include <QPainter>
#include <QPdfWriter>
#include <stdexcept>

#include "designeragent/print/drawn_parts.h"
#include "designeragent/print/universe_print_writer.h"
#include "designeragent/windows/print/page_layout.h"
#include "designeragent/windows/structure/structure_painter.h"
#include "platform/file_replacement.h"

namespace {

QFont fontOf(PrintFont font) {
    QFont result("Helvetica");
    // The size is in pixels because one pixel is one page unit here. A size in points would depend
    // on the resolution of the device.
    result.setPixelSize(font.size * PageSetup::unitsPerPoint);
    // The style is a set of bits: 1 is bold, 2 italic and 4 underlined, so 3 is bold italic.
    int style = int(font.style);
    result.setBold(style & 1);
    result.setItalic(style & 2);
    result.setUnderline(style & 4);
    return result;
}

// Measures with the same fonts that drawItem paints with, so the widths used for the layout are in
// the units of the page.
class FontMeasure : public PrintMeasure {
public:
    int WidthOf(const std::string& text, PrintFont font) const override {
        return QFontMetrics(fontOf(font)).horizontalAdvance(QString::fromStdString(text));
    }
    int HeightOf(PrintFont font) const override { return QFontMetrics(fontOf(font)).height(); }
};

void drawItem(QPainter& painter, const PrintItem& item) {
    QRect place(QPoint(item.left, item.top), QPoint(item.right, item.bottom));
    if (item.kind == PrintItem::Kind::frame) return painter.drawRect(place);
    // A rule uses only the top edge of its place.
    if (item.kind == PrintItem::Kind::rule) return painter.drawLine(place.topLeft(), place.topRight());
    constexpr int belowTexts = 60;  // from the baseline, which all texts of a line share
    painter.setFont(fontOf(item.font));
    // This form of drawText takes the baseline: an item whose bottom is 300 has its text on 240.
    painter.drawText(place.left(), place.bottom() - belowTexts, QString::fromStdString(item.text));
}

// Fixed colours for paper, so that a dark theme of the desktop doesn't get into the print.
QPalette paperColours() {
    QPalette colours(Qt::black, QColor(238, 238, 238), Qt::white, Qt::darkGray, Qt::gray, Qt::black,
                     Qt::white);
    colours.setColor(QPalette::Disabled, QPalette::Text, Qt::darkGray);
    colours.setColor(QPalette::Disabled, QPalette::ButtonText, Qt::darkGray);
    return colours;
}

}  // namespace

// The description is passed as a function because each new layout writes it again. The function
// copies the settings but refers to the universe, which must outlive the pages.
UniversePages::UniversePages(const reporting::Universe& printedUniverse,
                             const DesignerSettings& printSettings)
    : UniversePages(
          printedUniverse, printSettings,
          [&printedUniverse, printSettings](PrintLines& lines) {
              UniversePrintWriter(printedUniverse, printSettings, lines).Write();
          },
          printSettings.printsDrawing) {}

UniversePages::UniversePages(const reporting::Universe& printedUniverse,
                             const std::function<void(PrintLines&)>& describe)
    : UniversePages(printedUniverse, {}, describe, false) {}

// The paper is read from the member `universe`, so that member must stay declared before `paper`.
UniversePages::UniversePages(const reporting::Universe& printedUniverse,
                             const DesignerSettings& printSettings,
                             std::function<void(PrintLines&)> describeUniverse, bool hasDrawing)
    : universe(printedUniverse),
      settings(printSettings),
      paper(pageSetupOf(universe)),
      measure(std::make_unique<FontMeasure>()),
      describe(std::move(describeUniverse)) {
    // Without tables and notes there is no drawing, and the pages hold the description alone.
    if (hasDrawing && universe.Tables().Count() + universe.Notes().Count() > 0) {
        int unit = int(settings.gridUnit);
        // The unit is captured by value, as the drawing may call the function after this
        // constructor has ended.
        drawing = std::make_unique<StructureDrawing>(
            universe, settings, [unit](std::string_view text) { return structureTextWidth(text, unit); });
    }
    LayOut();
    // The count is known only after the layout.
    if (Count() == 0) throw std::runtime_error(nothingToPrint);
}

UniversePages::~UniversePages() = default;

void UniversePages::UsePaper(const PageSetup& chosen) {
    if (chosen == paper) return;
    // Checked before anything is changed, so that a refused paper leaves the old paper and its
    // pages in place.
    chosen.RequireRoom();
    paper = chosen;
    LayOut();
}

void UniversePages::LayOut() {
    // The new list replaces the old one first, so a repeated layout starts empty and doesn't
    // append to the earlier pages.
    describe(description.emplace(*measure, paper.ContentWidth(), paper.ContentHeight()));
    // The drawing itself is made once; only its division into pages depends on the paper.
    if (drawing) drawingPages = drawnParts(*drawing, paper);
}

int UniversePages::Count() const {
    // An empty description counts as no page, whatever its list of pages holds. With 3 pages of
    // description and 2 parts of the drawing the count is 5.
    return (description->IsEmpty() ? 0 : int(description->Pages().size())) + int(drawingPages.size());
}

bool UniversePages::Print(QPagedPaintDevice& device, int from, int to,
                          const std::function<bool(int page)>& goesOn) const {
    QPainter painter;
    if (!painter.begin(&device)) return false;
    // Makes unitsPerInch units cover one inch of the device, separately for each direction as the
    // resolutions may differ.
    painter.scale(double(device.logicalDpiX()) / PageSetup::unitsPerInch,
                  double(device.logicalDpiY()) / PageSetup::unitsPerInch);
    for (int page = from; page <= to; page++) {
        if (!goesOn(page)) return false;
        // The painter has opened the first page already, so a new one is needed only before those
        // that follow. It comes after the question, so that stopping leaves no blank page.
        if (page > from && !device.newPage()) return false;
        // DrawPage moves the origin and may scale and clip; without the restore this would add up
        // from page to page.
        painter.save();
        DrawPage(painter, page);
        painter.restore();
    }
    return painter.end();
}

void UniversePages::DrawPage(QPainter& painter, int page) const {
    painter.setPen(QPen(Qt::black, 10));
    DrawEdges(painter, page);
    // The edges are placed from the top of the printable area, but the content starts below the
    // strip for the header.
    painter.translate(0, PageSetup::edgeHeight);
    int described = Count() - int(drawingPages.size());
    // With 3 pages of description, page 4 shows drawing part 0 and page 5 shows part 1.
    if (page > described) return DrawDrawing(painter, drawingPages[std::size_t(page - described - 1)]);
    for (const PrintItem& item : description->Pages()[std::size_t(page - 1)]) drawItem(painter, item);
}

void UniversePages::DrawEdges(QPainter& painter, int page) const {
    // Header and footer each fill the outer half of their strip; the inner half stays empty as a
    // gap to the content.
    int width = paper.ContentWidth(), height = PageSetup::edgeHeight / 2;
    QRect header(0, 0, width, height);
    QRect footer(0, paper.ContentHeight() + PageSetup::edgeHeight + height, width, height);
    painter.setFont(fontOf({}));
    QString name = QString::fromStdString(universe.Definition().name);
    // A long name is shortened to three quarters of the width, which leaves the last quarter for
    // the date.
    painter.drawText(header, Qt::AlignLeft,
                     painter.fontMetrics().elidedText(name, Qt::ElideRight, width * 3 / 4));
    painter.drawText(header, Qt::AlignRight, QLocale().toString(QDate::currentDate(), QLocale::ShortFormat));
    painter.drawLine(header.bottomLeft(), header.bottomRight());
    painter.drawLine(footer.topLeft(), footer.topRight());
    painter.drawText(footer, Qt::AlignRight | Qt::AlignBottom, QString("Page %1/%2").arg(page).arg(Count()));
}

void UniversePages::DrawDrawing(QPainter& painter, const DrawingBox& part) const {
    painter.scale(DrawingPages::unitLength, DrawingPages::unitLength);
    // The clip is set in drawing units before the origin moves, so it covers the part's size from
    // the page corner. It cuts off elements that reach into a neighbouring part.
    painter.setClipRect(0, 0, part.right - part.left, part.bottom - part.top);
    painter.translate(-part.left, -part.top);
    StructurePainter(painter, *drawing, settings, paperColours(), StructurePainter::Use::paper).DrawAll(part);
}

static const QString creatorOfPdf = "Plinth, the designer of universes";

bool writePdf(const QString& path, const QString& title, const PageSetup& paper,
              const std::function<bool(QPagedPaintDevice&)>& print) {
    QBuffer written;
    written.open(QIODevice::WriteOnly);
    {
        // The writer lives only in this block, so it is finished before the buffer is read.
        QPdfWriter pdf(&written);
        pdf.setTitle(title);
        pdf.setCreator(creatorOfPdf);
        // With this resolution the scale in Print becomes 1, and page units go into the PDF
        // unchanged.
        pdf.setResolution(PageSetup::unitsPerInch);
        pdf.setPageLayout(pageLayoutOf(paper));
        // Returns before the file is touched, so an existing one stays as it was.
        if (!print(pdf)) return false;
    }
    const QByteArray& contents = written.data();
    std::string file = path.toStdString();
    if (std::error_code failure =
            platform::replaceFile(file, {contents.data(), std::size_t(contents.size())}))
        throw std::runtime_error(file + " can't be written: " + failure.message());
    return true;
}
