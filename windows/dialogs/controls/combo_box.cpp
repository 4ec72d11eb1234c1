/*
 * Runs a drop-down list, with or without an edit field, and calls Use when the user activates
 * another item than the last one. lastChosen holds that item. SetValue, SetItems and ChooseTyped
 * set it along with the current index, so that a later choice is compared with what the box shows.
 * The keys that move in the list, the wheel and the opening of the list go through ChooseTyped
 * first.
 */
#include "windows/dialogs/controls/combo_box.h"

#include <QAbstractItemView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QSignalBlocker>

#include "windows/dialogs/controls/text_box.h"
#include "windows/known_characters.h"

ComboBox::ComboBox(const QString& text, bool takesAnyText) {
    setEditable(takesAnyText);
    setInsertPolicy(QComboBox::NoInsert);
    if (takesAnyText) {
        setCompleter(nullptr);
        // QComboBox replaces a typed text by an item that differs only in case.
        disconnect(lineEdit(), SIGNAL(editingFinished()), this, nullptr);
        lineEdit()->setMaxLength(TextBox::longestText);
        lineEdit()->setValidator(new KnownCharacters(lineEdit()));
        SetText(text);
    }
    connect(this, &QComboBox::activated, this, [this](int chosen) {
        // Stores the new item before it compares: choosing item 2 twice in a row calls Use once.
        if (std::exchange(lastChosen, chosen) != chosen) Use();
    });
}

bool ComboBox::SetValue(int value) {
    if (value < -1 || value >= count()) return false;
    setCurrentIndex(value);
    lastChosen = value;
    return true;
}

void ComboBox::SetText(const QString& text) {
    if (!isEditable()) return;
    admitCharactersOf(text, *lineEdit());
    setEditText(text);
}

void ComboBox::SetItems(const QStringList& items) {
    const QString text = currentText();
    if (isEditable()) admitCharactersOf(items.join(""), *lineEdit());
    clear();
    addItems(items);
    // The first item added to an empty combo box becomes current. This takes that choice back, and
    // it clears the edit field, so the text saved above returns afterwards.
    setCurrentIndex(-1);
    if (isEditable()) setEditText(text);
    lastChosen = -1;
    view()->setMinimumWidth(view()->sizeHintForColumn(0) + 2 * view()->frameWidth());
}

// The height in the macro is that of the open list.
QRect ComboBox::PlaceIn(QRect given) const {
    given.setHeight(sizeHint().height());
    return given;
}

// Chooses the item that has the present text, so that the list and the arrow keys continue from there.
void ComboBox::ChooseTyped() {
    if (!isEditable()) return;
    const QString text = currentText();
    const QSignalBlocker silence(this);
    // Ignores case, so a typed "arial" finds an item "Arial". Without a match the index becomes
    // -1.
    setCurrentIndex(findText(text, Qt::MatchFixedString));
    lastChosen = currentIndex();
    // The new index has put the item's spelling, or nothing, into the field.
    if (currentText() != text) setEditText(text);
}

void ComboBox::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown)
        ChooseTyped();
    QComboBox::keyPressEvent(event);
}

void ComboBox::wheelEvent(QWheelEvent* event) {
    ChooseTyped();
    QComboBox::wheelEvent(event);
}

void ComboBox::showPopup() {
    ChooseTyped();
    QComboBox::showPopup();
}
