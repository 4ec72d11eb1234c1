#pragma once

#include <QAbstractScrollArea>

#include "designeragent/document/universe_document.h"
#include "designeragent/structure/structure_caret.h"
#include "designeragent/structure/structure_layout.h"

// Shows the tables and joins of a universe, and lets its user select and move them by mouse and keyboard.
class StructureCanvas : public QAbstractScrollArea {
    Q_OBJECT

public:
    StructureCanvas(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings,
                    QWidget* parent = nullptr);

    StructureDrawing& Drawing() { return drawing; }
    StructureCaret& Caret() { return caret; }
    void Reload();  // after the universe or the settings have changed
    void SelectionChanged();
    void LeaveCaret();
    void CaretChanged();  // shows where it stands

    int ZoomIndex() const { return zoomIndex; }
    void SetZoomIndex(int index);
    DrawingView View() const;
    void ShowView(const DrawingView& view);
    void ShowSelection();

    // Lines behind the drawing.
    bool isGridShown = false;
    bool arePageBreaksShown = false;

    DrawingPoint PointAt(const QPointF& position) const;  // of the viewport
    void Propose(std::vector<mavik::JoinValues> joins);   // draws them as well until others are proposed

    // A column of a table.
    struct Row {
        mavik::ElementId table;
        int column;

        bool operator==(const Row&) const = default;
    };

    std::optional<Row> PressedRow() const { return RowAt(pressed); }  // by the last press of a button

Q_SIGNALS:
    void joinDrawn(Row from, Row to);
    void elementActivated(mavik::ElementReference element);  // double-clicked, or Return was pressed
    void menuRequested(const QPoint& globalPosition);
    void caretMoved();
    void failed(const QString& reason);

protected:
    QSize sizeHint() const override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }  // Tab goes from table to table; F6 leaves

private:
    enum class Drag { none, move, band, link, text };

    void Show(const DrawingBox& box);
    void CentreOnSelection();  // if the user wants it
    double Scale() const;
    QPointF Origin() const;  // of the drawing in the window
    void UpdateScrollBars();
    void MoveSelection(DrawingPoint distance);
    void SelectNext(bool backwards);
    void SelectAtCaret();
    void EditNote(mavik::ElementId id);
    void LeaveSelection(DrawingPoint direction);  // with a free caret beside it
    bool PressCaretKey(const QKeyEvent& event);   // false: the key isn't one of its own
    void Type(const QString& letters);
    void Click(bool extendsSelection);
    std::optional<Row> RowAt(DrawingPoint point) const;
    void PaintDrag(QPainter& painter) const;
    void PaintGrid(QPainter& painter, const DrawingBox& visible) const;
    void PaintPageBreaks(QPainter& painter) const;

    UniverseDocument& document;
    const DesignerSettings& settings;
    StructureDrawing drawing;
    StructureCaret caret;
    int zoomIndex = DrawingView::usualZoom;
    std::optional<DrawingView> viewToShow;  // once the window has its size
    Drag drag = Drag::none;
    DrawingPoint pressed, current;
};
