/*
 * Declares a dialog that takes the periods and their names and gives the edited ones back through
 * Names(), which the caller reads after the dialog was accepted.
 */
#pragma once

#include <array>

#include "designeragent/items/object_edit.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/items/ui_object_names_dialog.h"

class QCheckBox;
class QLineEdit;

// Chooses which periods of a date become objects, and names them.
class ObjectNamesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ObjectNamesDialog(QWidget* parent, const std::array<bool, 3>& knowsPeriods,
                      const ObjectEdit::PeriodNames& names, const QString& object);

    ObjectEdit::PeriodNames Names() const;

private:
    struct Row {
        QCheckBox* isOn;
        QLineEdit* name;
    };

    Ui::ObjectNamesDialog controls;
    // Point into `controls`, so they are set after setupUi; the index is the period's.
    std::array<Row, 3> rows;
};
