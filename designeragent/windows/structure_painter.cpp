/*
 * Paints a structure drawing with a given palette and settings, and supplies the font and text
 * width that go with a grid unit. DrawAll paints in layers, joins first and tables last, so that
 * later shapes cover earlier ones. DrawCaret is a separate call and has to follow DrawAll for the
 * caret and the selected note text to lie on top. Pen, brush and font of the QPainter are shared
 * by the methods, so a method that changes the font or fills a shape has to leave them fit for the
 * next.
 */
#include "designeragent/windows/structure_painter.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QPolygonF>

using mavik::Cardinality;
using mavik::ElementKind;

namespace {

// The order counts: settings.cardinalityNotation is compared with these values as a number, so
// crowsFeet has to stay 1, arrows 2 and texts 3.
enum Notation : std::uint32_t { noNotation, crowsFeet, arrows, texts };

QPointF At(DrawingPoint point) {
    return {qreal(point.x), qreal(point.y)};
}

// End 0 is the first side in the cardinality's name: manyToOne is many at end 0, oneToMany at end
// 1, manyToMany at both. An unknown cardinality gives false for both ends, so callers that draw
// something for "one" must rule it out themselves.
bool IsManyAt(Cardinality cardinality, std::size_t end) {
    Cardinality many = end == 0 ? Cardinality::manyToOne : Cardinality::oneToMany;
    return cardinality == many || cardinality == Cardinality::manyToMany;
}

QString textOf(const std::string& text) {
    return QString::fromStdString(text);
}

}  // namespace

QFont structureFont(int gridUnit) {
    QFont font = QGuiApplication::font();
    // Five sixths of the unit leave some space between lines: a unit of 12 gives 10 pixels. The
    // lower limit of 4 keeps the size valid for tiny units, as a unit of 1 would otherwise give 0.
    font.setPixelSize(std::max(gridUnit * 5 / 6, 4));
    return font;
}

int structureTextWidth(std::string_view text, int gridUnit) {
    QString shown = QString::fromUtf8(text.data(), qsizetype(text.size()));
    // Rounded up, so that a box of this whole width isn't narrower than the measured text.
    return qCeil(QFontMetricsF(structureFont(gridUnit)).horizontalAdvance(shown));
}

StructurePainter::StructurePainter(QPainter& target, const StructureDrawing& shown,
                                   const DesignerSettings& drawingSettings, const QPalette& colours,
                                   Use paintedUse)
    : painter(target),
      drawing(shown),
      settings(drawingSettings),
      palette(colours),
      use(paintedUse),
      unit(int(settings.gridUnit)) {
    painter.setFont(structureFont(unit));
}

void StructurePainter::DrawAll(const DrawingBox& visible) {
    painter.setRenderHint(QPainter::Antialiasing);
    // Joins aren't tested against the visible box as notes and tables are; each one is handed to
    // the painter.
    for (const JoinShape& join : drawing.Joins()) DrawJoin(join);
    for (const JoinShape& join : drawing.ProposedJoins()) DrawProposedJoin(join);
    for (const NoteShape& note : drawing.Notes()) {
        if (note.Box().Meets(visible)) DrawNote(note);
    }
    for (const TableShape& table : drawing.Tables()) {
        if (table.Box().Meets(visible)) DrawTable(table);
    }
}

// ---- Notes and the caret

void StructurePainter::DrawNote(const NoteShape& note) {
    bool isSelected = IsSelected({ElementKind::note, note.id});
    DrawingBox box = note.Box();
    QRectF line(box.left, box.top, box.right - box.left, unit);
    // Stretches the one-line rectangle to the height of the whole note: its own unit plus the box
    // height less that unit. The line itself stays one unit high for the text below.
    painter.fillRect(line.adjusted(0, 0, 0, box.bottom - box.top - unit),
                     palette.color(isSelected ? QPalette::Highlight : QPalette::Base));
    painter.setPen(palette.color(note.isOwn ? QPalette::Active : QPalette::Disabled,
                                 isSelected ? QPalette::HighlightedText : QPalette::Text));
    for (const QString& text : textOf(note.text).split('\n')) {
        painter.drawText(line, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip, text);
        line.translate(0, unit);
    }
}

