#pragma once

#include <QScrollBar>

class TableShape;

// Scrolls the columns of a long table in the drawing.
class ColumnScrollBar : public QScrollBar {
    Q_OBJECT

public:
    explicit ColumnScrollBar(QWidget* viewport);

    void ShowFor(const TableShape& table, const QRectF& strip);  // doesn't scroll the table
    bool Press(QKeyEvent& event);                                // false: the key isn't one of the bar's
};
