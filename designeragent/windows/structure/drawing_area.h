#pragma once

#include <QAbstractScrollArea>

#include "designeragent/structure/structure_drawing.h"
#include "designeragent/structure/structure_layout.h"
#include "designeragent/windows/structure/paint_cache.h"

// A widget that shows the drawing, scrolls and zooms it.
class DrawingArea : public QAbstractScrollArea {
    Q_OBJECT

public:
    DrawingArea(const StructureDrawing& shownDrawing, const DesignerSettings& drawingSettings);

    int ZoomIndex() const { return zoomIndex; }
    void SetZoomIndex(int index);
    // Centres the box in the window, unless it is visible. If it is larger than the window, shows its
    // beginning.
    void Show(const DrawingBox& box);
    void Reveal(const DrawingBox& box);  // scrolls as little as possible, also beyond the tables
    DrawingBox Visible() const;
    virtual void Repaint();  // after what is drawn has changed

    DrawingPoint PointAt(const QPointF& position) const;  // from viewport coordinates
    QPointF PlaceOf(DrawingPoint point) const;            // to viewport coordinates

protected:
    QSize sizeHint() const override { return {700, 500}; }
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void changeEvent(QEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    virtual void PaintDrawing(QPainter& painter, const DrawingBox& visible) const = 0;
    void PaintPicture(QPainter& painter);  // the visible part, painted anew where needed
    void TurnToUnits(QPainter& painter) const;

    void ReachTo(DrawingPoint corner);  // extends the scroll range beyond the tables
    void ScrollTo(DrawingPoint corner);
    double Scale() const;  // pixels in a unit of the drawing

private:
    // With `keepsView`, the scroll range includes what is in view, also beyond the tables, so that the
    // drawing doesn't jump under the mouse.
    void UpdateScrollBars(bool keepsView = false);
    void PaintPart(QPainter& painter, const QRect& part) const;
    void ZoomAt(int index, const QPointF& fixed);
    QPointF Origin() const;  // of the drawing in the window

    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    PaintCache cache;
    int zoomIndex = DrawingView::usualZoom;
    int wheelTurn = 0;
    DrawingPoint reach;  // the least end of the scroll range
};
