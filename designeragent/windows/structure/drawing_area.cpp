/*
 * Maps a drawing in its own units to a scrolled and zoomed viewport, and paints it through a
 * cache. Scale() and Origin() define the mapping, and PointAt, PlaceOf, scrolling and painting
 * build on them. The scroll bars hold the position in pixels, so a new scale needs new ranges
 * before new values. Scrolling shifts the cached picture, whereas zooming or a change of font or
 * palette discards it.
 */
#include "designeragent/windows/structure/drawing_area.h"

#include <QEvent>
#include <QFontMetrics>
#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <cmath>

DrawingArea::DrawingArea(const StructureDrawing& shownDrawing, const DesignerSettings& drawingSettings)
    : drawing(shownDrawing), settings(drawingSettings) {
    // Qt then doesn't erase the background, so PaintPart has to fill it.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
}

// ---- Places

double DrawingArea::Scale() const {
    constexpr double steps[] = {4, 6, 8, 12, 16, 20, 24, 28, 32};
    // At the usual zoom, a grid unit is as high as a line of text: a height of 15 pixels and a
    // grid unit of 10 give 1.5. The zoom index must stay within `steps`.
    return double(fontMetrics().height()) / settings.gridUnit * steps[zoomIndex] /
           steps[DrawingView::usualZoom];
}

QPointF DrawingArea::Origin() const {
    return {-double(horizontalScrollBar()->value()), -double(verticalScrollBar()->value())};
}

DrawingPoint DrawingArea::PointAt(const QPointF& position) const {
    QPointF point = (position - Origin()) / Scale();
    // Rounds down also below zero, where a plain cast would turn -0.5 into 0 instead of -1.
    return {int(std::floor(point.x())), int(std::floor(point.y()))};
}

QPointF DrawingArea::PlaceOf(DrawingPoint point) const {
    return QPointF(point.x, point.y) * Scale() + Origin();
}

DrawingBox DrawingArea::Visible() const {
    return DrawingBox::Between(PointAt({0, 0}), PointAt(QPointF(viewport()->width(), viewport()->height())));
}

// ---- Scrolling

void DrawingArea::UpdateScrollBars(bool keepsView) {
    auto setRange = [&](QScrollBar* bar, int drawnEnd, int reached, int visible) {
        const int margin = 2 * int(settings.gridUnit);
        const int last = int(std::max(drawnEnd + margin, reached) * Scale()) - visible;
        // With a scale of 1, a drawn end of 1000, a margin of 20 and 400 visible pixels, the range
        // ends at 620. A view at 800 would jump back there; with keepsView the range ends at 800
        // instead. Once the view has passed the drawn end, it isn't kept.
        const bool stays = keepsView && bar->value() < drawnEnd * Scale();
        bar->setPageStep(visible);
        bar->setSingleStep(20);
        bar->setRange(0, std::max(stays ? bar->value() : 0, last));
    };
    const DrawingBox bounds = drawing.Bounds();
    setRange(horizontalScrollBar(), bounds.right, reach.x, viewport()->width());
    setRange(verticalScrollBar(), bounds.bottom, reach.y, viewport()->height());
}

void DrawingArea::ScrollTo(DrawingPoint corner) {
    // Rounding up keeps the unit before the corner out of view. At a scale of 1.5, corner 3
    // scrolls to 5, and PointAt then gives 3 at the edge; scrolling to 4 would give 2.
    horizontalScrollBar()->setValue(int(std::ceil(corner.x * Scale())));
    verticalScrollBar()->setValue(int(std::ceil(corner.y * Scale())));
}

void DrawingArea::Show(const DrawingBox& box) {
    auto centre = [&](QScrollBar* bar, int from, int to, int length) {
        int begin = int(from * Scale()), end = int(to * Scale());
        int first = bar->value(), last = first + length;
        bool isLarge = end - begin > length;
        // A box larger than the window counts as shown as soon as some of it is in view.
        bool isShown = isLarge ? begin < last && end > first : begin >= first && end <= last;
        if (isShown) return;
        // A box from 500 to 600 in a window of 400 gets a margin of 150 and scrolls to 350, which
        // centres it.
        int margin = isLarge ? int(settings.gridUnit * Scale()) : (length - (end - begin)) / 2;
        int value = begin - margin;
        // setValue would otherwise be cut off at the old maximum.
        bar->setMaximum(std::max(bar->maximum(), value));
        bar->setValue(value);
    };
    centre(horizontalScrollBar(), box.left, box.right, viewport()->width());
    centre(verticalScrollBar(), box.top, box.bottom, viewport()->height());
}

