#pragma once

#include <memory>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/tables/values_model.h"

namespace Ui {
class ListOfValuesDialog;
}

// Shows the values that users of an object can choose from.
class ListOfValuesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ListOfValuesDialog(QWidget* parent, DatabaseValues values, const QString& object);
    ~ListOfValuesDialog() override;

private:
    std::unique_ptr<Ui::ListOfValuesDialog> controls;
    ValuesModel model;
};
