/*
 * Writes the description of a universe as a PDF. UniversePrintWriter fills a PrintList, which gets
 * the sizes of texts from DeviceMeasure, and the items of each page are then drawn between a
 * header and a footer. Measuring and drawing share fontOf and the same device, so the layout fits
 * what is drawn. The output goes through a QSaveFile, so the file at the path is replaced only by
 * the commit at the end.
 */
#include "designeragent/windows/description_pdf.h"

#include <QDate>
#include <QFontMetrics>
#include <QLocale>
#include <QPageLayout>
#include <QPainter>
#include <QPdfWriter>
#include <QSaveFile>
#include <stdexcept>

#include "designeragent/print/print_list.h"
#include "designeragent/print/universe_print_writer.h"

namespace {

// A point is 1/72 inch and so 20 of these units; the pen of 10 units below draws lines of half a
// point.
constexpr int unitsPerInch = 1440;
constexpr int edgeHeight = 500;  // of the header and of the footer

QFont fontOf(PrintFont font) {
    QFont result("Helvetica", font.size);
    // The style is a set of bits: 3, for example, is bold and italic.
    int style = int(font.style);
    result.setBold(style & 1);
    result.setItalic(style & 2);
    result.setUnderline(style & 4);
    return result;
}

class DeviceMeasure : public PrintMeasure {
public:
    explicit DeviceMeasure(QPaintDevice& paintDevice) : device(paintDevice) {}

    int WidthOf(const std::string& text, PrintFont font) const override {
        // With the device given, the metrics are in its units and not in those of the screen.
        return QFontMetrics(fontOf(font), &device).horizontalAdvance(QString::fromStdString(text));
    }
    int HeightOf(PrintFont font) const override { return QFontMetrics(fontOf(font), &device).height(); }

private:
    QPaintDevice& device;
};

void drawItem(QPainter& painter, const PrintItem& item) {
    QRect place(QPoint(item.left, item.top), QPoint(item.right, item.bottom));
    if (item.kind == PrintItem::Kind::frame) return painter.drawRect(place);
    if (item.kind == PrintItem::Kind::rule) return painter.drawLine(place.topLeft(), place.topRight());
    painter.setFont(fontOf(item.font));
    // Text that is larger than its rectangle runs over the edge instead of being cut off.
    painter.drawText(place, Qt::AlignLeft | Qt::AlignTop | Qt::TextDontClip,
                     QString::fromStdString(item.text));
}

void drawEdges(QPainter& painter, const QString& name, const QString& pageNumber) {
    int width = painter.device()->width(), height = painter.device()->height();
    // Header and footer use only half of edgeHeight, 250 units each; the other half is the gap to
    // the contents.
    QRect header(0, 0, width, edgeHeight / 2), footer(0, height - edgeHeight / 2, width, edgeHeight / 2);
    painter.setFont(fontOf({}));
    // A long name is shortened to three quarters of the width, which leaves the last quarter to
    // the date.
    painter.drawText(header, Qt::AlignLeft,
                     painter.fontMetrics().elidedText(name, Qt::ElideRight, width * 3 / 4));
    painter.drawText(header, Qt::AlignRight, QLocale().toString(QDate::currentDate(), QLocale::ShortFormat));
    painter.drawLine(header.bottomLeft(), header.bottomRight());
    painter.drawLine(footer.topLeft(), footer.topRight());
    painter.drawText(footer, Qt::AlignRight | Qt::AlignBottom, pageNumber);
}

}  // namespace

void saveDescriptionAsPdf(const mavik::Universe& universe, std::int32_t printFlags, const QString& path) {
    QSaveFile file(path);
    auto fail = [&] {
        throw std::runtime_error((path + " can't be written: " + file.errorString()).toStdString());
    };
    if (!file.open(QIODevice::WriteOnly)) fail();
    {
        // This block ends the painter and then the writer, so the whole PDF has gone to the file
        // before commit.
        QPdfWriter pdf(&file);
        QString name = QString::fromStdString(universe.Definition().name);
        pdf.setTitle(name);
        // Resolution and margins have to be set before the list is made, because pdf.width() and
        // pdf.height() depend on them.
        pdf.setResolution(unitsPerInch);
        pdf.setPageMargins(QMarginsF(15, 15, 15, 15), QPageLayout::Millimeter);
        DeviceMeasure measure(pdf);
        PrintList list(measure, pdf.width(), pdf.height() - 2 * edgeHeight);
        UniversePrintWriter(universe, printFlags, list).Write();
        // Leaving without a commit discards the new data, and a file that was already there stays.
        if (list.IsEmpty()) throw std::runtime_error("Nothing to print: the options choose no section.");
        QPainter painter(&pdf);
        painter.setPen(QPen(Qt::black, 10));
        for (std::size_t page = 0; page < list.Pages().size(); page++) {
            // The painter starts on a first page that exists already.
            if (page > 0) pdf.newPage();
            drawEdges(painter, name, QString("Page %1/%2").arg(page + 1).arg(list.Pages().size()));
            // Items count from the top of the contents, so the origin moves below the header. It
            // is moved back because drawEdges counts from the top of the page.
            painter.translate(0, edgeHeight);
            for (const PrintItem& item : list.Pages()[page]) drawItem(painter, item);
            painter.translate(0, -edgeHeight);
        }
    }
    if (!file.commit()) fail();
}
