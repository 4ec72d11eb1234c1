/*
 * Draws an editable text in a grid of equal character cells and turns keys, mouse and input
 * methods into calls on it. The text holds the content, selection and caret; visible holds the
 * part on show, and the scroll bars mirror it. Edits by keys end in AfterEdit, which shows the
 * caret and beeps if nothing changed, while caret moves end in UpdateCaret, which repaints and
 * tells listeners. Columns in the text and columns on the screen differ where there are tabs, so
 * drawing and hit tests convert between them.
 */
#include "editor/windows/text_edit.h"

#include <QAccessible>
#include <QApplication>
#include <QClipboard>
#include <QFontDatabase>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <bit>
#include <optional>
#include <utility>

#include "editor/text/text_columns.h"
#include "editor/text/text_words.h"
#include "windows/engine_text.h"

namespace {

struct MovementKey {
    int key;
    bool hasControl;
    CaretMove move;
};

// Ctrl has to match exactly. Up, Down and the page keys have no entry with Ctrl, so MoveByKey
// leaves these combinations alone.
constexpr MovementKey movementKeys[] = {
    {Qt::Key_Up, false, CaretMove::up},          {Qt::Key_Down, false, CaretMove::down},
    {Qt::Key_PageUp, false, CaretMove::pageUp},  {Qt::Key_PageDown, false, CaretMove::pageDown},
    {Qt::Key_Home, false, CaretMove::lineStart}, {Qt::Key_Home, true, CaretMove::textStart},
    {Qt::Key_End, false, CaretMove::lineEnd},    {Qt::Key_End, true, CaretMove::textEnd},
    {Qt::Key_Left, false, CaretMove::left},      {Qt::Key_Left, true, CaretMove::previousWord},
    {Qt::Key_Right, false, CaretMove::right},    {Qt::Key_Right, true, CaretMove::nextWord},
};

// On light and on dark backgrounds.
constexpr QRgb pauseColours[] = {0xffffe680, 0xff5c4a00};

// By mark bit, on light and on dark backgrounds.
constexpr QRgb markColours[][2] = {
    {0xffff00ff, 0xffff8cff}, {0xff0000ff, 0xff8cb4ff}, {0xffff0000, 0xffff8c82},
    {0xff00ff00, 0xff8cff8c}, {0xff00ffff, 0xff8cffff}, {0xffffff00, 0xffffff8c},
};

// The result is also the index into the colour pairs above: 0 for light, 1 for dark.
bool isDark(const QPalette& colours) {
    return colours.color(QPalette::Base).lightness() < 128;
}

}  // namespace

TextEdit::TextEdit(QWidget* parent) : QAbstractScrollArea(parent) {
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    setAttribute(Qt::WA_InputMethodEnabled);
    viewport()->setCursor(Qt::IBeamCursor);
    viewport()->setBackgroundRole(QPalette::Base);
    viewport()->setAutoFillBackground(true);
    setFocusPolicy(Qt::StrongFocus);
    // Runs on changes to the text, also those made through Text() from outside. It doesn't scroll;
    // the edit methods here show the caret afterwards.
    text.onChange = [this] {
        Refresh();
        Q_EMIT changed();
    };
    // Sets the cell size and the visible rows and columns before anything is drawn or hit.
    MeasureFont();
}

void TextEdit::SetReadOnly(bool isReadOnly) {
    text.rules.isReadOnly = isReadOnly;
}

void TextEdit::Select(TextRange range) {
    text.Select(range);
    ShowCaret();
}

// Doesn't pass through AfterEdit, so this method itself gives no beep and no editRefused.
void TextEdit::ReplaceSelection(std::string_view replacement) {
    text.Replace(replacement);
    ShowCaret();
}

bool TextEdit::Find(const TextSearch& search) {
    bool isFound = text.Find(search);
    ShowCaret();
    return isFound;
}

std::size_t TextEdit::ReplaceAll(const TextSearch& search, std::string_view replacement) {
    const std::size_t replaced = text.ReplaceAll(search, replacement);
    ShowCaret();
    return replaced;
}

void TextEdit::Undo() {
    // The rule is tested first, so a read-only text keeps its undo steps untouched and AfterEdit
    // reports the refusal.
    AfterEdit(!text.rules.isReadOnly && text.Undo());
}

void TextEdit::Redo() {
    AfterEdit(!text.rules.isReadOnly && text.Redo());
}

void TextEdit::Cut() {
    // Copied first, as the deletion takes the text away. A read-only text still fills the
    // clipboard before the refusal.
    Copy();
    AfterEdit(text.DeleteSelection());
}

