/*
 * Shows values that were already read in a table, with a note on their number if the database has
 * more.
 */
#include "designeragent/windows/items/list_of_values_dialog.h"

#include <utility>

ListOfValuesDialog::ListOfValuesDialog(QWidget* parent, DatabaseValues values, const QString& object)
    : DesignerDialog(parent, "Dsgn List") {
    controls.setupUi(this);
    setWindowTitle("Values of " + object);
    controls.more->setVisible(values.HasMore());
    controls.more->setText(
        values.RowCount() == 1
            ? QString("This is the first value. There are more.")
            : QString("These are the first %1 values. There are more.").arg(values.RowCount()));
    // Moving the values comes last, because the note above still reads them.
    model.Show(std::move(values));
    model.ShowIn(*controls.values);
}
