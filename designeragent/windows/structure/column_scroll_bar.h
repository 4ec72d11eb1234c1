#pragma once

#include <QScrollBar>

class TableShape;

// Scrolls the columns of a long table in the drawing.
class ColumnScrollBar : public QScrollBar {
    Q_OBJECT

public:
    explicit ColumnScrollBar(QWidget* viewport);

    void ShowFor(const TableShape& table, const QRectF& strip);  // without scrolling it
    bool Press(const QKeyEvent& event);                          // false: the key isn't one of its own
};
