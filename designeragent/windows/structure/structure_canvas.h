#pragma once

#include <QBasicTimer>

#include "designeragent/document/universe_document.h"
#include "designeragent/structure/structure_caret.h"
#include "designeragent/structure/structure_mouse.h"
#include "designeragent/windows/structure/drawing_area.h"
#include "designeragent/windows/structure/structure_keyboard.h"

class ColumnScrollBar;

// A view of the drawing of tables and joins, with mouse and keyboard.
class StructureCanvas : public DrawingArea {
    Q_OBJECT

public:
    StructureCanvas(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings,
                    StructureDrawing& shownDrawing);

    StructureDrawing& Drawing() { return drawing; }
    StructureCaret& Caret() { return caret; }
    void DrawingChanged();
    void SelectionChanged();
    void HideCaret();
    void CaretChanged();                            // scrolls to the caret
    void Type(const QString& text);                 // at the caret
    void DragChanged();                             // repaints what is dragged
    bool ScrollsBy(const QPointF& position) const;  // near the edge; farther out, a drag leaves the window
    void ShowDragOf(const StructureCanvas& other);  // a drag that began in the other view of the drawing

    DrawingView View() const;
    void ShowView(const DrawingView& view);
    void ShowSelection();
    void ZoomBy(int steps);  // and keeps the selection in sight
    void ShowBeginning();    // of the drawing

    // Lines behind the drawing.
    bool isGridShown = false;
    bool arePageBreaksShown = false;
    void Repaint() override;

    void Propose(std::vector<reporting::JoinValues> joins);  // draws these too, until the next call

    // The column under the last press of a button.
    std::optional<ColumnReference> PressedColumn() const { return mouse.ColumnAt(mouse.Pressed()); }
    void CancelPress();  // leaves what is dragged where it was

Q_SIGNALS:
    void linkDrawn(const DrawnLink& link);
    void elementActivated(reporting::ElementReference element);  // double-clicked, or Return was pressed
    void emptySpotActivated();
    void deletionRequested();  // of what is selected
    void menuRequested(const QPoint& globalPosition);
    void mouseMoved(DrawingPoint place);
    void mouseLeft();
    void caretMoved();
    void tableScrolled();
    void dragged();
    void failed(const QString& reason);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void showEvent(QShowEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent*) override { Q_EMIT mouseLeft(); }
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }  // Tab goes from item to item; F6 leaves

private:
    void Attempt(const std::function<void()>& action);  // emits failed() with the text of an exception

    void HideCaretIfSelected();
    void CentreOnSelection();                 // if that option is set
    const TableShape* ScrolledTable() const;  // the only selected one, if it hides columns
    void UpdateColumnBar();
    void PaintDrawing(QPainter& painter, const DrawingBox& visible) const override;
    void PaintPageBreaks(QPainter& painter) const;

    void FinishPress();
    void ShowPointer(const QPointF& position);

    UniverseDocument& document;
    const DesignerSettings& settings;
    StructureDrawing& drawing;
    StructureCaret caret;
    StructureMouse mouse;
    StructureMouse::Layer dragElsewhere;  // in another view of the drawing
    ColumnScrollBar* columnBar;
    StructureKeyboard keyboard;
    QBasicTimer scrollTimer;
    QPointF pointer;                        // while a button is pressed
    std::optional<DrawingView> viewToShow;  // once the window has its size
};
