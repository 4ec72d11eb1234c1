#include "designeragent/windows/structure/column_scroll_bar.h"

#include <QKeyEvent>
#include <QSignalBlocker>
#include <algorithm>

#include "designeragent/structure/table_shape.h"

ColumnScrollBar::ColumnScrollBar(QWidget* viewport) : QScrollBar(Qt::Vertical, viewport) {
    hide();
    setCursor(Qt::ArrowCursor);
}

void ColumnScrollBar::ShowFor(const TableShape& table, const QRectF& strip) {
    setGeometry(int(strip.x()) + 1, int(strip.y()), sizeHint().width(), int(strip.height()) + 1);
    QSignalBlocker blocker(this);
    setRange(0, table.LastFirstRow());
    setPageStep(std::max(1, table.ShownColumnCount() - 1));
    setValue(table.FirstRow());
    show();
}

bool ColumnScrollBar::Press(const QKeyEvent& event) {
    if (!isVisible() || event.modifiers() != Qt::NoModifier) return false;
    int step = 0;
    switch (event.key()) {
        case Qt::Key_Up: step = -1; break;
        case Qt::Key_Down: step = 1; break;
        case Qt::Key_PageUp: step = -pageStep(); break;
        case Qt::Key_PageDown: step = pageStep(); break;
        case Qt::Key_Home: step = -maximum(); break;
        case Qt::Key_End: step = maximum(); break;
        default: return false;
    }
    setValue(value() + step);
    return true;
}
