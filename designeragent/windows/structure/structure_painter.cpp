/*
 * Paints tables, notes, joins and the marks of caret and mouse through a QPainter whose transform
 * supplies the zoom. DrawAll works from back to front: joins, proposed joins, cardinality labels,
 * then notes and tables. Cardinalities written as texts are only collected while the joins are
 * drawn, and DrawLabels paints them together afterwards. Pen, brush, font and antialiasing stay as
 * the previous step left them, so a step that depends on them has to set them. The zoom is read
 * once in the constructor, so the transform must be set before a painter is built.
 */
#include "designeragent/windows/structure/structure_painter.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QLocale>
#include <QPolygonF>
#include <algorithm>
#include <cmath>

using reporting::Cardinality;
using reporting::ElementKind;

namespace {

// Unscoped, so that the values compare directly with the number in settings.cardinalityNotation.
// Their order gives that number its meaning: 0 draws nothing at the ends and 3 writes texts.
enum Notation : std::uint32_t { noNotation, crowsFeet, arrows, texts };

QPointF at(DrawingPoint point) {
    return {qreal(point.x), qreal(point.y)};
}

QRectF rectangleOf(const DrawingBox& box) {
    return {QPointF(box.left, box.top), QPointF(box.right, box.bottom)};
}

// End 0 is the first side of the cardinality and end 1 the second. With manyToOne the answer is
// true for end 0 and false for end 1; with an unknown cardinality it is false for both.
bool isManyAt(Cardinality cardinality, std::size_t end) {
    Cardinality many = end == 0 ? Cardinality::manyToOne : Cardinality::oneToMany;
    return cardinality == many || cardinality == Cardinality::manyToMany;
}

QString textOf(const std::string& text) {
    return QString::fromStdString(text);
}

}  // namespace

// The size counts in units of the drawing, which the painter's transform then scales. A unit of 12
// gives 60 / 6 = 10, while a unit of 4 would give 3 and is raised to 4.
QFont structureFont(int gridUnit) {
    QFont font = QGuiApplication::font();
    font.setPixelSize(std::max(gridUnit * 5 / 6, 4));
    return font;
}

// Takes UTF-8 and rounds up, so that a box of this width is not narrower than the measured text.
int structureTextWidth(std::string_view text, int gridUnit) {
    QString shown = QString::fromUtf8(text.data(), qsizetype(text.size()));
    return qCeil(QFontMetricsF(structureFont(gridUnit)).horizontalAdvance(shown));
}

// Drawing, settings and painter are kept as references and must outlive this object. The palette
// is a copy. The scale is the horizontal factor of the transform, which holds as long as the
// transform does not rotate.
StructurePainter::StructurePainter(QPainter& target, const StructureDrawing& shown,
                                   const DesignerSettings& drawingSettings, const QPalette& colours,
                                   Use paintedUse)
    : painter(target),
      drawing(shown),
      settings(drawingSettings),
      palette(colours),
      use(paintedUse),
      unit(int(settings.gridUnit)),
      scale(painter.transform().m11()) {
    // In pixels. A unit of 12 at a scale of 0.25 is 3 pixels high, so bars replace the texts; at
    // 0.5 it is 6 and they are written. Paper gets its texts at every scale.
    constexpr double leastTextHeight = 4;
    areTextsReadable = use == Use::paper || unit * scale >= leastTextHeight;
    painter.setFont(structureFont(unit));
}

void StructurePainter::DrawAll(const DrawingBox& visible) {
    DrawingBox reach = visible.GrownBy(3 * unit);  // ends and labels extend beyond their boxes
    for (bool areSelected : {false, true}) DrawJoins(reach, areSelected);
    // Proposed joins are not tested against the visible area, and they lie over the stored ones.
    for (const JoinShape& join : drawing.ProposedJoins()) DrawProposedJoin(join);
    // Has to follow the joins, which fill the collection of labels, and precede the boxes, which
    // may cover a label.
    DrawLabels();
    // Selected elements are drawn last, as the mouse also finds them first.
    for (bool areSelected : {false, true}) DrawBoxes(reach, areSelected);
}

// Within one pass the tables cover the notes, but a selected note still covers a table that is not
// selected. On paper IsSelected is always false, so the second pass draws nothing.
void StructurePainter::DrawBoxes(const DrawingBox& visible, bool areSelected) {
    auto isDrawn = [&](ElementKind kind, const auto& shape) {
        return shape.Box().Meets(visible) && IsSelected({kind, shape.id}) == areSelected;
    };
    for (const NoteShape& note : drawing.Notes()) {
        if (isDrawn(ElementKind::note, note)) DrawNote(note);
    }
    for (const TableShape& table : drawing.Tables()) {
        if (isDrawn(ElementKind::table, table)) DrawTable(table);
    }
}