void TextEdit::Copy() const {
    // An empty selection leaves the clipboard as it was.
    if (!text.Selection().IsEmpty())
        QApplication::clipboard()->setText(fromEngineText(text.Lines().TextIn(text.Selection(), "\n")));
}

void TextEdit::Paste() {
    // Pasting takes the same way as typing, so it also reports characters that had to be replaced.
    Type(QApplication::clipboard()->text());
}

void TextEdit::SelectAll() {
    text.SelectAll();
    // ShowCaret isn't used, as it could scroll away from what the user is looking at. The signal
    // that UpdateCaret would send is therefore sent here.
    Refresh();
    Q_EMIT caretMoved();
}

void TextEdit::Show(const TextView& view) {
    text.Select(view.selection);
    // The stored place is restored as it was, even with the caret out of view. ShowCaret would
    // scroll to the caret instead.
    visible.ScrollTo(text.Lines(), view.firstLine, view.firstColumn);
    UpdateCaret();
}

void TextEdit::ShowCaret() {
    visible.BringIntoView(text.Lines(), text.Caret());
    UpdateCaret();
}

void TextEdit::ShowSurroundings() {
    visible.BringSurroundingsIntoView(text.Lines(), text.Caret().line);
    ShowCaret();
}

void TextEdit::MarkPause(int line) {
    // Reporting the same pause again must not scroll back a user who has moved on.
    if (line == pausedLine) return;
    pausedLine = line;
    if (line > 0) visible.BringSurroundingsIntoView(text.Lines(), std::size_t(line) - 1);
    Refresh();
}

void TextEdit::UpdateCaret() {
    Refresh();
    // Starts a new flash, so the caret is seen at once in its new place and not in the dark half
    // of the old one.
    RestartCaretBlinking();
    if (QAccessible::isActive()) {
        QAccessibleTextCursorEvent moved(this, int(text.Lines().OffsetOf(text.Caret())));
        QAccessible::updateAccessibility(&moved);
    }
    // Last, so that receivers find the view and the caret up to date.
    Q_EMIT caretMoved();
}

void TextEdit::Refresh() {
    UpdateScrollBars();
    viewport()->update();
}

QRect TextEdit::CaretRectangle() const {
    return {RectangleAt(text.Caret()).topLeft(), QSize(1, lineHeight)};
}

QRect TextEdit::RectangleAt(TextPosition position) const {
    const std::size_t column = shownColumn(text.Lines()[position.line].text, position.column);
    // Signed, as a place left of or above the view gives a negative result, where unsigned values
    // would wrap. Shown column 14 with first column 10 and width 8 gives x = 32.
    qreal x = (qreal(column) - qreal(visible.firstColumn)) * characterWidth;
    int y = (int(position.line) - int(visible.firstLine)) * lineHeight;
    return {qRound(x), y, qRound(characterWidth), lineHeight};
}

QSize TextEdit::sizeHint() const {
    return {qRound(80 * characterWidth), 24 * lineHeight};
}

void TextEdit::changeEvent(QEvent* event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::FontChange) {
        MeasureFont();
        Refresh();
    }
}

void TextEdit::MeasureFont() {
    QFontMetricsF metrics(font());
    // Both sizes are divisors elsewhere, so neither may become 0. The height is rounded up to
    // whole pixels, 15.2 to 16, so that lines don't overlap.
    characterWidth = std::max<qreal>(metrics.horizontalAdvance(u'x'), 1);
    lineHeight = std::max(qCeil(metrics.lineSpacing()), 1);
    // The handler doesn't use its event, so null will do. The rows and columns that fit have
    // changed with the font.
    resizeEvent(nullptr);
}

void TextEdit::resizeEvent(QResizeEvent*) {
    constexpr int caretWidth = 1;
    // KeepInSight has to know what was in view at the old size, so this copy must be made before
    // Resize.
    const TextViewport before = visible;
    // Leaves a pixel free for the caret behind the last column.
    visible.Resize(viewport()->width() - caretWidth, viewport()->height(), characterWidth, lineHeight);
    visible.ScrollTo(text.Lines(), visible.firstLine, visible.firstColumn);
    KeepInSight(before);
    UpdateScrollBars();
}

