/*
 * Pictures the options of the integrity check and then its report. So that the report has
 * something to show, faults are put into the open universe as one step of its document, and that
 * step is undone after the picture.
 */
#include "designer/pictures/dialog_pictures.h"

#include <QEventLoop>
#include <QTreeView>

#include "designeragent/windows/check/integrity_options_dialog.h"
#include "designeragent/windows/check/integrity_report_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "windows/pictures.h"

using namespace reporting;

// Adds faults for the report.
static void addFaults(Universe& universe) {
    if (universe.Joins().Count() == 0 || universe.Objects().Count() == 0) return;
    universe.Joins().Modify(universe.Joins()[0].Id(),
                            [](JoinValues& values) { values.cardinality = Cardinality::unknown; });
    universe.Objects().Modify(universe.Objects()[0].Id(), [](ObjectValues& values) { values.select += "s"; });
    universe.Tables().Modify(universe.Tables()[0].Id(),
                             [](TableValues& values) { values.columns.push_back({.name = "size"}); });
}

bool saveCheckPictures(UniverseWindows& universe, const QString& folder) {
    IntegrityOptionsDialog options(universe);
    bool areSaved = savePictures(options, folder, "integrity-options");
    universe.Document().Run("Faults", addFaults);
    universe.Integrity().Check(false);
    IntegrityReportDialog& report = *universe.Integrity().Report();
    // Check returns before the report is complete, so events are handled here until the report
    // says that it has finished.
    QEventLoop waiting;
    QObject::connect(&report, &IntegrityReportDialog::finished, &waiting, &QEventLoop::quit);
    waiting.exec();
    report.findChild<QTreeView*>()->expandAll();
    areSaved = savePictures(report, folder, "integrity") && areSaved;
    report.close();
    // addFaults changes nothing without joins or objects; the name keeps Undo from taking back an
    // earlier step.
    if (universe.Document().UndoName() == "Faults") universe.Document().Undo();
    return areSaved;
}
