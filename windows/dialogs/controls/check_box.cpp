#include "windows/dialogs/controls/check_box.h"

#include "windows/dialogs/controls/mark_room.h"

int CheckBox::Value() const {
    return checkState() == Qt::PartiallyChecked ? -1 : isChecked();
}

bool CheckBox::SetValue(int value) {
    if (value < -1 || value > 1) return false;
    if (value == -1) setTristate();
    setCheckState(value == -1 ? Qt::PartiallyChecked : value ? Qt::Checked : Qt::Unchecked);
    return true;
}

bool CheckBox::FitsInto(QSize room) const {
    return fitsBesideMark(*this, CaptionSize(), room, QStyle::PM_IndicatorWidth,
                          QStyle::PM_CheckBoxLabelSpacing);
}

// Clicks go from unchecked to checked to grey. QCheckBox has grey in the middle.
void CheckBox::nextCheckState() {
    const int next = Value() == 0 ? 1 : Value() == 1 && isTristate() ? -1 : 0;
    SetValue(next);
}