// Keeps the caret and the line of a pause in view if they were, with precedence for the pause.
void TextEdit::KeepInSight(const TextViewport& before) {
    const TextPosition caret = text.Caret();
    // The pause is handled after the caret: if both don't fit, the later scroll wins.
    if (before.Shows(text.Lines(), caret)) visible.BringIntoView(text.Lines(), caret);
    // Wraps to a huge number when there is no pause, so pausedLine must be tested before it is
    // used.
    const std::size_t pause = std::size_t(pausedLine) - 1;
    if (pausedLine > 0 && before.ShowsLine(pause)) visible.BringSurroundingsIntoView(text.Lines(), pause);
}

// Copies the visible part to the bars, never the other way. A bar that appears can call this again
// through resizeEvent; the rollback then restores true, not false, so the outer call stays
// guarded.
void TextEdit::UpdateScrollBars() {
    // While one bar is set, the value of the other may be outdated. Bars that appear also resize the
    // viewport.
    const QScopedValueRollback sets(isSettingBars, true);
    verticalScrollBar()->setPageStep(int(visible.rows));
    verticalScrollBar()->setRange(0, int(visible.LargestFirstLine(text.Lines())));
    verticalScrollBar()->setValue(int(visible.firstLine));
    horizontalScrollBar()->setPageStep(int(visible.columns));
    horizontalScrollBar()->setRange(0, int(visible.LargestFirstColumn(text.Lines())));
    horizontalScrollBar()->setValue(int(visible.firstColumn));
}

// The distances are ignored, as the bars already hold the new absolute place. While
// UpdateScrollBars sets them, visible is right and the bars may not be.
void TextEdit::scrollContentsBy(int, int) {
    if (isSettingBars) return;
    visible.ScrollTo(text.Lines(), std::size_t(verticalScrollBar()->value()),
                     std::size_t(horizontalScrollBar()->value()));
    viewport()->update();
}

void TextEdit::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    painter.setFont(font());
    std::size_t first = visible.firstLine + std::size_t(event->rect().top() / lineHeight);
    std::size_t last = visible.firstLine + std::size_t(event->rect().bottom() / lineHeight);
    for (std::size_t line = first; line <= last && line < text.Lines().Count(); line++)
        PaintLine(painter, line, qreal(line - visible.firstLine) * lineHeight);
    // Drawn after the lines, or their backgrounds would cover it.
    if (isCaretShown && hasFocus()) painter.fillRect(CaretRectangle(), palette().color(QPalette::Text));
}

// Paints a line in three parts: before, in and behind the selection. Any of them may be empty, and
// paintPart skips it.
void TextEdit::PaintLine(QPainter& painter, std::size_t line, qreal top) {
    const TextLine& content = text.Lines()[line];
    const std::size_t length = shownColumn(content.text, content.text.size());
    const bool isPaused = int(line) + 1 == pausedLine;
    if (isPaused)
        painter.fillRect(QRectF(0, top, viewport()->width(), lineHeight),
                         QColor::fromRgb(pauseColours[isDark(palette())]));
    TextRange selection = text.Selection();
    // The mark of a breakpoint stays visible if the whole paused line is selected.
    if (isPaused && selection == TextRange{{line, 0}, {line, content.text.size()}}) selection = {};
    auto columnIn = [&](TextPosition end) {
        if (end.line != line) return end.line < line ? 0 : length;
        return shownColumn(content.text, end.column);
    };
    std::size_t selected[] = {columnIn(selection.start), columnIn(selection.end)};

    // After this, an index into the characters is a column on the screen.
    const QString characters = fromEngineText(withBlanksForTabs(content.text));
    auto paintPart = [&](std::size_t from, std::size_t to, QPalette::ColorRole background, QColor colour) {
        // Also keeps the subtraction of the first column below from wrapping.
        from = std::max(from, visible.firstColumn);
        to = std::min(to, visible.firstColumn + visible.columns + 1);  // the last one is seen in part
        if (from >= to) return;
        QRectF area(qreal(from - visible.firstColumn) * characterWidth, top,
                    qreal(to - from) * characterWidth, lineHeight);
        // The normal background is left out, as filling it would hide the colour of a pause.
        if (background != QPalette::Base) painter.fillRect(area, palette().color(background));
        painter.setPen(colour);
        QString part = characters.mid(qsizetype(from), qsizetype(to - from));
        // Text is drawn from its baseline, which lies one ascent below the top.
        painter.drawText(QPointF(area.left(), top + QFontMetricsF(font()).ascent()), part);
    };
    paintPart(0, selected[0], QPalette::Base, ColourOf(content));
    paintPart(selected[0], selected[1], QPalette::Highlight, palette().color(QPalette::HighlightedText));
    paintPart(selected[1], length, QPalette::Base, ColourOf(content));
}

