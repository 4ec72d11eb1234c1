#pragma once

#include <QPixmap>
#include <QWidget>
#include <optional>

#include "editor/dialog_editor/dialog_design.h"
#include "windows/dialogs/dialog_units.h"

// Draws a dialog as macros show it, and lets the mouse and the keyboard choose, move and size its controls.
class DialogCanvas : public QWidget {
    Q_OBJECT

public:
    explicit DialogCanvas(const DialogDesign& shownDesign);

    void Refresh();  // after any change
    void SnapToGrid(bool snaps);
    QRect PixelsOf(const Place& place) const;

Q_SIGNALS:
    void wanted(const DialogStep& step);
    void editing();  // the text of the chosen control is to be edited

protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    enum Edge { left = 1, top = 2, right = 4, bottom = 8, inside = 15, band = 16 };

    void Draw();
    void DrawGrid();
    int ControlAt(const QPoint& point) const;
    int EdgesAt(const QPoint& point) const;
    void ShowPointerFor(int edges);
    Place Dragged() const;
    int Snapped(int position) const;

    const DialogDesign& design;
    DialogUnits units{1, 1};
    QPixmap picture;
    bool snapsToGrid = true;

    QPoint pressedAt, draggedTo;
    int draggedEdges = 0;
    bool isDragging = false;  // the mouse has moved since it was pressed
};
