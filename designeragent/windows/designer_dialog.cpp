#include "designeragent/windows/designer_dialog.h"

#include "designeragent/windows/dialog_habits.h"

DesignerDialog::DesignerDialog(QWidget* parent, const QString& placeName) : QDialog(parent) {
    new DialogHabits(*this, placeName);
}
