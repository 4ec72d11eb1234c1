/*
 * Property sheet of a condition: besides name and description, it binds the WHERE text and lets
 * the user edit it, choose its tables and check it. ShowValues runs at each load, thus after each
 * typed change, and keeps the buttons in step.
 */
#include "designeragent/windows/items/condition_property_sheet.h"

ConditionPropertySheet::ConditionPropertySheet(EditedUniverse& ofUniverse)
    : ItemPropertySheet(ofUniverse, "Dsgn Condition", edit), edit(ofUniverse.Document()) {
    controls.setupUi(this);
    UseButtons(*controls.buttons);
    BindNamePage(*controls.name, *controls.description);
    Bind(*controls.where, edit.values.where);
    connect(controls.editWhere, &QPushButton::clicked, this,
            [this] { EditSql(edit.values.where, "WHERE of " + Subject()); });
    connect(controls.tables, &QPushButton::clicked, this,
            [this] { ChooseTables(edit.values.where, edit.values.tables); });
    connect(controls.check, &QPushButton::clicked, this, [this] { CheckSql(); });
}

void ConditionPropertySheet::ShowValues() {
    for (QPushButton* button : {controls.editWhere, controls.tables}) button->setEnabled(!edit.IsReadOnly());
    // Depends on the text alone, so a read-only condition can be checked, too.
    controls.check->setEnabled(!edit.values.where.empty());
}
