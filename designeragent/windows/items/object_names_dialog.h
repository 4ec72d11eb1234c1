#pragma once

#include <array>
#include <memory>

#include "designeragent/items/object_edit.h"
#include "designeragent/windows/designer_dialog.h"

class QCheckBox;
class QLineEdit;
namespace Ui {
class ObjectNamesDialog;
}

// Chooses which periods of a date become objects, and names them.
class ObjectNamesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ObjectNamesDialog(QWidget* parent, const std::array<bool, 3>& knowsPeriods,
                      const ObjectEdit::PeriodNames& names, const QString& object);
    ~ObjectNamesDialog() override;

    ObjectEdit::PeriodNames Names() const;

private:
    struct Row {
        QCheckBox* isOn;
        QLineEdit* name;
    };

    std::unique_ptr<Ui::ObjectNamesDialog> controls;
    std::array<Row, 3> rows;
};