void DrawingArea::ReachTo(DrawingPoint corner) {
    reach = corner;
    UpdateScrollBars(true);
}

void DrawingArea::Reveal(const DrawingBox& box) {
    const DrawingBox seen = Visible();
    if (seen.Contains({box.left, box.top}) && seen.Contains({box.right, box.bottom})) return;
    // The range has to include the box before the bars can move to it.
    ReachTo({box.right, box.bottom});
    auto reveal = [&](QScrollBar* bar, int from, int to, int visible) {
        if (from * Scale() < bar->value()) bar->setValue(int(from * Scale()));
        // Checked last, so the end wins if the box is larger than the window.
        if (to * Scale() > bar->value() + visible) bar->setValue(int(to * Scale()) - visible);
    };
    reveal(horizontalScrollBar(), box.left, box.right, viewport()->width());
    reveal(verticalScrollBar(), box.top, box.bottom, viewport()->height());
}

void DrawingArea::resizeEvent(QResizeEvent*) {
    UpdateScrollBars();
}

void DrawingArea::scrollContentsBy(int dx, int dy) {
    cache.Scroll(dx, dy);
    viewport()->update();
}

// ---- Zoom

void DrawingArea::SetZoomIndex(int index) {
    ZoomAt(index, QRectF(viewport()->rect()).center());
}

// The point of the drawing at `fixed` stays there.
void DrawingArea::ZoomAt(int index, const QPointF& fixed) {
    // Taken at the old scale, and not rounded to whole units as in PointAt, which would shift the
    // drawing at each zoom. If point 100 lies at pixel 50 and the new scale is 2, the bar goes to
    // 150 and the point stays at 50, as far as the range allows.
    QPointF point = (fixed - Origin()) / Scale();
    zoomIndex = std::clamp(index, 0, DrawingView::largestZoom);
    UpdateScrollBars();
    horizontalScrollBar()->setValue(int(std::lround(point.x() * Scale() - fixed.x())));
    verticalScrollBar()->setValue(int(std::lround(point.y() * Scale() - fixed.y())));
    Repaint();
}

void DrawingArea::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    constexpr int notch = 120;
    wheelTurn += event->angleDelta().y();
    // Small turns add up: four of 30 make one step. The remainder keeps its sign, so -150 gives
    // one step down and leaves -30.
    int steps = wheelTurn / notch;
    wheelTurn %= notch;
    if (steps != 0) ZoomAt(zoomIndex + steps, event->position());
}

// ---- Painting

void DrawingArea::Repaint() {
    cache.Forget();
    viewport()->update();
}

void DrawingArea::changeEvent(QEvent* event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::PaletteChange || event->type() == QEvent::FontChange) Repaint();
}

void DrawingArea::TurnToUnits(QPainter& painter) const {
    // Translating comes first because Origin() is in pixels and must not be scaled.
    painter.translate(Origin());
    painter.scale(Scale(), Scale());
}

void DrawingArea::PaintPicture(QPainter& painter) {
    cache.Show(painter, viewport()->size(),
               [this](QPainter& target, const QRect& part) { PaintPart(target, part); });
}

void DrawingArea::PaintPart(QPainter& painter, const QRect& part) const {
    // Filled before TurnToUnits, as `part` is in pixels.
    painter.fillRect(part, palette().color(QPalette::Base));
    TurnToUnits(painter);
    DrawingPoint from = PointAt(part.topLeft()), to = PointAt(part.bottomRight());
    // bottomRight() is the last pixel inside the part; adding 1 takes in the whole unit under it.
    PaintDrawing(painter, {from.x, from.y, to.x + 1, to.y + 1});
}
