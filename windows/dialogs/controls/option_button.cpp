/*
 * Moves the choice within a group of radio buttons and keeps one of them as the place where Tab
 * stops. SetValue and the arrow keys need the button to be in a QButtonGroup already.
 */
#include "windows/dialogs/controls/option_button.h"

#include <QButtonGroup>
#include <QKeyEvent>

bool OptionButton::SetValue(int value) {
    if (value < 0 || value > 1) return false;
    group()->setExclusive(value != 0);  // an exclusive group keeps one button checked
    setChecked(value != 0);
    group()->setExclusive(true);
    SetTabStop(*group());
    return true;
}

bool OptionButton::FitsInto(QSize room) const {
    return FitsBesideMark(room, QStyle::PM_ExclusiveIndicatorWidth, QStyle::PM_RadioButtonLabelSpacing);
}

void OptionButton::SetTabStop(const QButtonGroup& group) {
    // Without a checked button the first one is the stop. For an empty group value(0) gives null.
    const QAbstractButton* stop = group.checkedButton() ? group.checkedButton() : group.buttons().value(0);
    for (QAbstractButton* button : group.buttons())
        button->setFocusPolicy(button == stop ? Qt::StrongFocus : Qt::ClickFocus);
}

void OptionButton::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Up:
        case Qt::Key_Left: return ChooseOther(-1);
        case Qt::Key_Down:
        case Qt::Key_Right: return ChooseOther(1);
        default: QRadioButton::keyPressEvent(event);
    }
}

void OptionButton::ChooseOther(int step) {
    const QList<QAbstractButton*> buttons = group()->buttons();
    const qsizetype count = buttons.size();
    qsizetype place = buttons.indexOf(this);
    do {
        // Adding count keeps the remainder from being negative: in a group of 3, a step of -1 from
        // place 0 gives (0 - 1 + 3) % 3 = 2. The search comes back to this button at the latest,
        // which ends it while this one is visible and enabled.
        place = (place + step + count) % count;
    } while (!buttons[place]->isVisible() || !buttons[place]->isEnabled());
    buttons[place]->setFocus(Qt::TabFocusReason);
    // click() emits clicked and so calls Use. A button that is checked already isn't reported
    // again.
    if (!buttons[place]->isChecked()) buttons[place]->click();
}