void StructurePainter::DrawGrid(const DrawingBox& visible) {
    constexpr double leastDistance = 3;  // pixels between two dots
    // Leaves the grid out when dots would merge into a grey area: a unit of 12 at a scale of 0.25
    // is exactly 3 pixels and shows none.
    if (unit * scale <= leastDistance) return;
    QPolygonF dots;
    // Begins at a snapped position rather than at the edge of the visible box, so that the dots
    // keep their places when that box moves. All dots are gathered first and painted in one call.
    for (int y = snapped(visible.top, unit); y <= visible.bottom; y += unit) {
        for (int x = snapped(visible.left, unit); x <= visible.right; x += unit) dots << QPointF(x, y);
    }
    painter.setPen(ThinPen(palette.color(QPalette::PlaceholderText)));
    painter.drawPoints(dots);
}

// ---- Lines and texts

// Lines on a window are equally thin at every zoom. Qt draws a width of one pixel much faster than others.
QPen StructurePainter::ThinPen(const QColor& colour, Qt::PenStyle style) const {
    // The ratio is rounded down: 1.5 gives a width of 1 and 2 gives 2. On paper the width is one
    // unit of the drawing and grows with the transform, because the pen is not cosmetic there.
    QPen pen(colour, use == Use::window ? std::max(1.0, std::floor(painter.device()->devicePixelRatio())) : 1,
             style);
    pen.setCosmetic(use == Use::window);
    return pen;
}

// The highlight colour. On a dark window it is too dark for thin lines, and made lighter.
QColor StructurePainter::MarkColour() const {
    QColor colour = palette.color(QPalette::Highlight);
    // Lightness runs from 0 to 255, so a base below 128 counts as dark. A factor of 140 makes the
    // colour 40 percent brighter.
    return palette.color(QPalette::Base).lightness() < 128 ? colour.lighter(140) : colour;
}

// Elements that are not the universe's own take the disabled colours, which sets them apart
// without another colour setting.
QColor StructurePainter::TextColour(bool isOwn, QPalette::ColorRole role) const {
    return palette.color(isOwn ? QPalette::Active : QPalette::Disabled, role);
}

// Draws a line in place of a text that is too small to read. Returns the rectangle of the text.
QRectF StructurePainter::DrawText(const QRectF& place, Qt::Alignment alignment, const std::string& text) {
    // Without clipping, a text wider than its place runs beyond it. The rectangle handed back is
    // the one the text really takes, which DrawRow needs for the underline.
    if (areTextsReadable) {
        QRectF taken;
        painter.drawText(place, int(alignment) | Qt::TextDontClip, textOf(text), &taken);
        return taken;
    }
    // Half a unit for each byte stands in for the real width, limited by the place: 8 bytes at a
    // unit of 12 make a bar 48 long.
    double width = std::min(place.width(), double(text.size()) * unit / 2);
    double left = alignment & Qt::AlignHCenter ? place.center().x() - width / 2 : place.left();
    QColor colour = painter.pen().color();
    colour.setAlphaF(0.4f);
    painter.fillRect(QRectF(left, place.center().y() - unit / 8.0, width, unit / 4.0), colour);
    // There is no text to measure here, so callers have to check areTextsReadable before they use
    // the rectangle.
    return {};
}

// ---- Notes and the caret

void StructurePainter::DrawNote(const NoteShape& note) {
    bool isSelected = IsSelected({ElementKind::note, note.id});
    DrawingBox box = note.Box();
    painter.fillRect(rectangleOf(box), palette.color(isSelected ? QPalette::Highlight : QPalette::Base));
    painter.setPen(TextColour(note.isOwn, isSelected ? QPalette::HighlightedText : QPalette::Text));
    QRectF line(box.left, box.top, box.right - box.left, unit);
    // Each round draws one line of the text. For "a\nb" it takes 0 to 1, then 2 to 3, and start
    // becomes 4, which ends the loop. Without a further line break, find returns npos and the
    // minimum turns that into the end of the text.
    for (std::size_t start = 0; start <= note.text.size();) {
        std::size_t end = std::min(note.text.find('\n', start), note.text.size());
        DrawText(line, Qt::AlignLeft | Qt::AlignVCenter, note.text.substr(start, end - start));
        line.translate(0, unit);
        start = end + 1;
    }
}

