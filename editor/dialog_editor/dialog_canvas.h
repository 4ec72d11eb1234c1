#pragma once

#include <QPixmap>
#include <QWidget>
#include <optional>

#include "editor/dialog_editor/dialog_block.h"
#include "windows/dialogs/dialog_units.h"

// Draws a dialog as macros show it, and lets the mouse and the keyboard choose, move and size its controls.
class DialogCanvas : public QWidget {
    Q_OBJECT

public:
    explicit DialogCanvas(const DialogBlock& shownBlock);

    void Show(std::size_t selectedLine);    // after any change
    QRect PlaceOf(std::size_t line) const;  // in dialog units
    QRect PixelsOf(const QRect& place) const;

Q_SIGNALS:
    void chosen(std::size_t line);    // 0: the dialog itself
    void placed(const QRect& place);  // where the user puts what is chosen, in dialog units

protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    enum Edge { left = 1, top = 2, right = 4, bottom = 8, inside = 15 };

    void Draw();
    std::size_t LineAt(const QPoint& point) const;
    int EdgesAt(const QPoint& point) const;
    void ShowPointerFor(int edges);
    QRect Moved(int across, int down, int edges) const;

    const DialogBlock& block;
    std::size_t selected = 0;
    DialogUnits units{1, 1};
    QPixmap picture;
    QPoint pressedAt;
    int draggedEdges = 0;
    std::optional<QRect> dragged;  // where the outline is while the mouse moves it
};
