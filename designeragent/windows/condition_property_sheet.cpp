/*
 * Ties the controls of a condition's sheet to its edited values: the name page and the where text
 * are bound to the edit, and a button starts the SQL check.
 */
#include "designeragent/windows/condition_property_sheet.h"

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/ui_condition_property_sheet.h"

// The base class receives edit before that member is constructed, so its constructor may only keep
// the reference.
ConditionPropertySheet::ConditionPropertySheet(UniverseWindows& ofUniverse)
    : ItemPropertySheet(ofUniverse, "Dsgn Condition", edit),
      edit(ofUniverse.Document()),
      controls(std::make_unique<Ui::ConditionPropertySheet>()) {
    controls->setupUi(this);
    UseButtons(*controls->buttons);
    BindNamePage(*controls->name, *controls->description);
    Bind(*controls->where, edit.values.where);
    for (QPushButton* button : {controls->editWhere, controls->tables})
        connect(button, &QPushButton::clicked, this,
                [this] { universe.Frame().Ask().ShowMessage("This window doesn't exist yet."); });
    connect(controls->check, &QPushButton::clicked, this, [this] { CheckSql(); });
}

// Deleting the controls needs their complete type, which is included only here.
ConditionPropertySheet::~ConditionPropertySheet() = default;

void ConditionPropertySheet::ShowValues() {
    controls->check->setEnabled(!edit.values.where.empty());
}