void StructurePainter::DrawCaret(const StructureCaret& caret) {
    QPointF place = at(caret.Place());
    // Drawn before the caret, so that the cross lies over the tinted row.
    if (!caret.Text()) MarkRowAt(caret.Place());
    painter.setPen(ThinPen(palette.color(QPalette::Text)));
    double reach = unit / 3.0;
    if (caret.Text()) {
        // While the caret has a text, its note must be in the drawing, as the result of FindNote
        // is used without a test. The selection comes first so that the caret's bar stays visible
        // on it.
        DrawSelectedText(*drawing.FindNote(caret.Note()), *caret.Text());
        painter.drawLine(place - QPointF(0, unit / 2.0), place + QPointF(0, unit / 2.0));
    } else {
        painter.drawLine(place - QPointF(reach, 0), place + QPointF(reach, 0));
        painter.drawLine(place - QPointF(0, reach), place + QPointF(0, reach));
    }
}

// Marks the row under the caret, whose cross is hard to see on a name.
void StructurePainter::MarkRowAt(DrawingPoint point) {
    auto element = drawing.ElementAt(point);
    if (!element || element->kind != ElementKind::table) return;
    const TableShape& table = *drawing.FindTable(element->id);
    int column = table.RowAt(point);
    // A negative answer means that the point is on the table but on none of its rows.
    if (column >= 0) MarkRow(table.BoxOfRow(column));
}

// A quarter of full opacity tints the row and leaves a name that is already painted readable below
// it.
void StructurePainter::MarkRow(const DrawingBox& row) {
    QColor light = MarkColour();
    light.setAlphaF(0.25f);
    painter.fillRect(rectangleOf(row), light);
}

// Paints the selected part again over the finished note, taking text and positions from the
// editor. Saving and restoring the painter keeps the pen that DrawCaret has set for its bar.
void StructurePainter::DrawSelectedText(const NoteShape& note, const TextEditor& text) {
    painter.save();
    painter.setPen(palette.color(QPalette::HighlightedText));
    std::size_t start = text.SelectionStart();
    while (start < text.SelectionEnd()) {
        // One part for each line touched. In "ab\ncd" with 1 to 4 selected, the first part is "b",
        // start then skips the line break to 3, and the second part is "c".
        std::size_t end = std::min(text.Text().find('\n', start), text.SelectionEnd());
        TextEditor::Place from = text.PlaceOf(start), to = text.PlaceOf(end);
        QRectF part(note.x + from.x, note.Box().top + from.line * unit, to.x - from.x, unit);
        painter.fillRect(part, palette.color(QPalette::Highlight));
        DrawText(part, Qt::AlignLeft | Qt::AlignVCenter, text.Text().substr(start, end - start));
        start = end + 1;
    }
    painter.restore();
}

// ---- Tables

void StructurePainter::DrawTable(const TableShape& table) {
    // The joins painted earlier may have left antialiasing on, which would blur the straight
    // frame.
    painter.setRenderHint(QPainter::Antialiasing, false);
    bool isSelected = IsSelected({ElementKind::table, table.id});
    QRectF frame = rectangleOf(table.Box());
    double border = settings.isRaised ? unit / 4.0 : 0;
    // At a unit of 12 the title is 18 high, or 30 with an alias line.
    double titleHeight = unit * (table.aliasLine.empty() ? 1 : 2) + unit / 2.0;
    // With no column shown the title fills the whole box. The body's height is then zero or
    // negative, and DrawBody stops after filling the frame.
    if (table.ShownColumnCount() == 0) titleHeight = frame.height();
    QRectF body = frame.adjusted(border, titleHeight, -border, -border);
    DrawBody(frame, body);
    DrawTitle(table, {frame.left(), frame.top(), frame.width(), titleHeight});

    // The row counts what is visible, while DrawRow expects an index into table.columns.
    // ColumnOfRow translates between them, as hidden columns make the two differ.
    for (int row = 0; row < table.ShownColumnCount(); row++) DrawRow(table, table.ColumnOfRow(row), body);
    // The outline comes after title and rows, whose fills would otherwise paint over it.
    painter.setPen(ThinPen(isSelected ? MarkColour() : palette.color(QPalette::Dark)));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(frame);
    painter.setPen(TextColour(table.isOwn, QPalette::Text));
    QRectF rest(body.left(), frame.bottom() - unit, body.width(), unit - border);
    if (table.HiddenColumnCount() > 0)  // raised, as the dots stand on the baseline
        DrawText(rest.translated(0, -unit / 4.0), Qt::AlignCenter, "...");
    // Tests whether a count is present, so a count of 0 is shown too. It stands below the frame
    // and outside the table's box, which is one reason why DrawAll widens the visible area.
    if (table.rowCount)
        DrawText({frame.left(), frame.bottom() + 1, frame.width(), double(unit)}, Qt::AlignLeft,
                 QLocale().toString(qlonglong(*table.rowCount)).toStdString());
}

