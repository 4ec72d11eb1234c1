#pragma once

#include <QAbstractScrollArea>
#include <QBasicTimer>

#include "editor/text/editable_text.h"
#include "editor/text/text_viewport.h"

// The selection and the visible part of a text.
struct TextView {
    TextRange selection;
    std::size_t firstLine = 0;
    std::size_t firstColumn = 0;
};

// Shows and edits a text of code page 1252 in a fixed-width font.
class TextEdit : public QAbstractScrollArea {
    Q_OBJECT

public:
    explicit TextEdit(QWidget* parent = nullptr);

    EditableText& Text() { return text; }
    const EditableText& Text() const { return text; }
    void SetReadOnly(bool isReadOnly);

    // Each shows the caret afterwards.
    void Select(TextRange range);
    void ReplaceSelection(std::string_view replacement);
    bool Find(const TextSearch& search);
    std::size_t ReplaceAll(const TextSearch& search, std::string_view replacement);
    void Undo();
    void Redo();
    void Cut();
    void Copy() const;
    void Paste();
    void SelectAll();
    void RefuseEdit();  // beeps, as the text is read-only

    TextView Shown() const { return {text.Selection(), visible.firstLine, visible.firstColumn}; }
    void Show(const TextView& view);
    void ShowCaret();
    void ShowSurroundings();   // the lines around the caret too
    void MarkPause(int line);  // where the macro is paused, from 1; 0: none
    void Refresh();            // after marks or the text were changed from outside
    QRect CaretRectangle() const;
    QRect RectangleAt(TextPosition position) const;  // of a character, in the viewport
    TextPosition PositionAt(const QPoint& point) const;

Q_SIGNALS:
    void changed();
    void caretMoved();
    void stopRequested();
    void helpRequested();
    void lineActivated();       // a double-click in a read-only text
    void charactersReplaced();  // by question marks, as macros can't hold them
    void editRefused();         // the text is read-only
    void wordClicked(const QString& word, TextPosition position, const QPoint& globalPosition);

protected:
    QSize sizeHint() const override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int columns, int lines) override;
    void paintEvent(QPaintEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }  // Tab is typed
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    void MeasureFont();
    void KeepInSight(const TextViewport& before);
    void UpdateScrollBars();
    void RestartCaretBlinking();
    void PaintLine(QPainter& painter, std::size_t line, qreal top);
    QColor ColourOf(const TextLine& line) const;
    bool MoveByKey(const QKeyEvent& event);
    bool EditByKey(const QKeyEvent& event);
    void Type(const QString& characters);  // or paste them
    void AfterEdit(bool hasChanged);       // beeps if nothing has changed
    void TypeTab(bool isBack);
    void UpdateCaret();
    void AfterClick(const QPoint& point);

    EditableText text;
    TextViewport visible;
    int pausedLine = 0;
    qreal characterWidth = 1;
    int lineHeight = 1;
    QBasicTimer blinking;
    bool isCaretShown = false;
    bool isSettingBars = false;
    QPoint pressedAt;
    bool isDragging = false;  // the mouse has left the place where it was pressed
};
