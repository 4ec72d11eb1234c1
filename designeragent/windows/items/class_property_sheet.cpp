/*
 * Connects a form's buttons, name and description to the base sheet, which does the rest.
 */
#include "designeragent/windows/items/class_property_sheet.h"

ClassPropertySheet::ClassPropertySheet(EditedUniverse& ofUniverse)
    : ItemPropertySheet(ofUniverse, "Dsgn Class", edit), edit(ofUniverse.Document()) {
    controls.setupUi(this);
    UseButtons(*controls.buttons);
    BindNamePage(*controls.name, *controls.description);
}
