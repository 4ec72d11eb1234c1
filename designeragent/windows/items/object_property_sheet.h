/*
 * Declares the sheet for an object. The Bind methods connect the controls once, the Show methods
 * refresh them from `edit`, and the base calls back through the overrides.
 */
#pragma once

#include "designeragent/items/object_edit.h"
#include "designeragent/windows/items/item_property_sheet.h"
#include "designeragent/windows/items/ui_object_property_sheet.h"

class QCheckBox;

class ObjectPropertySheet : public ItemPropertySheet {
    Q_OBJECT

public:
    explicit ObjectPropertySheet(EditedUniverse& ofUniverse);

private:
    void BindDefinition();
    void BindProperties();
    void BindAdvanced();
    void BindBox(QCheckBox& box, bool& value);

    void TextChanged() override { edit.SelectChanged(); }
    void ShowValues() override;
    void ShowDefinition();
    void ShowProperties();
    void ShowOwners();
    void NamePeriods();
    bool ConfirmDeletions() override;
    void ShowListOfValues();
    void EditList();
    void ShowList();

    ObjectEdit edit;
    Ui::ObjectPropertySheet controls;
    // Each box with its flag in `edit`, added by BindBox and read on each refresh.
    std::vector<std::pair<QCheckBox*, bool*>> boxes;
    std::vector<reporting::ElementId> owners;  // as they are listed
};
