/*
 * Gets row counts for the given tables, either one number typed for all of them or a count by the
 * database, and stores them as one command. accept runs Store and closes the dialog only if that
 * succeeded. Afterwards it may offer to show the counts in the structure.
 */
#include "designeragent/windows/tables/row_count_dialog.h"

#include <QMainWindow>
#include <QRegularExpressionValidator>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/tables/row_counts.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"

using reporting::ElementId;

RowCountDialog::RowCountDialog(UniverseWindows& ofUniverse, std::vector<ElementId> countedTables)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Row Counts"),
      universe(ofUniverse),
      tables(std::move(countedTables)) {
    controls.setupUi(this);
    controls.tables->setText(tables.size() == 1
                                 ? "How many rows does the selected table have?"
                                 : QString("How many rows do the %1 tables have?").arg(tables.size()));
    std::size_t missing = TablesWithoutCount().size();
    // The choice to count only missing tables makes sense when some, but not all, lack a count.
    // With 2 of 5 missing it is enabled and preset; with 0 or 5 missing it is disabled and all are
    // counted.
    bool isPartial = missing > 0 && missing < tables.size();
    controls.countsMissing->setEnabled(isPartial);
    (isPartial ? controls.countsMissing : controls.countsAll)->setChecked(true);
    // Admits digits only, so no minus sign gets through. An empty field and a number that is too
    // large are left to Store.
    controls.number->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]*"), this));
    controls.number->setEnabled(false);
    connect(controls.isFixed, &QRadioButton::toggled, controls.number, &QWidget::setEnabled);
}

std::vector<ElementId> RowCountDialog::TablesWithoutCount() const {
    std::vector<ElementId> missing;
    for (ElementId table : tables) {
        if (!rowCountOf(**universe.Document().Universe().Tables().Find(table))) missing.push_back(table);
    }
    return missing;
}

bool RowCountDialog::Store() {
    RowCounts counts;
    if (controls.isFixed->isChecked()) {
        bool isNumber = false;
        // Empty text and a number beyond the range of qlonglong both clear isNumber. The exception
        // leaves isDone false in accept, so nothing is stored.
        qlonglong number = controls.number->text().toLongLong(&isNumber);
        if (!isNumber || number > largestRowCount)
            throw reporting::UniverseError("Give a number of rows from 0 to " +
                                           std::to_string(largestRowCount) + ".");
        for (ElementId table : tables) counts[table] = number;
    } else {
        std::vector<ElementId> counted = controls.countsMissing->isChecked() ? TablesWithoutCount() : tables;
        std::vector<std::string> faults;
        bool isAnswered = askDatabase(universe, "Counting rows...", [&](const auto& copy, auto& connection) {
            counts = countRows(copy, connection, counted, &faults);
        });
        if (!faults.empty()) universe.Frame().Ask().ShowMessage(textAboutFaults(faults));
        // Counts that did arrive are kept: if one of three tables fails, the other two are still
        // stored after the message. Only a stop or a fault that leaves no count at all keeps the
        // dialog open.
        if (counts.empty() && (!isAnswered || !faults.empty())) return false;
    }
    universe.Document().Run("Count Rows",
                            [&](reporting::Universe& changed) { storeRowCounts(changed, counts); });
    return true;
}

void RowCountDialog::accept() {
    bool isDone = false;
    if (!universe.Frame().Attempt([&] { isDone = Store(); }) || !isDone) return;
    DesignerDialog::accept();
    OfferToShowCounts();
}

void RowCountDialog::OfferToShowCounts() {
    DesignerSettings& settings = universe.Frame().Settings();
    // Asks only while the counts are hidden. After a yes, the setting has to be changed before the
    // signal, so that its receivers find the new value.
    if (settings.areRowCountsShown) return;
    if (!universe.Frame().Ask().Confirm("Show the numbers of rows below the tables?", "Show")) return;
    settings.areRowCountsShown = true;
    settings.Save();
    Q_EMIT universe.optionsChanged();
}
