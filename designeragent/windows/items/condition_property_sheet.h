/*
 * A sheet that holds the edited condition and its form; the base class loads, applies and discards
 * the values through a reference to `edit`.
 */
#pragma once

#include "designeragent/items/item_edit.h"
#include "designeragent/windows/items/item_property_sheet.h"
#include "designeragent/windows/items/ui_condition_property_sheet.h"

class ConditionPropertySheet : public ItemPropertySheet {
    Q_OBJECT

public:
    explicit ConditionPropertySheet(EditedUniverse& ofUniverse);

private:
    void ShowValues() override;

    ConditionEdit edit;
    Ui::ConditionPropertySheet controls;
};
