/*
 * A sheet that adds to its base only the edited class values and the form's controls.
 */
#pragma once

#include "designeragent/windows/items/item_property_sheet.h"
#include "designeragent/windows/items/ui_class_property_sheet.h"

class ClassPropertySheet : public ItemPropertySheet {
    Q_OBJECT

public:
    explicit ClassPropertySheet(EditedUniverse& ofUniverse);

private:
    ClassEdit edit;
    Ui::ClassPropertySheet controls;
};
