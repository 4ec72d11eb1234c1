#pragma once

#include <QHash>
#include <QMdiArea>

// The windows inside a main window. Each keeps its share of the area when that gets another size.
class WindowArea : public QMdiArea {
protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Place {
        QRect geometry;  // given by the last resize; another one is the user's choice since
        QRectF share;    // of the area, not rounded
    };
    QHash<const QMdiSubWindow*, Place> places;
};
