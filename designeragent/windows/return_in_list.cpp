/*
 * Filters the events of a list to give Return a meaning of its own there. Gaining the focus moves
 * the default mark from the dialog's usual button to the list's button, and losing it moves the
 * mark back. The two moves are paired by `hasFrame`, so repeated calls change nothing.
 */
#include "designeragent/windows/return_in_list.h"

#include <QKeyEvent>
#include <algorithm>
#include <utility>

ReturnInList::ReturnInList(QAbstractItemView& ofList, QPushButton* pressed)
    : QObject(&ofList), list(ofList), button(pressed) {
    list.installEventFilter(this);
}

void ReturnInList::SetOn(bool on) {
    isOn = on;
    // Takes effect at once if the list has the focus already, as no focus event will follow.
    if (isOn && list.hasFocus())
        TakeFrame();
    else
        GiveFrameBack();
}

void ReturnInList::TakeFrame() {
    // A second search would find the list's own button as the default and lose the usual one.
    if (std::exchange(hasFrame, true)) return;
    const auto buttons = list.window()->findChildren<QPushButton*>();
    const auto present = std::ranges::find_if(buttons, &QPushButton::isDefault);
    usual = present == buttons.end() ? nullptr : *present;
    if (usual) usual->setDefault(false);
    if (button) button->setDefault(true);
}

void ReturnInList::GiveFrameBack() {
    if (!std::exchange(hasFrame, false)) return;
    if (button) button->setDefault(false);
    if (usual) usual->setDefault(true);
}

bool ReturnInList::eventFilter(QObject* watched, QEvent* event) {
    if (!qobject_cast<QAbstractItemView*>(watched)) return false;  // its end takes the focus away
    if (event->type() == QEvent::FocusIn && isOn) TakeFrame();
    if (event->type() == QEvent::FocusOut) GiveFrameBack();
    // A name that is typed in the list has the focus itself.
    if (event->type() != QEvent::KeyPress || !isOn || !list.hasFocus())
        return QObject::eventFilter(watched, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
    // Return is used up here even if the button is disabled and click does nothing; otherwise it
    // could also press the dialog's default button.
    event->accept();
    if (button)
        button->click();
    else if (list.currentIndex().isValid())
        Q_EMIT list.activated(list.currentIndex());
    return true;
}