void StructurePainter::DrawCaret(const StructureCaret& caret) {
    QPointF place = At(caret.Place());
    painter.setPen(QPen(palette.color(QPalette::Text), 1));
    double reach = unit / 3.0;
    if (caret.Text()) {
        // Painted before the bar, so that the highlight doesn't cover it. The note is
        // dereferenced, so it has to be in the drawing while its text is edited.
        DrawSelectedText(*drawing.FindNote(caret.Note()), *caret.Text());
        painter.drawLine(place - QPointF(0, unit / 2.0), place + QPointF(0, unit / 2.0));
    } else {
        painter.drawLine(place - QPointF(reach, 0), place + QPointF(reach, 0));
        painter.drawLine(place - QPointF(0, reach), place + QPointF(0, reach));
    }
}

void StructurePainter::DrawSelectedText(const NoteShape& note, const TextEditor& text) {
    painter.save();
    painter.setPen(palette.color(QPalette::HighlightedText));
    std::size_t start = text.SelectionStart();
    while (start < text.SelectionEnd()) {
        // Takes the selection line by line, as each line needs its own rectangle. In "ab\ncd" with
        // 1 to 4 selected, the first pass paints "b" (1 to 2) and the second "c" (3 to 4). On the
        // last line find returns npos, and the minimum falls back to the end of the selection.
        std::size_t end = std::min(text.Text().find('\n', start), text.SelectionEnd());
        TextEditor::Place from = text.PlaceOf(start), to = text.PlaceOf(end);
        QRectF part(note.x + from.x, note.Box().top + from.line * unit, to.x - from.x, unit);
        painter.fillRect(part, palette.color(QPalette::Highlight));
        painter.drawText(part, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip,
                         textOf(text.Text().substr(start, end - start)));
        start = end + 1;
    }
    painter.restore();
}

// ---- Tables

void StructurePainter::DrawTable(const TableShape& table) {
    bool isSelected = IsSelected({ElementKind::table, table.id});
    DrawingBox box = table.Box();
    QRectF frame(box.left, box.top, table.width, table.Height());
    // One unit for the name, one more for an alias line, and half a unit of margin: with a unit of
    // 12 that is 18 or 30.
    int titleHeight = unit * (table.aliasLine.empty() ? 1 : 2) + unit / 2;
    painter.setPen(palette.color(isSelected ? QPalette::Highlight : QPalette::Mid));
    painter.setBrush(palette.color(QPalette::Base));
    painter.drawRect(frame);
    // Moves the bottom edge up until the title height is left, and insets the other sides by half
    // a unit of the drawing to spare the outline. In a frame 90 high with a title of 18, the
    // bottom moves by -72.
    painter.fillRect(frame.adjusted(0.5, 0.5, -0.5, titleHeight - frame.height()),
                     palette.color(isSelected ? QPalette::Highlight : QPalette::Button));

    QPalette::ColorRole title = isSelected ? QPalette::HighlightedText : QPalette::ButtonText;
    painter.setPen(palette.color(table.isOwn ? QPalette::Active : QPalette::Disabled, title));
    QRectF line(frame.left(), frame.top() + unit / 4.0, frame.width(), unit);
    painter.drawText(line, Qt::AlignCenter, textOf(table.name));
    if (!table.aliasLine.empty())
        painter.drawText(line.translated(0, unit), Qt::AlignCenter, textOf(table.aliasLine));

    painter.setPen(palette.color(table.isOwn ? QPalette::Active : QPalette::Disabled, QPalette::Text));
    for (int row = 0; row < table.ShownRowCount(); row++) DrawRow(table, table.ColumnOfRow(row), box.bottom);
    // The dots take the lowest unit of the box, to show that the table has columns which aren't
    // drawn.
    if (table.HiddenRowCount() > 0)
        painter.drawText(QRectF(box.left, box.bottom - unit, table.width, unit), Qt::AlignCenter, "...");
}

void StructurePainter::DrawRow(const TableShape& table, int column, int) {
    const mavik::TableColumn& shown = table.columns[std::size_t(column)];
    QRectF row(table.x + 5, table.RowCentreY(column) - unit / 2.0, table.width - 10, unit);
    QFont font = painter.font();
    font.setUnderline(settings.areKeysUnderlined && shown.key == mavik::ColumnKey::primary);
    painter.setFont(font);
    auto side = settings.areColumnNamesCentred ? Qt::AlignHCenter : Qt::AlignLeft;
    painter.drawText(row, int(side | Qt::AlignVCenter), textOf(shown.name));
    // Takes the underline off again, since the type letter and the next row are drawn with the
    // painter's current font.
    font.setUnderline(false);
    painter.setFont(font);
    // Indexed by the column type's number, so the order has to match that enumeration, and a type
    // added there needs an entry here.
    constexpr const char* letters[] = {"", "N", "C", "D", "L", "T"};
    if (settings.areColumnTypesShown)
        painter.drawText(row, int(Qt::AlignRight | Qt::AlignVCenter), letters[std::size_t(shown.type)]);
}

