/*
 * Reports the selected item as the value and calls Use when the user changes the selection.
 * SetValue and SetItems block the list's signals, so that changes made by code don't count as use.
 * ChooseText goes through SetValue and is silent too.
 */
#include "windows/dialogs/controls/list_box.h"

#include <QSignalBlocker>

ListBox::ListBox() {
    connect(this, &QListWidget::itemSelectionChanged, this, [this] { Use(); });
}

int ListBox::Value() const {
    const QList<QListWidgetItem*> chosen = selectedItems();
    return chosen.isEmpty() ? -1 : row(chosen.first());
}

bool ListBox::SetValue(int value) {
    if (value < -1 || value >= count()) return false;
    const QSignalBlocker silence(this);
    setCurrentRow(value);
    return true;
}

QString ListBox::Text() const {
    return Value() < 0 ? "" : item(Value())->text();
}

void ListBox::SetItems(const QStringList& items) {
    const QSignalBlocker silence(this);
    clear();
    addItems(items);
}

void ListBox::ChooseText(const QString& text) {
    const QList<QListWidgetItem*> found = findItems(text, Qt::MatchFixedString);
    // Of the items "a" and "A", a chosen "A" stays when "A" is looked for. The search ignores case
    // and would give "a".
    if (!found.isEmpty() && Text() != text) SetValue(row(found.first()));
}

void ListBox::focusInEvent(QFocusEvent* event) {
    QListWidget::focusInEvent(event);
    if (Value() < 0) SetValue(-1);  // otherwise the first arrow key skips the first item
}

// Keeps the chosen item after a click below the items, and after a click on it with Ctrl.
QItemSelectionModel::SelectionFlags ListBox::selectionCommand(const QModelIndex& index,
                                                              const QEvent* event) const {
    const QItemSelectionModel::SelectionFlags command = QListWidget::selectionCommand(index, event);
    const bool leavesNone = !index.isValid() || command & QItemSelectionModel::Deselect;
    // Without an event the change comes from code, and its command passes unchanged.
    return event && leavesNone ? QItemSelectionModel::NoUpdate : command;
}
