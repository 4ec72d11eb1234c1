#include "windows/dialogs/controls/check_box.h"

int CheckBox::Value() const {
    return checkState() == Qt::PartiallyChecked ? -1 : isChecked();
}

bool CheckBox::SetValue(int value) {
    if (value < -1 || value > 1) return false;
    if (value == -1) setTristate();
    constexpr Qt::CheckState states[] = {Qt::PartiallyChecked, Qt::Unchecked, Qt::Checked};
    setCheckState(states[value + 1]);
    return true;
}

bool CheckBox::FitsInto(QSize room) const {
    return FitsBesideMark(room, QStyle::PM_IndicatorWidth, QStyle::PM_CheckBoxLabelSpacing);
}

// Clicks go from unchecked to checked to grey. QCheckBox has grey in the middle.
void CheckBox::nextCheckState() {
    if (Value() == 0)
        SetValue(1);
    else
        SetValue(Value() == 1 && isTristate() ? -1 : 0);
}