// ---- Joins

void StructurePainter::DrawJoin(const JoinShape& join) {
    bool isSelected = IsSelected({ElementKind::join, join.id});
    QColor colour = palette.color(join.isOwn ? QPalette::Active : QPalette::Disabled,
                                  isSelected ? QPalette::Highlight : QPalette::Text);
    DrawJoinWith(QPen(colour, isSelected ? 2 : 1, join.isDotted ? Qt::DotLine : Qt::SolidLine), join);
}

void StructurePainter::DrawProposedJoin(const JoinShape& join) {
    DrawJoinWith(QPen(palette.color(QPalette::Highlight), 1, Qt::DashLine), join);
}

void StructurePainter::DrawJoinWith(const QPen& pen, const JoinShape& join) {
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    for (const std::vector<DrawingPoint>& line : join.Lines(drawing.Tables(), settings)) {
        QPolygonF points;
        for (DrawingPoint point : line) points << At(point);
        painter.drawPolyline(points);
    }
    // The same colour and width without the dots or dashes, so that the small symbols at the ends
    // are drawn in solid lines.
    painter.setPen(QPen(pen.color(), pen.width()));
    for (std::size_t end : {0, 1}) DrawEnd(join, end);
}

void StructurePainter::DrawEnd(const JoinShape& join, std::size_t end) {
    double outward = join.ends[end].leavesLeft ? -1 : 1;
    double reach = unit / 3.0, small = unit / 5.0;
    for (int column : join.ends[end].columns) {
        QPointF edge = At(join.EdgePoint(end, column, drawing.Tables()));
        // The tip lies on the side where the line leaves the table. With a unit of 15 it is 12
        // from the edge, and the two strokes of a crow's foot run from there to 5 above and 5
        // below the edge point.
        QPointF tip = edge + QPointF(outward * (unit - small), 0);
        if (settings.cardinalityNotation == crowsFeet) {
            if (IsManyAt(join.cardinality, end)) {
                painter.drawLine(tip, edge + QPointF(0, -reach));
                painter.drawLine(tip, edge + QPointF(0, reach));
            }
            painter.setBrush(palette.color(QPalette::Base));
            // The optional end is counted from 1, so 1 means end 0 and 2 means end 1; another
            // value marks neither. The circle is filled with the base colour to hide the join's
            // line inside it.
            if (join.optionalEnd == int(end) + 1) painter.drawEllipse(tip, small, small);
            // Arrows mark the "one" end and point at the table. Unknown has to be excluded here,
            // because IsManyAt is false for it and both ends would get an arrow.
            painter.setBrush(Qt::NoBrush);
        } else if (settings.cardinalityNotation == arrows && join.cardinality != Cardinality::unknown &&
                   !IsManyAt(join.cardinality, end)) {
            painter.setBrush(painter.pen().color());
            painter.drawPolygon(QPolygonF{edge, edge + QPointF(outward * reach, -reach / 2),
                                          edge + QPointF(outward * reach, reach / 2)});
            painter.setBrush(Qt::NoBrush);
        } else if (settings.cardinalityNotation == texts && join.cardinality != Cardinality::unknown) {
            // Keeps a gap of 2 to the table on either side. With a unit of 12 the text lies from
            // -36 to -2 at a left edge, and from 2 to 36 at a right one.
            QRectF place(edge.x() + (outward < 0 ? -3 * unit : 2), edge.y() - unit, 3 * unit - 2, unit);
            painter.drawText(place, outward < 0 ? Qt::AlignRight : Qt::AlignLeft, EndText(join, end));
        }
    }
}

QString StructurePainter::EndText(const JoinShape& join, std::size_t end) const {
    // The last character tells how many rows of the other end belong to one of this end.
    bool hasOne = !IsManyAt(join.cardinality, 1 - end);
    // A manyToOne join with optionalEnd 1 reads "0,1" at end 0 and "1,n" at end 1.
    return QString("%1,%2").arg(join.optionalEnd == int(end) + 1 ? "0" : "1", hasOne ? "1" : "n");
}