void StructurePainter::DrawBody(const QRectF& frame, const QRectF& body) {
    // In the raised style this fill remains visible as a border around the body, which is a
    // quarter of a unit smaller on three sides.
    painter.fillRect(frame, palette.color(settings.isRaised ? QPalette::Button : QPalette::Base));
    if (body.height() <= 0) return;
    painter.fillRect(body, palette.color(QPalette::Base));
    if (!areTextsReadable) return;
    painter.setPen(ThinPen(palette.color(QPalette::Mid)));
    if (!settings.isRaised) return painter.drawLine(body.topLeft(), body.topRight());
    // Mid along the left and top, with Light along the right and bottom, makes the body look sunk
    // into the raised frame.
    painter.drawPolyline(QPolygonF{body.bottomLeft(), body.topLeft(), body.topRight()});
    painter.setPen(ThinPen(palette.color(QPalette::Light)));
    painter.drawPolyline(QPolygonF{body.bottomLeft(), body.bottomRight(), body.topRight()});
}

void StructurePainter::DrawTitle(const TableShape& table, const QRectF& place) {
    bool isSelected = IsSelected({ElementKind::table, table.id});
    painter.fillRect(place, palette.color(isSelected ? QPalette::Highlight : QPalette::Button));
    painter.setPen(TextColour(table.isOwn, isSelected ? QPalette::HighlightedText : QPalette::ButtonText));
    double textHeight = unit * (table.aliasLine.empty() ? 1 : 2);
    // Centres the one or two lines as a block. At a unit of 12, a title of 18 with one line and a
    // title of 30 with two both leave 3 above the text.
    QRectF line(place.left(), place.center().y() - textHeight / 2, place.width(), unit);
    DrawText(line, Qt::AlignCenter, table.name);
    if (!table.aliasLine.empty()) DrawText(line.translated(0, unit), Qt::AlignCenter, table.aliasLine);
}

// joinsAtColumn holds positions in drawing.Joins() and not ids, so the table and the list must
// come from the same state of the drawing.
bool StructurePainter::HasSelectedJoin(const TableShape& table, int column) const {
    return std::ranges::any_of(table.joinsAtColumn[std::size_t(column)], [&](std::size_t join) {
        return IsSelected({ElementKind::join, drawing.Joins()[join].id});
    });
}

void StructurePainter::DrawRow(const TableShape& table, int column, const QRectF& body) {
    const reporting::TableColumn& shown = table.columns[std::size_t(column)];
    QRectF row(body.left(), table.RowCentreY(column) - unit / 2.0, body.width(), unit);
    bool isMarked = HasSelectedJoin(table, column);
    // Stays one unit inside the body at left, right and top, so that its edge lines are not
    // painted over.
    if (isMarked) painter.fillRect(row.adjusted(1, 1, -1, 0), palette.color(QPalette::Highlight));
    painter.setPen(TextColour(table.isOwn, isMarked ? QPalette::HighlightedText : QPalette::Text));

    constexpr double margin = 3;
    QRectF place = row.adjusted(margin, 0, -margin, 0);
    // Indexed by the column's type, so the order must follow that enumeration and every type needs
    // an entry. The first type shows no letter.
    constexpr const char* letters[] = {"", "N", "C", "D", "L", "T"};
    if (settings.areColumnTypesShown) {
        DrawText(place, Qt::AlignRight | Qt::AlignVCenter, letters[std::size_t(shown.type)]);
        // Keeps the last unit of the row for the letter, and names are aligned in what is left.
        place.setRight(place.right() - unit);
    }
    auto side = settings.areColumnNamesCentred ? Qt::AlignHCenter : Qt::AlignLeft;
    QRectF name = DrawText(place, side | Qt::AlignVCenter, shown.name);
    // An unreadable text yields an empty rectangle, which gives no place for a line.
    if (settings.areKeysUnderlined && areTextsReadable) DrawUnderline(name, shown.key);
}

