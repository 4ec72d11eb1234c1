/*
 * Joins Qt's accessibility object for widgets with its text interface, so that one object answers
 * for both the pane and its text. Once Provide has registered the factory, Qt makes these objects
 * on demand and calls the overrides.
 */
#pragma once

#include <QAccessibleWidget>

class TextEdit;

// A text pane for screen readers. Offsets are those of TextLines, with two characters for a line end.
class AccessibleText : public QAccessibleWidget, public QAccessibleTextInterface {
public:
    explicit AccessibleText(TextEdit& textEdit);

    static void Provide();  // for text panes that are created later

    QString text(QAccessible::Text kind) const override;
    QAccessible::State state() const override;
    void* interface_cast(QAccessible::InterfaceType type) override;

    void selection(int index, int* start, int* end) const override;
    int selectionCount() const override;
    // There is one selection at most, so adding one replaces it.
    void addSelection(int start, int end) override { setSelection(0, start, end); }
    void removeSelection(int index) override;
    void setSelection(int index, int start, int end) override;

    int cursorPosition() const override;
    void setCursorPosition(int position) override;
    int characterCount() const override;
    QString text(int start, int end) const override;
    QString textAtOffset(int offset, QAccessible::TextBoundaryType boundary, int* start,
                         int* end) const override;
    QRect characterRect(int offset) const override;
    int offsetAtPoint(const QPoint& point) const override;
    void scrollToSubstring(int start, int end) override;
    QString attributes(int offset, int* start, int* end) const override;

private:
    // The widget given to the base class, under its own type. It is not owned and must outlive the
    // calls made here.
    TextEdit& edit;
};
