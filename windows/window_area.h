#pragma once

#include <QHash>
#include <QMdiArea>

// The windows inside a main window. When the area is resized, each window keeps its share of it.
class WindowArea : public QMdiArea {
protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Place {
        QRect geometry;  // after the last resize; if it differs now, the user has moved the window
        QRectF share;    // of the area, not rounded
    };
    QHash<const QMdiSubWindow*, Place> places;
};
