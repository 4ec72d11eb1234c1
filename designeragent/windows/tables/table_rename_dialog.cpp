/*
 * Renames one table, or changes owner, qualifier or letter case of several at once. The
 * constructor fills the fields from rename; Store combines them with the checked case and applies
 * the new names inside a command. What the renaming returns as unsure is selected and reported
 * after the dialog has closed.
 */
#include "designeragent/windows/tables/table_rename_dialog.h"

#include <QMainWindow>

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/names.h"

TableRenameDialog::TableRenameDialog(UniverseWindows& ofUniverse,
                                     const std::vector<reporting::ElementId>& tables)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Rename Tables"),
      universe(ofUniverse),
      rename(ofUniverse.Document().Universe(), tables) {
    controls.setupUi(this);
    const reporting::DatabaseCapabilities& databaseCan = universe.Document().databaseCan;
    QString name = QString::fromStdString(rename.parts.name);
    setWindowTitle(rename.IsOne() ? "Rename " + name : QString("Rename %1 Tables").arg(tables.size()));
    controls.name->setText(name);
    // Several tables can't share one typed name, so the field is open only for a single table.
    controls.name->setEnabled(rename.IsOne());
    controls.owner->setText(QString::fromStdString(rename.parts.owner));
    controls.owner->setEnabled(databaseCan.hasOwners);
    controls.qualifier->setText(QString::fromStdString(rename.parts.qualifier));
    controls.qualifier->setEnabled(databaseCan.hasQualifiers);
    controls.name->selectAll();

    // clicked comes from the user alone, not from setChecked, so the two boxes don't set each
    // other off. Unlike radio buttons, both can be off, which leaves the letters as typed.
    connect(controls.isUpper, &QCheckBox::clicked, this, [this] { controls.isLower->setChecked(false); });
    connect(controls.isLower, &QCheckBox::clicked, this, [this] { controls.isUpper->setChecked(false); });
}

reporting::Selection TableRenameDialog::Store(reporting::Universe& changed) const {
    // Works on a copy, so that rename keeps its initial state if the command fails and the user
    // tries again.
    TableRename typed = rename;
    typed.parts = {controls.qualifier->text().toStdString(), controls.owner->text().toStdString(),
                   controls.name->text().trimmed().toStdString()};
    typed.letterCase = LetterChange::asTyped;
    if (controls.isUpper->isChecked()) typed.letterCase = LetterChange::upper;
    if (controls.isLower->isChecked()) typed.letterCase = LetterChange::lower;
    return reporting::renameTables(changed, typed.Names());
}

void TableRenameDialog::accept() {
    reporting::Selection unsure;
    bool isRenamed = universe.Run(rename.IsOne() ? "Rename Table" : "Rename Tables",
                                  [&](auto& changed) { unsure = Store(changed); });
    if (!isRenamed) return;
    DesignerDialog::accept();
    const reporting::Universe& present = universe.Document().Universe();
    // The text is made from the renamed universe and before unsure is moved into the selection, as
    // it needs both.
    if (const std::string unsureTexts = textOfFormerNames(present, unsure); !unsureTexts.empty()) {
        universe.Document().Select(std::move(unsure));
        universe.Frame().Ask().ShowMessage(QString::fromStdString(unsureTexts));
    }
}
