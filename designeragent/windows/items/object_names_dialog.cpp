/*
 * Edits three periods, each with a check box and a name, and returns them as a new PeriodNames.
 * The names passed in stay as they are, so a cancelled dialog changes nothing.
 */
#include "designeragent/windows/items/object_names_dialog.h"

#include <algorithm>

#include "reporting/universe/names.h"

ObjectNamesDialog::ObjectNamesDialog(QWidget* parent, const std::array<bool, 3>& knowsPeriods,
                                     const ObjectEdit::PeriodNames& names, const QString& object)
    : DesignerDialog(parent, "Dsgn Periods") {
    controls.setupUi(this);
    setWindowTitle("Periods of " + object);
    rows = {{{controls.isOn0, controls.name0},
             {controls.isOn1, controls.name1},
             {controls.isOn2, controls.name2}}};
    for (std::size_t i = 0; i < rows.size(); i++) {
        auto [isOn, name] = rows[i];
        name->setMaxLength(int(reporting::longestName));
        name->setText(QString::fromStdString(names[i].name));
        connect(isOn, &QCheckBox::toggled, name, &QWidget::setEnabled);
        // `toggled` comes only on a change, so the name's first state is set here.
        name->setEnabled(names[i].isOn);
        isOn->setChecked(names[i].isOn);
        // A period that is on can be turned off even if the database doesn't know it.
        isOn->setEnabled(names[i].isOn || knowsPeriods[i]);
    }
    // One unknown period is enough: {true, false, true} counts 1 and shows the note.
    controls.unknown->setVisible(std::ranges::count(knowsPeriods, false) > 0);
}

ObjectEdit::PeriodNames ObjectNamesDialog::Names() const {
    ObjectEdit::PeriodNames names;
    for (std::size_t i = 0; i < rows.size(); i++)
        names[i] = {rows[i].isOn->isChecked(), rows[i].name->text().toStdString()};
    return names;
}
