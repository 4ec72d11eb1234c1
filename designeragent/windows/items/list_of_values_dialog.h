#pragma once

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/items/ui_list_of_values_dialog.h"
#include "designeragent/windows/tables/values_model.h"

// Shows the values that users of an object can choose from.
class ListOfValuesDialog : public DesignerDialog {
    Q_OBJECT

public:
    ListOfValuesDialog(QWidget* parent, DatabaseValues values, const QString& object);

private:
    Ui::ListOfValuesDialog controls;
    ValuesModel model;
};
