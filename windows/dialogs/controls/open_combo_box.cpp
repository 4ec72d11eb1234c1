/*
 * Joins a text box and a list into one control that keeps the focus in the text box. Typing leaves
 * the list alone until a key that moves in a list arrives. The filter then chooses the item with
 * the typed text and hands the key to the list, whose onUse copies the new item's text up and
 * calls Use.
 */
#include "windows/dialogs/controls/open_combo_box.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QVBoxLayout>

#include "windows/dialogs/controls/list_box.h"
#include "windows/dialogs/controls/text_box.h"

OpenComboBox::OpenComboBox(const QString& content) : text(new TextBox(content, false)), list(new ListBox) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(text);
    layout->addWidget(list);
    setFocusPolicy(Qt::StrongFocus);
    setFocusProxy(text);
    list->setFocusProxy(text);
    list->setMinimumHeight(0);
    text->installEventFilter(this);
    list->onUse = [this] {
        text->SetText(list->Text());
        // The next typed character replaces the whole text.
        text->selectAll();
        Use();
    };
}

int OpenComboBox::Value() const {
    return list->Value();
}

bool OpenComboBox::SetValue(int value) {
    // The list's SetValue doesn't call onUse, so the text is copied here. With -1 the text stays
    // as it is.
    if (!list->SetValue(value)) return false;
    if (value >= 0) text->SetText(list->Text());
    return true;
}

QString OpenComboBox::Text() const {
    return text->text();
}

void OpenComboBox::SetText(const QString& content) {
    text->SetText(content);
}

void OpenComboBox::SetItems(const QStringList& items) {
    list->SetItems(items);
}

// Passes the keys that move in a list on from the text box.
bool OpenComboBox::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Up && key != Qt::Key_Down && key != Qt::Key_PageUp && key != Qt::Key_PageDown)
        return false;
    list->ChooseText(text->text());
    // The list moves although the focus stays in the text box.
    QCoreApplication::sendEvent(list, event);
    return true;
}
