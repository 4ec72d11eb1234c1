/*
 * Answers a screen reader's questions about a TextEdit and lets it move the caret and the
 * selection. Offsets that come in are clamped at zero, turned into line positions by PositionAt
 * and turned back by OffsetOf on the way out. No text or offset is kept between calls, so each
 * answer reflects the text as it is now. Caret moves, removal and scrolling all end in
 * setSelection, the one place that changes the edit.
 */
#include "editor/windows/accessible_text.h"

#include "editor/windows/text_edit.h"
#include "windows/engine_text.h"

// A negative int would wrap to a huge size_t, so -1 becomes 0 before the cast.
static std::size_t offsetFrom(int offset) {
    return std::size_t(std::max(offset, 0));
}

AccessibleText::AccessibleText(TextEdit& textEdit)
    : QAccessibleWidget(&textEdit, QAccessible::EditableText), edit(textEdit) {}

// For objects other than a TextEdit the factory returns null, and Qt goes on to its other
// factories.
void AccessibleText::Provide() {
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        auto* edit = qobject_cast<TextEdit*>(object);
        return edit ? new AccessibleText(*edit) : nullptr;
    });
}

// The name is the title of the surrounding window without "[*]", Qt's placeholder for the modified
// mark. The title is a copy, so the window keeps its own.
QString AccessibleText::text(QAccessible::Text kind) const {
    if (kind == QAccessible::Value) return text(0, characterCount());
    if (kind != QAccessible::Name || !edit.parentWidget()) return QAccessibleWidget::text(kind);
    return edit.parentWidget()->windowTitle().remove("[*]");
}

QAccessible::State AccessibleText::state() const {
    QAccessible::State state = QAccessibleWidget::state();
    state.multiLine = true;
    state.selectableText = true;
    state.readOnly = edit.Text().rules.isReadOnly;
    state.editable = !state.readOnly;
    return state;
}

// The cast matters: the two base classes lie at different addresses, and Qt reads the void pointer
// as the text interface.
void* AccessibleText::interface_cast(QAccessible::InterfaceType type) {
    if (type == QAccessible::TextInterface) return static_cast<QAccessibleTextInterface*>(this);
    return QAccessibleWidget::interface_cast(type);
}

// ---- Selection and caret

void AccessibleText::selection(int, int* start, int* end) const {
    const TextRange selected = edit.Text().Selection();
    *start = int(edit.Text().Lines().OffsetOf(selected.start));
    *end = int(edit.Text().Lines().OffsetOf(selected.end));
}

int AccessibleText::selectionCount() const {
    // The bool becomes 0 or 1. With one selection at most, the index arguments of the other
    // methods are ignored.
    return !edit.Text().Selection().IsEmpty();
}

void AccessibleText::removeSelection(int) {
    setCursorPosition(cursorPosition());
}

void AccessibleText::setSelection(int, int start, int end) {
    const TextLines& lines = edit.Text().Lines();
    edit.Select({lines.PositionAt(offsetFrom(start)), lines.PositionAt(offsetFrom(end))});
}

int AccessibleText::cursorPosition() const {
    return int(edit.Text().Lines().OffsetOf(edit.Text().Caret()));
}

void AccessibleText::setCursorPosition(int position) {
    setSelection(0, position, position);
}

// ---- Text

int AccessibleText::characterCount() const {
    return int(edit.Text().Lines().Length());
}

QString AccessibleText::text(int start, int end) const {
    const TextLines& lines = edit.Text().Lines();
    // An end before the start gives an empty range: text(5, 2) reads from 5 to 5.
    return fromEngineText(lines.TextIn(
        {lines.PositionAt(offsetFrom(start)), lines.PositionAt(offsetFrom(std::max(start, end)))}));
}

// The base class takes the whole text for one line.
QString AccessibleText::textAtOffset(int offset, QAccessible::TextBoundaryType boundary, int* start,
                                     int* end) const {
    if (boundary != QAccessible::LineBoundary && boundary != QAccessible::ParagraphBoundary)
        return QAccessibleTextInterface::textAtOffset(offset, boundary, start, end);
    const TextLines& lines = edit.Text().Lines();
    const std::size_t line = lines.PositionAt(offsetFrom(offset)).line;
    // A line reaches to the start of the next, so its line end is included. In "ab\r\ncd", offset
    // 1 gives 0 to 4, and offset 5 gives 4 to 6, the end of the text.
    const TextPosition next = line + 1 < lines.Count() ? TextPosition{line + 1, 0} : lines.End();
    *start = int(lines.OffsetOf({line, 0}));
    *end = int(lines.OffsetOf(next));
    return text(*start, *end);
}

QString AccessibleText::attributes(int, int* start, int* end) const {
    *start = 0;
    *end = characterCount();
    return {};
}

// ---- Places

QRect AccessibleText::characterRect(int offset) const {
    const QRect place = edit.RectangleAt(edit.Text().Lines().PositionAt(offsetFrom(offset)));
    return {edit.viewport()->mapToGlobal(place.topLeft()), place.size()};
}

int AccessibleText::offsetAtPoint(const QPoint& point) const {
    return int(edit.Text().Lines().OffsetOf(edit.PositionAt(edit.viewport()->mapFromGlobal(point))));
}

void AccessibleText::scrollToSubstring(int start, int end) {
    setSelection(0, start, end);
}
