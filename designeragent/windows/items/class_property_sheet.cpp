#include "designeragent/windows/items/class_property_sheet.h"

#include "designeragent/windows/items/ui_class_property_sheet.h"

ClassPropertySheet::ClassPropertySheet(EditedUniverse& ofUniverse)
    : ItemPropertySheet(ofUniverse, "Dsgn Class", edit),
      edit(ofUniverse.Document()),
      controls(std::make_unique<Ui::ClassPropertySheet>()) {
    controls->setupUi(this);
    UseButtons(*controls->buttons);
    BindNamePage(*controls->name, *controls->description);
}

ClassPropertySheet::~ClassPropertySheet() = default;