// Primary keys get a solid line and foreign keys a dotted one; other columns get none. At a unit
// of 12 the line lies 5.4 below the middle of the name, just inside a row that ends at 6. The
// text's pen is put back afterwards.
void StructurePainter::DrawUnderline(const QRectF& name, reporting::ColumnKey key) {
    bool isForeign = key == reporting::ColumnKey::foreign;
    if (!isForeign && key != reporting::ColumnKey::primary) return;
    QPen text = painter.pen();
    painter.setPen(ThinPen(text.color(), isForeign ? Qt::DotLine : Qt::SolidLine));
    double y = name.center().y() + unit * 0.45;
    painter.drawLine(QPointF(name.left(), y), QPointF(name.right(), y));
    painter.setPen(text);
}

// ---- Joins

void StructurePainter::DrawJoins(const DrawingBox& visible, bool areSelected) {
    for (const JoinShape& join : drawing.Joins()) {
        if (join.Box().Meets(visible) && IsSelected({ElementKind::join, join.id}) == areSelected)
            DrawJoin(join);
    }
}

void StructurePainter::DrawJoin(const JoinShape& join) {
    bool isSelected = IsSelected({ElementKind::join, join.id});
    QPen pen = ThinPen(isSelected ? MarkColour() : TextColour(join.isOwn, QPalette::Text),
                       join.isDotted ? Qt::DotLine : Qt::SolidLine);
    // Doubles whatever width ThinPen chose, so a selected join stands out equally on screens with
    // a higher pixel ratio.
    if (isSelected) pen.setWidthF(2 * pen.widthF());
    DrawJoinWith(pen, join);
}

void StructurePainter::DrawProposedJoin(const JoinShape& join) {
    DrawJoinWith(ThinPen(MarkColour(), Qt::DashLine), join);
}

// Shared by stored and proposed joins. The ends are left out once texts are unreadable, as they
// would be just as small.
void StructurePainter::DrawJoinWith(const QPen& pen, const JoinShape& join) {
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    for (const std::vector<DrawingPoint>& line : join.Lines()) DrawLine(line);
    if (!areTextsReadable) return;
    // Feet, arrows and circles are drawn solid even where the line itself is dotted or dashed,
    // since their short strokes would fall apart.
    QPen solid = pen;
    solid.setStyle(Qt::SolidLine);
    painter.setPen(solid);
    for (std::size_t end : {0, 1}) {
        if (settings.cardinalityNotation == texts) {
            // AddLabel takes its colour from the painter's pen, so the pen has to be set before
            // this call.
            AddLabel(join, end);
        } else {
            DrawEnd(join, end);
        }
    }
}

void StructurePainter::DrawLine(const std::vector<DrawingPoint>& line) {
    QPolygonF points;
    bool cutsCorners = settings.joinLineStyle == std::uint32_t(JoinLineStyle::cutCorners);
    for (std::size_t i = 0; i < line.size(); i++) {
        QPointF corner = at(line[i]);
        if (!cutsCorners || i == 0 || i + 1 == line.size()) {
            points << corner;
            continue;
        }
        // An inner corner is replaced by a point on each neighbouring side, the earlier side first
        // to keep the order of the line.
        for (QPointF neighbour : {at(line[i - 1]), at(line[i + 1])}) {
            QLineF side(corner, neighbour);
            // Goes at most half way along a side, so that the cuts from its two corners cannot
            // cross. At a unit of 12 the cut is 4 long, but only 3 on a side of length 6. A side
            // of no length keeps its corner.
            side.setLength(std::min(side.length() / 2, unit / 3.0));
            points << (side.isNull() ? corner : side.p2());
        }
    }
    // Only slanting lines are antialiased. Others would become broad and grey.
    for (qsizetype i = 1; i < points.size(); i++) {
        QPointF way = points[i] - points[i - 1];
        painter.setRenderHint(QPainter::Antialiasing, way.x() != 0 && way.y() != 0);
        painter.drawLine(points[i - 1], points[i]);
    }
}