QColor TextEdit::ColourOf(const TextLine& line) const {
    if (!line.marks) return palette().color(QPalette::Text);
    // The highest mark wins: marks of 5 have a bit width of 3 and take row 2 of the table. The
    // table has six rows, so marks must stay below 64. Zero has returned above, as it would give
    // row -1.
    return QColor::fromRgb(markColours[std::bit_width(line.marks) - 1][isDark(palette())]);
}

void TextEdit::RestartCaretBlinking() {
    int flashTime = QApplication::cursorFlashTime();
    isCaretShown = hasFocus();
    if (hasFocus() && flashTime > 0) {
        // The flash time covers a whole cycle, so 1000 ms switches the caret each 500 ms. At 0 it
        // doesn't blink and stays shown.
        blinking.start(flashTime / 2, this);
    } else {
        blinking.stop();
    }
    viewport()->update();
}

void TextEdit::timerEvent(QTimerEvent* event) {
    // The base class may have timers of its own.
    if (event->timerId() != blinking.timerId()) return QAbstractScrollArea::timerEvent(event);
    isCaretShown = !isCaretShown;
    viewport()->update(CaretRectangle());
}

void TextEdit::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    RestartCaretBlinking();
}

void TextEdit::focusOutEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusOutEvent(event);
    // Without focus this stops the timer and hides the caret.
    RestartCaretBlinking();
}

void TextEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) {
        Q_EMIT stopRequested();
    } else if (event->key() == Qt::Key_F1) {
        // Moving is tried before editing, and each reports whether it took the key. What neither
        // wants goes to the base class.
        Q_EMIT helpRequested();
    } else if (!MoveByKey(*event) && !EditByKey(*event)) {
        QAbstractScrollArea::keyPressEvent(event);
    }
}

bool TextEdit::MoveByKey(const QKeyEvent& event) {
    bool hasControl = event.modifiers() & Qt::ControlModifier;
    for (const MovementKey& known : movementKeys) {
        if (known.key != event.key() || known.hasControl != hasControl) continue;
        // Shift keeps the other end of the selection in place. Without it the selection is given
        // up.
        text.MoveCaret(movedCaret(text.Lines(), visible, text.Caret(), known.move),
                       event.modifiers() & Qt::ShiftModifier);
        ShowCaret();
        return true;
    }
    return false;
}

// True means that the key is used up, even if the edit was refused or changed nothing.
bool TextEdit::EditByKey(const QKeyEvent& event) {
    bool hasControl = event.modifiers() & Qt::ControlModifier;
    bool hasShift = event.modifiers() & Qt::ShiftModifier;
    switch (event.key()) {
        case Qt::Key_Insert:
            if (hasControl) Copy();
            if (hasShift) Paste();
            // Insert alone does nothing here and is passed on.
            return hasControl || hasShift;
        case Qt::Key_Delete:
            if (hasShift) {
                Cut();
            } else {
                AfterEdit(text.DeleteForward());
            }
            return true;
        case Qt::Key_Backspace:
            // Alt+Backspace is Undo, and must not delete if there is nothing to undo.
            if (event.modifiers() & Qt::AltModifier) return false;
            AfterEdit(text.DeleteBackward());
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter: Type("\n"); return true;
        case Qt::Key_Tab:
        // Qt reports Shift+Tab as Backtab. Both arrive here because focusNextPrevChild declines to
        // move the focus.
        case Qt::Key_Backtab: TypeTab(event.key() == Qt::Key_Backtab); return true;
    }
    // AltGr arrives as Ctrl+Alt and does type.
    bool isCommand = hasControl != bool(event.modifiers() & Qt::AltModifier);
    // Control characters that come with some keys are rejected here, so they don't get into the
    // text.
    if (isCommand || event.text().isEmpty() || !event.text().front().isPrint()) return false;
    Type(event.text());
    return true;
}

void TextEdit::Type(const QString& characters) {
    // Converted before the test, so what is checked for emptiness is what would be inserted.
    const std::string known = toEngineText(characters);
    // An empty clipboard doesn't replace the selection.
    const bool isTyped = !text.rules.isReadOnly && !known.empty() && text.Replace(known);
    AfterEdit(isTyped);
    // Converting back shows whether something was lost: a replaced character returns as a question
    // mark and differs from the original.
    if (isTyped && fromEngineText(known) != characters) Q_EMIT charactersReplaced();
}

