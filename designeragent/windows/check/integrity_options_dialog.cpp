/*
 * Lets the user choose the checks and their thoroughness, starting from the options of the
 * universe and storing them again on OK. A master box sums up the seven others and switches them
 * together; each box that is toggled updates it and the OK button in turn.
 */
#include "designeragent/windows/check/integrity_options_dialog.h"

#include <QMainWindow>
#include <QPushButton>
#include <algorithm>

#include "designeragent/windows/universe_windows.h"

IntegrityOptionsDialog::IntegrityOptionsDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Int Prm2"), universe(ofUniverse) {
    controls.setupUi(this);
    // The order must match that of isOn in the options, as both are read and written by position.
    boxes = {controls.structure,     controls.objects, controls.joins,   controls.conditions,
             controls.cardinalities, controls.loops,   controls.contexts};
    CheckOptions options = universe.Integrity().Options();
    for (std::size_t i = 0; i < boxes.size(); i++) {
        boxes[i]->setChecked(options.isOn[i]);
        connect(boxes[i], &QCheckBox::toggled, this, &IntegrityOptionsDialog::ShowMaster);
    }
    (options.isThorough ? controls.thorough : controls.quick)->setChecked(true);
    // This signal comes from the user's clicks and not from setCheckState, so ShowMaster can set
    // the master box without switching the others.
    connect(controls.master, &QCheckBox::clicked, this, &IntegrityOptionsDialog::MasterClicked);
    ShowMaster();
}

void IntegrityOptionsDialog::ShowMaster() {
    auto isChecked = [](const QCheckBox* box) { return box->isChecked(); };
    bool hasAny = std::ranges::any_of(boxes, isChecked), hasAll = std::ranges::all_of(boxes, isChecked);
    controls.master->setCheckState(hasAny ? Qt::PartiallyChecked : Qt::Unchecked);
    if (hasAll) controls.master->setCheckState(Qt::Checked);
    controls.ends->button(QDialogButtonBox::Ok)->setEnabled(hasAny);
}

// Qt has switched the box already, so the other boxes tell what its state was.
void IntegrityOptionsDialog::MasterClicked() {
    bool hasAny = std::ranges::any_of(boxes, [](const QCheckBox* box) { return box->isChecked(); });
    // With three of seven boxes on, a click switches all of them off, and the next click switches
    // all on.
    for (QCheckBox* box : boxes) box->setChecked(!hasAny);
    ShowMaster();
}

void IntegrityOptionsDialog::accept() {
    CheckOptions options{.isThorough = controls.thorough->isChecked()};
    std::ranges::transform(boxes, options.isOn.begin(),
                           [](const QCheckBox* box) { return box->isChecked(); });
    universe.Integrity().SetOptions(options);
    QDialog::accept();
}