void StructurePainter::DrawEnd(const JoinShape& join, std::size_t end) {
    if (settings.cardinalityNotation == noNotation) return;
    painter.setRenderHint(QPainter::Antialiasing);
    // Points away from the table, so the same offsets serve ends on the left and on the right.
    double outward = join.ends[end].leavesLeft ? -1 : 1;
    double reach = unit / 3.0, small = unit / 5.0;
    bool isMany = isManyAt(join.cardinality, end);
    for (int column : join.ends[end].columns) {
        QPointF edge = at(join.EdgePoint(end, column, drawing.Tables()));
        // At a unit of 12 the tip lies 9.6 out and the circle's radius is 2.4, so the whole sign
        // ends exactly one unit from the table.
        QPointF tip = edge + QPointF(outward * (unit - small), 0);
        if (settings.cardinalityNotation == crowsFeet) {
            // The foot spreads at the table's edge and narrows to the tip on the line.
            if (isMany)
                painter.drawPolyline(QPolygonF{edge - QPointF(0, reach), tip, edge + QPointF(0, reach)});
            // Filled with the background, so that the join's line does not show through the
            // circle.
            painter.setBrush(palette.color(QPalette::Base));
            // optionalEnd counts from 1: a value of 1 means end 0, 2 means end 1, and 0 matches
            // neither.
            if (join.optionalEnd == int(end) + 1) painter.drawEllipse(tip, small, small);
        } else if (join.cardinality != Cardinality::unknown && !isMany) {
            painter.setBrush(painter.pen().color());
            painter.drawPolygon(QPolygonF{edge, edge + QPointF(outward * reach, -reach),
                                          edge + QPointF(outward * reach, reach)});
        }
        painter.setBrush(Qt::NoBrush);
    }
}

void StructurePainter::AddLabel(const JoinShape& join, std::size_t end) {
    if (join.cardinality == Cardinality::unknown) return;
    // The last character tells how many rows of the other end belong to one of this end.
    std::string text = join.optionalEnd == int(end) + 1 ? "0," : "1,";
    // With oneToMany, end 0 looks at end 1 and gets "1,n", while end 1 gets "1,1". If optionalEnd
    // is 1, the text at end 0 becomes "0,n".
    text += isManyAt(join.cardinality, 1 - end) ? 'n' : '1';
    for (int column : join.ends[end].columns) {
        DrawingPoint edge = join.EdgePoint(end, column, drawing.Tables());
        auto& atEdge = labels[{edge.x, edge.y, join.ends[end].leavesLeft}];
        // Equal texts at one place share an entry, whose colour is that of the first join. A
        // selected join replaces it, so its label is marked even where others meet it.
        if (IsSelected({ElementKind::join, join.id}) || !atEdge.contains(text))
            atEdge[text] = painter.pen().color();
    }
}

void StructurePainter::DrawLabels() {
    constexpr double distance = 3;
    // At a unit of 12 this is 10, and structureFont reduces it again to a font of 8.
    int small = unit * 5 / 6;  // so that they end before the lines turn
    painter.setFont(structureFont(small));
    // Inside this loop, texts is the map of labels at one place and hides the notation of the same
    // name.
    for (const auto& [place, texts] : labels) {
        double x = place.x;
        for (const auto& [text, colour] : texts) {
            double width = structureTextWidth(text, small);
            // Labels line up outwards from the table's edge. With a width of 15 at x = 100, a left
            // one spans 82 to 97 and the next continues from 82; a right one spans 103 to 118 and
            // the next continues from 118.
            x += place.isLeft ? -width - distance : distance;
            QRectF line(x, place.y - unit, width, unit);
            painter.fillRect(line.adjusted(0, 2, 0, -1), palette.color(QPalette::Base));  // over other lines
            painter.setPen(colour);
            DrawText(line, Qt::AlignLeft | Qt::AlignVCenter, text);
            if (!place.isLeft) x += width;
        }
    }
    // The collection starts empty for the next DrawAll, and the normal font is needed again for
    // the notes and tables that follow.
    labels.clear();
    painter.setFont(structureFont(unit));
}

// ---- While the mouse is pressed

void StructurePainter::DrawOnTop(const StructureMouse::Layer& layer) {
    QColor colour = MarkColour();
    painter.setPen(ThinPen(colour));
    painter.setBrush(Qt::NoBrush);
    painter.setRenderHint(QPainter::Antialiasing, false);
    for (const DrawingBox& column : layer.columns) MarkRow(column);
    for (const DrawingBox& frame : layer.frames) painter.drawRect(rectangleOf(frame));
    for (const std::vector<DrawingPoint>& line : layer.lines) DrawLine(line);
    // DrawLine switches antialiasing on and off for each segment, so it is set again before the
    // band.
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(ThinPen(colour, Qt::DashLine));
    if (layer.band) painter.drawRect(rectangleOf(*layer.band));
}
