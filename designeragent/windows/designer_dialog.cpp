#include "designeragent/windows/designer_dialog.h"

#include <utility>

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName) : QDialog(parent) {
    new DialogHabits(*this, std::move(placeName));
}
