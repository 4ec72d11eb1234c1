/*
 * Places a scroll bar beside a table's columns, sets it from the table's state, and passes it keys
 * that the drawing receives.
 */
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
    // Without this, setRange and setValue could emit valueChanged and so act like scrolling by the
    // user.
    QSignalBlocker blocker(this);
    setRange(0, table.LastFirstRow());
    // Paging keeps one row in sight: 8 shown columns give a step of 7. A single one still gives 1.
    setPageStep(std::max(1, table.ShownColumnCount() - 1));
    setValue(table.FirstRow());
    show();
}

bool ColumnScrollBar::Press(QKeyEvent& event) {
    const bool isAcross = event.key() == Qt::Key_Left || event.key() == Qt::Key_Right;
    if (!isVisible() || event.modifiers() != Qt::NoModifier || isAcross) return false;
    keyPressEvent(&event);
    // Read before accept(), which overwrites the bar's answer.
    const bool isTaken = event.isAccepted();
    event.accept();  // the drawing may still take it
    return isTaken;
}
