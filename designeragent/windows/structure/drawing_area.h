#pragma once

#include <QAbstractScrollArea>

#include "designeragent/structure/structure_drawing.h"
#include "designeragent/structure/structure_layout.h"
#include "designeragent/windows/structure/kept_picture.h"

// A window onto the drawing, which scrolls and zooms.
class DrawingArea : public QAbstractScrollArea {
    Q_OBJECT

public:
    DrawingArea(const StructureDrawing& shownDrawing, const DesignerSettings& drawingSettings);

    int ZoomIndex() const { return zoomIndex; }
    void SetZoomIndex(int index);
    // In the middle of what is free, unless it is there already; of a large one, the beginning.
    void Show(const DrawingBox& box);
    void Reveal(const DrawingBox& box);  // by no more than is needed, also beyond the tables
    DrawingBox Visible() const;
    virtual void Repaint();  // after what is drawn has changed

    DrawingPoint PointAt(const QPointF& position) const;  // of the viewport
    QPointF PlaceOf(DrawingPoint point) const;            // there

protected:
    QSize sizeHint() const override { return {700, 500}; }
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void changeEvent(QEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    virtual void PaintDrawing(QPainter& painter, const DrawingBox& visible) const = 0;
    void PaintPicture(QPainter& painter);  // as far as it can be seen
    void TurnToUnits(QPainter& painter) const;

    void ReachTo(DrawingPoint corner);  // where there is nothing yet
    void ScrollTo(DrawingPoint corner);
    double Scale() const;  // pixels in a unit of the drawing

private:
    // Free room that is in sight behind the tables may stay there, or the next click would miss its aim.
    void UpdateScrollBars(bool keepsView = false);
    void PaintPart(QPainter& painter, const QRect& part) const;
    void ZoomAt(int index, const QPointF& fixed);
    QPointF Origin() const;  // of the drawing in the window

    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    KeptPicture picture;
    int zoomIndex = DrawingView::usualZoom;
    int wheelTurn = 0;
    DrawingPoint reach;  // that can be scrolled to, apart from what is drawn
};
