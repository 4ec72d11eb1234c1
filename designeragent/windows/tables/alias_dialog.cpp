/*
 * Asks for a second name for a table that is already in the structure, and leaves the result in
 * answer for the caller. The name is checked on accept, while a skip bypasses that check.
 */
#include "designeragent/windows/tables/alias_dialog.h"

#include <QMessageBox>
#include <QPushButton>

#include "reporting/universe/names.h"

AliasDialog::AliasDialog(QWidget* parent, const UniverseDocument& ofDocument, const QString& table,
                         bool moreTablesFollow)
    : DesignerDialog(parent, "Dsgn Alias"), document(ofDocument) {
    controls.setupUi(this);
    setWindowTitle("Insert " + table + " Again");
    controls.situation->setText("The structure has the table " + table +
                                " already.\nIt can be inserted once more under another name.");
    std::string proposed = proposeValidAlias(document.Universe(), document.databaseCan, table.toStdString());
    controls.alias->setMaxLength(int(reporting::longestName));
    controls.alias->setText(QString::fromStdString(proposed));
    controls.alias->selectAll();

    QPushButton* insert = controls.ends->addButton("&Insert", QDialogButtonBox::AcceptRole);
    // Blank input disables the button right away; other faults in the name show up only in accept.
    connect(controls.alias, &QLineEdit::textChanged, insert,
            [insert](const QString& text) { insert->setEnabled(!text.trimmed().isEmpty()); });
    QPushButton* skip = controls.ends->addButton("&Skip This Table", QDialogButtonBox::ActionRole);
    connect(skip, &QPushButton::clicked, this, [this] {
        answer.choice = AliasAnswer::Choice::skip;
        QDialog::reject();  // accept() would check the name
    });
    // For the last table the choice is preset to skip, so that closing the dialog in any way but
    // inserting counts as one. An accepted name overwrites it.
    if (moreTablesFollow)
        controls.ends->addButton(QDialogButtonBox::Cancel);
    else
        answer.choice = AliasAnswer::Choice::skip;  // Esc skips the last table, too
}

void AliasDialog::accept() {
    try {
        // checkAlias refuses a name by throwing, before answer is touched. The dialog then stays
        // open with the typed text, ready for another try.
        std::string name =
            checkAlias(document.Universe(), document.databaseCan, controls.alias->text().toStdString());
        answer = {AliasAnswer::Choice::insert, name};
        DesignerDialog::accept();
    } catch (const reporting::UniverseError& refusal) {
        QMessageBox::warning(this, windowTitle(), QString::fromUtf8(refusal.what()));
    }
}