// Tab indents several selected lines as a block.
void TextEdit::TypeTab(bool isBack) {
    const TextRange selection = text.Selection();
    // Shift+Tab shifts even a single line, whereas Tab in one line indents at the caret.
    const bool shiftsLines = isBack || selection.start.line != selection.end.line;
    AfterEdit(shiftsLines ? text.ShiftLines(isBack) : text.Indent());
}

void TextEdit::AfterEdit(bool hasChanged) {
    ShowCaret();
    // Comes before the test of hasChanged, so a read-only text gives one beep and the signal, not
    // two beeps.
    if (text.rules.isReadOnly) return RefuseEdit();
    if (!hasChanged) QApplication::beep();
}

void TextEdit::RefuseEdit() {
    QApplication::beep();
    Q_EMIT editRefused();
}

void TextEdit::inputMethodEvent(QInputMethodEvent* event) {
    // Text still being composed isn't shown or inserted; it has to be committed first.
    if (!event->commitString().isEmpty()) Type(event->commitString());
}

QVariant TextEdit::inputMethodQuery(Qt::InputMethodQuery query) const {
    // Lets the input method place its window beside the caret.
    if (query == Qt::ImCursorRectangle) return CaretRectangle();
    return QAbstractScrollArea::inputMethodQuery(query);
}

TextPosition TextEdit::PositionAt(const QPoint& point) const {
    // Rounds down, also below zero: y = -5 with a height of 16 is row -1, so a drag above the view
    // reaches the line before it. Plain integer division would give 0.
    int row = qFloor(qreal(point.y()) / lineHeight);
    // The half picks the nearer edge of a character: with a width of 8, x = 11 gives 1.875 and so
    // column 1, x = 13 gives 2.125 and so column 2.
    qreal column = qreal(visible.firstColumn) + point.x() / characterWidth + 0.5;
    const TextPosition lineEnd =
        text.Lines().Clamped({std::size_t(std::max(0, int(visible.firstLine) + row)), std::string::npos});
    // Below the last line the column of the point doesn't count, and the end of the text is meant.
    if (row + int(visible.firstLine) >= int(text.Lines().Count())) return lineEnd;
    return {lineEnd.line,
            characterAt(text.Lines()[lineEnd.line].text, std::size_t(std::max<qreal>(0, column)))};
}

void TextEdit::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // The start for the drag distance in mouseMoveEvent.
    pressedAt = event->pos();
    isDragging = false;
    text.MoveCaret(PositionAt(event->pos()), event->modifiers() & Qt::ShiftModifier);
    AfterClick(event->pos());
}

// Selects after the usual drag distance, so that small movements keep the selection of a double-click.
void TextEdit::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton)) return;
    // Once begun, a drag lasts until the next press, even if the mouse comes back. At a distance
    // of 10, a move of 6 right and 5 down counts as 11 and begins it.
    isDragging =
        isDragging || (event->pos() - pressedAt).manhattanLength() >= QApplication::startDragDistance();
    if (!isDragging) return;
    text.MoveCaret(PositionAt(event->pos()), true);
    AfterClick(event->pos());
}

// Scrolls only if the point is outside, so that the next click meets the same line.
void TextEdit::AfterClick(const QPoint& point) {
    if (viewport()->rect().contains(point)) {
        // The place clicked may be a line seen only in part, which ShowCaret would scroll.
        UpdateCaret();
    } else {
        ShowCaret();
    }
}

void TextEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Qt sends this event in place of the second press, so the start of a drag has to be set here
    // too.
    pressedAt = event->pos();
    isDragging = false;
    TextPosition position = PositionAt(event->pos());
    if (text.rules.isReadOnly) {
        text.MoveCaret(position);
        AfterClick(event->pos());
        // Sent after the caret has moved, so that receivers can take the line from it.
        Q_EMIT lineActivated();
    } else {
        text.Select(wordRangeAt(text.Lines(), position));
        AfterClick(event->pos());
    }
}

void TextEdit::contextMenuEvent(QContextMenuEvent* event) {
    bool isFromKeyboard = event->reason() == QContextMenuEvent::Keyboard;
    // The menu key has no place of its own, so the word at the caret is taken and the menu goes
    // below it. A right click takes the word under the mouse and leaves the caret where it is.
    TextPosition position = isFromKeyboard ? text.Caret() : PositionAt(event->pos());
    QPoint place =
        isFromKeyboard ? viewport()->mapToGlobal(CaretRectangle().bottomLeft()) : event->globalPos();
    Q_EMIT wordClicked(fromEngineText(wordAt(text.Lines(), position)), position, place);
}
