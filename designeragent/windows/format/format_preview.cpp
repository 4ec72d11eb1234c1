/*
 * Paints one sample cell from a format whose attributes may be empty. Show stores the format, the
 * text and whether it is a number, then asks for a repaint; paintEvent draws from these fields in
 * layers: ground, fill, borders and text. CellFont and Alignment turn the attributes into Qt's
 * terms and choose a fallback for empty ones.
 */
#include "designeragent/windows/format/format_preview.h"

#include <QPainter>
#include <array>

#include "designeragent/windows/format/format_controls.h"

using namespace reporting;

namespace {

struct BorderPen {
    double width;
    Qt::PenStyle style;
};
// Indexed by BorderStyle. A double line is drawn thick.
constexpr std::array borderPens = {BorderPen{0, Qt::NoPen},     BorderPen{1, Qt::SolidLine},
                                   BorderPen{2, Qt::SolidLine}, BorderPen{3, Qt::SolidLine},
                                   BorderPen{3, Qt::SolidLine}, BorderPen{1, Qt::DashLine},
                                   BorderPen{1, Qt::DotLine}};

// The lines stand in the order of `borderSides`: top, left, bottom, right. If one order changes,
// the other must follow.
void drawBorders(QPainter& painter, const QRect& cell, const ObjectFormat& format) {
    const std::array<QLine, 4> lines = {
        QLine(cell.topLeft(), cell.topRight()), QLine(cell.topLeft(), cell.bottomLeft()),
        QLine(cell.bottomLeft(), cell.bottomRight()), QLine(cell.topRight(), cell.bottomRight())};
    for (std::size_t side = 0; side < lines.size(); side++) {
        const auto& [name, style, colour] = borderSides[side];
        // A style in which the objects differ is drawn as a thin line, and such a colour in grey.
        // An automatic colour is black.
        auto [width, line] = borderPens[std::size_t((format.*style).value_or(BorderStyle::thin))];
        QColor ink = format.*colour ? shownColour(*(format.*colour), Qt::black) : QColor(Qt::gray);
        // Qt draws a pen of width 0 as a line one pixel wide, so it takes NoPen to leave a side
        // blank.
        painter.setPen(line == Qt::NoPen ? QPen(Qt::NoPen) : QPen(ink, width, line));
        painter.drawLine(lines[side]);
    }
}

}  // namespace

void FormatPreview::Show(const ObjectFormat& shownFormat, const QString& shownText, bool isShownNumber) {
    format = shownFormat;
    text = shownText;
    isNumber = isShownNumber;
    update();
}

QFont FormatPreview::CellFont() const {
    QFont result = font();
    if (format.fontName) result.setFamily(QString::fromStdString(*format.fontName));
    // An emptied size field in the dialog arrives as 0, but Qt takes only sizes above 0, so 0
    // becomes 1.
    if (format.fontSize) result.setPointSize(std::max<int>(*format.fontSize, 1));
    result.setBold(format.isBold.value_or(false));
    result.setItalic(format.isItalic.value_or(false));
    result.setUnderline(format.isUnderlined.value_or(false));
    result.setStrikeOut(format.isStruckOut.value_or(false));
    return result;
}

int FormatPreview::Alignment() const {
    // Both tables are indexed by the codes of their enums, so their order must follow those.
    constexpr std::array horizontal = {Qt::AlignLeft,    Qt::AlignLeft,  Qt::AlignLeft,
                                       Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
    constexpr std::array vertical = {Qt::AlignVCenter, Qt::AlignTop, Qt::AlignVCenter, Qt::AlignBottom,
                                     Qt::AlignTop};
    auto across = format.horizontal.value_or(HorizontalAlignment::general);
    // General alignment depends on the value: a number goes to the right, a text takes its place
    // from the table.
    bool isRight = across == HorizontalAlignment::general && isNumber;
    int wrap = format.wrapsWords.value_or(false) ? int(Qt::TextWordWrap) : int(Qt::TextSingleLine);
    return int(isRight ? Qt::AlignRight : horizontal[std::size_t(across)]) |
           int(vertical[format.vertical ? std::size_t(*format.vertical) : 0]) | wrap;
}

void FormatPreview::paintEvent(QPaintEvent*) {
    constexpr int edge = 4, gap = 6;
    QPainter painter(this);
    QRect cell = rect().adjusted(edge, edge, -edge, -edge);
    painter.fillRect(rect(), Qt::white);
    if (const std::optional<Colour> fill = format.Fill())
        painter.fillRect(cell, shownColour(*fill, Qt::white));
    drawBorders(painter, cell, format);
    painter.setFont(CellFont());
    painter.setPen(format.textColour ? shownColour(*format.textColour, Qt::black) : QColor(Qt::black));
    // Keeps long text inside the cell. It follows the borders because their pens, up to 3 wide,
    // are centred on the cell's edge and would lose their outer part.
    painter.setClipRect(cell);
    painter.drawText(cell.adjusted(gap, 2, -gap, -2), Alignment(), text);
}
