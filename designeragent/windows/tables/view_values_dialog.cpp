/*
 * Asks the database for the rows of a table or column and shows them in a window that can stay
 * open. Load builds the SQL from source, reads into a local result and hands that to the model if
 * the question succeeds. Show swaps the column before it loads, and the check box for distinct
 * values loads again. With a table of the universe, a subscription renews source and title after
 * changes to the contents.
 */
#include "designeragent/windows/tables/view_values_dialog.h"

#include <QScrollBar>
#include <utility>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/database_question.h"

ViewValuesDialog::ViewValuesDialog(EditedUniverse& ofUniverse, ValuesSource shownSource)
    : DesignerDialog(ofUniverse.DialogParent(), "Dsgn Values"),
      universe(ofUniverse),
      source(std::move(shownSource)) {
    controls.setupUi(this);
    model.ShowIn(*controls.values);
    controls.values->horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
    connect(controls.isDistinct, &QCheckBox::clicked, this, [this](bool isDistinct) {
        // After a failed read the old rows are still there, so the box goes back to match them.
        // Setting it by code emits no clicked signal and so starts no second read.
        if (!Load()) controls.isDistinct->setChecked(!isDistinct);
    });
}

ViewValuesDialog::ViewValuesDialog(EditedUniverse& ofUniverse, reporting::ElementId shownTable,
                                   const std::string& column)
    : ViewValuesDialog(ofUniverse, ValuesSource::Of(ofUniverse.Document().Universe(), shownTable, column)) {
    table = shownTable;
    subscription = universe.Document().Listen([this](DocumentChange change) {
        if (change == DocumentChange::contents) UniverseChanged();
    });
}

void ViewValuesDialog::UniverseChanged() {
    const reporting::Universe& present = universe.Document().Universe();
    if (!present.Tables().Find(table)) {
        close();
        return;
    }
    // The table may have another name now. This renews the source for the next Load, and the rows
    // on show stay.
    source = ValuesSource::Of(present, table, source.column);
    ShowTitle();
}

void ViewValuesDialog::ShowTitle() {
    QString shownTable = QString::fromStdString(source.table);
    setWindowTitle("Values of " + (source.column.empty()
                                       ? shownTable
                                       : QString::fromStdString(source.column) + " in " + shownTable));
}

bool ViewValuesDialog::Load() {
    ShowTitle();
    QString what = QString::fromStdString(source.column.empty() ? source.table : source.column);
    DatabaseValues values;
    // The query takes copies of the source, the box and the row limit, and fills values by
    // reference.
    auto read = [&values, shown = source, isDistinct = controls.isDistinct->isChecked(),
                 most = universe.Frame().Settings().tableValuesCount](const auto&, auto& connection) {
        values = {connection, shown.Sql(isDistinct), most};
    };
    const bool isAnswered = tryToAskDatabase(universe, "Reading values of " + what + "...", read);
    controls.isDistinct->setEnabled(allowsDistinct(universe.Document().Universe().Definition()));
    // What was read is still local here, so a failure leaves the model with its former rows.
    if (!isAnswered) return false;
    controls.more->setVisible(values.HasMore());
    controls.more->setText(
        values.RowCount() == 1
            ? QString("Only the first row is here. The table has more.")
            : QString("Only the first %1 rows are here. A click on a title sorts these, not the whole table.")
                  .arg(values.RowCount()));
    // The move empties values, so its row count has to be used before this.
    model.Show(std::move(values));
    controls.values->horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
    FitColumns();
    return true;
}

bool ViewValuesDialog::Show(const std::string& column) {
    // Load and ShowTitle read the column from source, so it is set first and put back if the read
    // fails.
    std::string former = std::exchange(source.column, column);
    if (Load()) return true;
    source.column = former;
    ShowTitle();
    return false;
}

// Fits the columns to their texts, and a new window to the columns.
void ViewValuesDialog::FitColumns() {
    constexpr int widest = 530, usualHeight = 300, fewestCharacters = 28;
    int character = std::max(fontMetrics().averageCharWidth(), 8), sum = 0;
    for (int column = 0; column < model.columnCount(); column++) {
        int width = model.Values().WidthOf(std::size_t(column)) * character;
        controls.values->setColumnWidth(column, width);
        sum += width;
    }
    // A window already on screen keeps the size that the user may have given it.
    if (isVisible()) return;
    const QTableView& view = *controls.values;
    const QMargins margins = layout()->contentsMargins();
    const int beside = view.verticalHeader()->sizeHint().width() +
                       view.verticalScrollBar()->sizeHint().width() + 2 * view.frameWidth() + margins.left() +
                       margins.right();
    resize(std::clamp(sum + beside, fewestCharacters * character, widest), usualHeight);
}
